import { z } from 'zod';
import { DateKeySchema } from '../values/date-key';
import { FilledTextSchema } from '../values/filled-text';
import { IdSchema } from '../values/id';
import { TrackedSchema } from './tracked';

export const TIME_OFF_KINDS = ['vacation', 'unavailable'] as const;
export const TimeOffKindSchema = z.enum(TIME_OFF_KINDS);
export type TimeOffKind = z.infer<typeof TimeOffKindSchema>;

const TimeOffFieldsSchema = z.object({
  kind: TimeOffKindSchema,
  from: DateKeySchema,
  /** The last blocked day. */
  to: DateKeySchema,
  note: FilledTextSchema.optional(),
});
type TimeOffFields = z.infer<typeof TimeOffFieldsSchema>;

function checkDays({ from, to }: TimeOffFields, context: z.RefinementCtx): void {
  if (to >= from) return;
  const message = 'The last day must be on or after the first day.';
  context.addIssue({ code: 'custom', path: ['to'], message });
}

/** Days on which the user can't work. */
export const TimeOffSchema = TrackedSchema.extend(TimeOffFieldsSchema.shape).superRefine(checkDays);
export type TimeOff = z.infer<typeof TimeOffSchema>;

/** Time off as the user enters it; without an id it is new. */
export const TimeOffInputSchema = TimeOffFieldsSchema.extend({
  id: IdSchema.optional(),
}).superRefine(checkDays);
export type TimeOffInput = z.infer<typeof TimeOffInputSchema>;

/** The hours of travel and rest wanted between shifts in different places; 0 asks for none. */
export const TravelBufferHoursSchema = z.int().min(0).max(72);

export const DEFAULT_TRAVEL_BUFFER_HOURS = 12;
