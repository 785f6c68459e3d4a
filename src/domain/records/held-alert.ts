import { z } from 'zod';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** An alert that was left on the phone, with the time for which the phone last had it. */
export const HeldAlertSchema = storedObject({
  id: z.string().min(1),
  fireAt: TimestampSchema,
});
export type HeldAlert = z.infer<typeof HeldAlertSchema>;
