import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** Marks a record as deleted. The mark stays for a while, so that a merge can't bring it back. */
export const tombstoneField = { deletedAt: TimestampSchema.optional() };

/** What every record that the user creates and edits begins with. */
export const TrackedSchema = storedObject({
  id: IdSchema,
  createdAt: TimestampSchema,
  /** Any last change, also one that the app made. */
  updatedAt: TimestampSchema,
  /** The user's own last change: of two copies, the later one wins. */
  userEditedAt: TimestampSchema.optional(),
  ...tombstoneField,
});
export type Tracked = z.infer<typeof TrackedSchema>;
