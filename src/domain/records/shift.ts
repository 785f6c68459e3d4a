import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { AllDayRangeSchema, CalendarProviderIdSchema, EventKeySchema } from './calendar-event';
import { TrackedSchema } from './tracked';

/** Where a shift came from: a calendar source, or the user's own hand. */
export const ShiftSourceSchema = z.enum([...CalendarProviderIdSchema.options, 'manual']);
export type ShiftSource = z.infer<typeof ShiftSourceSchema>;

/** The fields of a shift that the user can change; lists of them keep this order. */
export const ShiftEditableFieldSchema = z.enum([
  'title',
  'start',
  'end',
  'location',
  'assignmentId',
  'hospitalId',
  'type',
]);
export type ShiftEditableField = z.infer<typeof ShiftEditableFieldSchema>;

export const SHIFT_TYPES = ['day', 'swing', 'night', '24h', 'call'] as const;

/** The kind of work a shift is. */
export const ShiftTypeSchema = z.enum(SHIFT_TYPES);
export type ShiftType = z.infer<typeof ShiftTypeSchema>;

/** How a shift stands to the calendar event behind it. */
export const ShiftSourceStateSchema = z.enum(['active', 'changed', 'cancelled']);
export type ShiftSourceState = z.infer<typeof ShiftSourceStateSchema>;

/** The fields of a shift that a calendar sync may change. */
export const ShiftSourceFieldSchema = z.enum(['title', 'start', 'end', 'location']);
export type ShiftSourceField = z.infer<typeof ShiftSourceFieldSchema>;

/** A field that the user edited and that the calendar now sets differently. */
export const SourceConflictSchema = storedObject({
  field: ShiftSourceFieldSchema,
  /** The calendar's value; null when it has none. */
  calendar: z.string().nullable(),
});
export type SourceConflict = z.infer<typeof SourceConflictSchema>;

/** How a shift came into the list: added without review, accepted in review, or made by hand. */
export const ShiftOriginSchema = z.enum(['calendar_auto', 'calendar_review', 'manual']);
export type ShiftOrigin = z.infer<typeof ShiftOriginSchema>;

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

  // With these, a shift keeps in step with its calendar event.
  /** A calendar update never overwrites these. */
  userEditedFields: z.array(ShiftEditableFieldSchema).optional(),
  /** Absent counts as "active". */
  sourceState: ShiftSourceStateSchema.optional(),
  /** When the user kept it although its calendar had called it off; until that wants it back. */
  keptAt: TimestampSchema.optional(),
  /** Its calendar had called it off, and lists it again as it was. */
  relisted: z.boolean().optional(),
  /** Every calendar event known to be this shift, in any calendar or source. */
  sourceLinks: z.array(EventKeySchema).optional(),
  origin: ShiftOriginSchema.optional(),
  /** Absent on an automatically added shift that still waits for the user's word. */
  confirmedAt: TimestampSchema.optional(),
  type: ShiftTypeSchema.optional(),
  sourceConflicts: z.array(SourceConflictSchema).optional(),
  /** The dates of an all-day event; they hold until the user edits `start` or `end`. */
  sourceDates: AllDayRangeSchema.optional(),

  // One job may have come in twice.
  /** The ids that the same shift had on other phones. */
  otherIds: z.array(IdSchema).optional(),
  /** The shift that is the same job, of one that made way for it or is called off beside it. */
  sameJobAs: IdSchema.optional(),
});
export type Shift = z.infer<typeof ShiftSchema>;
