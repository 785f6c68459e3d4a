import { z } from 'zod';
import { NamedAddressSchema } from './account-settings';

/** The server's reply when a device registers, and from then on the device's server account. */
export const DeviceRegistrationResponseSchema = z.object({
  userId: z.string(),
  /** The bearer token of every later request. */
  token: z.string(),
  /** Where the user forwards receipts. */
  inboxAddress: NamedAddressSchema,
});
export type DeviceRegistrationResponse = z.infer<typeof DeviceRegistrationResponseSchema>;
