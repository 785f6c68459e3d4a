import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** Marks a record as deleted. The mark stays for a while, so that a merge can't bring it back. */
export const tombstoneField = { deletedAt: TimestampSchema.optional() };

/**
 * When the user last edited the parts of a record that the very last edit left alone, by name, and
 * under "of" that edit. Null says that nobody has touched the part.
 */
export const partTimesField = {
  partsEditedAt: z.record(z.string(), TimestampSchema.nullable()).optional(),
};

/** What every record that the user creates and edits begins with. */
export const TrackedSchema = storedObject({
  id: IdSchema,
  createdAt: TimestampSchema,
  /** Any last change, also one that the app made. */
  updatedAt: TimestampSchema,
  /** The user's own last change: of two copies, the later one wins. */
  userEditedAt: TimestampSchema.optional(),
  ...partTimesField,
  ...tombstoneField,
});
export type Tracked = z.infer<typeof TrackedSchema>;
