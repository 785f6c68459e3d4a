import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { CalendarEventSchema } from './calendar-event';
import { ConfirmedInferenceSchema, ShiftInferenceSchema } from './shift-inference';
import { tombstoneField } from './tracked';

/**
 * Where a detected event stands in review. "removed" means that its event was cancelled or
 * vanished while it waited; a later sync may bring it back.
 */
export const CandidateStatusSchema = z.enum(['pending', 'accepted', 'ignored', 'removed']);
export type CandidateStatus = z.infer<typeof CandidateStatusSchema>;

/** Who ignored a candidate: what the user ignored, no sync ever brings back. */
export const CandidateIgnoredBySchema = z.enum(['user', 'detection']);
export type CandidateIgnoredBy = z.infer<typeof CandidateIgnoredBySchema>;

/** The mark of a candidate that became a shift without review. */
export const CandidateAutoAddSchema = storedObject({
  at: TimestampSchema,
  undoneAt: TimestampSchema.optional(),
  /** When a later sync found the event less certain; its shift then waits for the user's word. */
  demotedAt: TimestampSchema.optional(),
});
export type CandidateAutoAdd = z.infer<typeof CandidateAutoAddSchema>;

/** A calendar event that may be a shift, with what detection says about it. */
export const CandidateShiftSchema = storedObject({
  id: IdSchema,
  event: CalendarEventSchema,
  score: z.number(),
  reasons: z.array(z.string()),
  inference: ShiftInferenceSchema.optional(),
  confirmedInference: ConfirmedInferenceSchema.optional(),
  status: CandidateStatusSchema,
  ignoredBy: CandidateIgnoredBySchema.optional(),
  autoAdded: CandidateAutoAddSchema.optional(),
  discoveredAt: TimestampSchema,
  userEditedAt: TimestampSchema.optional(),
  ...tombstoneField,
});
export type CandidateShift = z.infer<typeof CandidateShiftSchema>;
