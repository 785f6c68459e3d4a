import { z } from 'zod';
import { shiftSyncFields } from '../calendar/records';
import { IdSchema } from '../values/id';
import { TimestampSchema } from '../values/timestamp';
import { CalendarProviderIdSchema } from './calendar-event';
import { TrackedSchema } from './tracked';

/** Where a shift came from: a calendar source, or the user's own hand. */
export const ShiftSourceSchema = z.enum([...CalendarProviderIdSchema.options, 'manual']);
export type ShiftSource = z.infer<typeof ShiftSourceSchema>;

/** One worked or planned shift. A deleted shift stays in the list with `deletedAt` set. */
export const ShiftSchema = TrackedSchema.extend({
  title: z.string(),
  start: TimestampSchema,
  end: TimestampSchema,
  location: z.string().optional(),
  notes: z.string().optional(),
  assignmentId: IdSchema.optional(),
  hospitalId: IdSchema.optional(),
  source: ShiftSourceSchema,
  /** The source's id of the event that the shift was made from. */
  externalId: z.string().optional(),
  calendarId: z.string().optional(),
  ...shiftSyncFields,
});
export type Shift = z.infer<typeof ShiftSchema>;
