import { z } from 'zod';

/** What a user signs in with. */
export const SignInSchema = z.object({
  email: z
    .string()
    .trim()
    .regex(/^\S+@\S+\.\S+$/, 'Enter a valid email'),
  password: z.string().min(1, 'Enter your password'),
});
export type SignIn = z.infer<typeof SignInSchema>;
