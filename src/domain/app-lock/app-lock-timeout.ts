import { z } from 'zod';

/** How long the app may be left before it locks. */
export const AppLockTimeoutSchema = z.enum(['immediately', '1m', '5m']);
export type AppLockTimeout = z.infer<typeof AppLockTimeoutSchema>;
