import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { CalendarEventSchema } from './calendar-event';
import { CandidateStatusSchema } from './candidate-shift';
import { ShiftInferenceSchema } from './shift-inference';
import { tombstoneField } from './tracked';

/** A calendar event that looks like a whole assignment and not like one shift. */
export const AssignmentSuggestionSchema = storedObject({
  id: IdSchema,
  event: CalendarEventSchema,
  reasons: z.array(z.string()),
  inference: ShiftInferenceSchema.optional(),
  status: CandidateStatusSchema,
  /** The assignment that was made from it or linked to it. */
  assignmentId: IdSchema.optional(),
  /** Set while an accepted suggestion is back in review because its event left the dates. */
  datesChanged: z.literal(true).optional(),
  discoveredAt: TimestampSchema,
  ...tombstoneField,
});
export type AssignmentSuggestion = z.infer<typeof AssignmentSuggestionSchema>;
