import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { tombstoneField } from './tracked';

/** What an ignore pattern goes by: one event, its recurring series, or every event titled alike. */
export const IgnorePatternKindSchema = z.enum(['event', 'series', 'title']);
export type IgnorePatternKind = z.infer<typeof IgnorePatternKindSchema>;

/** Calendar events that the user never wants to see as shifts. */
export const IgnorePatternSchema = storedObject({
  id: IdSchema,
  kind: IgnorePatternKindSchema,
  /** The source's id of the event or series, or the title's key. */
  value: z.string(),
  /** The title of the event that the pattern was made from, to show. */
  title: z.string().optional(),
  createdAt: TimestampSchema,
  ...tombstoneField,
});
export type IgnorePattern = z.infer<typeof IgnorePatternSchema>;
