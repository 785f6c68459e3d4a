/*
 * Trims the email before its shape is checked, but takes a password as typed, blanks included.
 */
import { z } from 'zod';

/** Signing in with e-mail and password. */
export const signInFormSchema = z.object({
  email: z
    .string()
    .trim()
    .regex(/^\S+@\S+\.\S+$/, 'Enter a valid email'),
  password: z.string().min(1, 'Enter your password'),
});

export const SIGN_IN_FORM_DEFAULTS: z.input<typeof signInFormSchema> = { email: '', password: '' };
