/*
 * Gives the sign-in form the domain's own schema and empty starting values.
 */
import { SignInSchema, type SignIn } from '@/domain/sign-in';

export const signInFormSchema = SignInSchema;

export const SIGN_IN_FORM_DEFAULTS: SignIn = { email: '', password: '' };
