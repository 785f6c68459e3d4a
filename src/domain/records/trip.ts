import { z } from 'zod';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { TrackedSchema } from './tracked';

/** One entry of the mileage log. */
export const TripSchema = TrackedSchema.extend({
  date: DateKeySchema,
  from: z.string(),
  to: z.string(),
  /** One way; a round trip counts twice as many. */
  miles: z.number(),
  purpose: z.string(),
  shiftId: IdSchema.optional(),
  roundTrip: z.boolean(),
  notes: z.string().optional(),
});
export type Trip = z.infer<typeof TripSchema>;
