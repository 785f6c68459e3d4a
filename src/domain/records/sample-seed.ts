import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** What the store-review demo added to the phone, so that it can be taken away again. */
export const SampleSeedSchema = storedObject({
  seededAt: TimestampSchema,
  ids: z.array(IdSchema),
  /** The demo connected the sample calendar. */
  calendar: z.boolean(),
});
export type SampleSeed = z.infer<typeof SampleSeedSchema>;
