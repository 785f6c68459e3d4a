import { z } from 'zod';
import { HOUR_MS } from '@/domain/dates/durations';
import type { Shift } from '@/domain/records/shift';
import { shiftInstants } from '@/domain/shifts/shift-days';
import { IdSchema } from '@/domain/values/id';
import { TimestampSchema, toTimestamp } from '@/domain/values/timestamp';
import { optionalText } from '@/ui/forms/schema-fields';

/** The length of a new shift. */
export const DEFAULT_SHIFT_MS = 12 * HOUR_MS;

export const shiftFormSchema = z
  .object({
    title: z.string().trim(),
    start: TimestampSchema,
    end: TimestampSchema,
    location: optionalText,
    notes: optionalText,
    assignmentId: IdSchema.optional(),
    /** Until the user says so, the title tells it of a new shift. */
    onCall: z.boolean().optional(),
  })
  .refine(({ start, end }) => Date.parse(end) > Date.parse(start), {
    path: ['end'],
    message: 'End must be after start to save.',
  });
export type ShiftForm = z.input<typeof shiftFormSchema>;

/**
 * The form of a stored shift, or of a new one that begins at the given time. A shift of whole days
 * lies between the midnights of here, not between those of the place where it was synced.
 */
export function shiftFormDefaults(shift: Shift | undefined, start: Date): ShiftForm {
  const times = shift
    ? shiftInstants(shift)
    : { start: start.getTime(), end: start.getTime() + DEFAULT_SHIFT_MS };
  return {
    title: shift?.title ?? '',
    start: toTimestamp(new Date(times.start)),
    end: toTimestamp(new Date(times.end)),
    location: shift?.location ?? '',
    notes: shift?.notes ?? '',
    assignmentId: shift?.assignmentId,
    onCall: shift && shift.type === 'call',
  };
}
