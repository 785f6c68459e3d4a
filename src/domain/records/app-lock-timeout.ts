import { z } from 'zod';

/** How long the app may be left before it locks. */
export const AppLockTimeoutSchema = z.enum(['immediately', '1m', '5m']);
export type AppLockTimeout = z.infer<typeof AppLockTimeoutSchema>;

export const APP_LOCK_TIMEOUT_MS: Readonly<Record<AppLockTimeout, number>> = {
  immediately: 0,
  '1m': 60_000,
  '5m': 300_000,
};
