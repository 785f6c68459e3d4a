import { z } from 'zod';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** Who made a session: an account service, the store-review demo, or nobody ("local"). */
export const AuthProviderIdSchema = z.enum(['dev', 'workos', 'demo', 'local']);
export type AuthProviderId = z.infer<typeof AuthProviderIdSchema>;

/** The signed-in user. */
export const SessionSchema = storedObject({
  userId: z.string(),
  /** Empty for a session without an account. */
  email: z.string(),
  provider: AuthProviderIdSchema,
  signedInAt: TimestampSchema,
  /** The server hasn't said since this sign-in whether it knows the phone. */
  isAccountUnchecked: z.boolean().optional(),
});
export type Session = z.infer<typeof SessionSchema>;
