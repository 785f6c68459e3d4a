import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { MirroredEventSchema } from './calendar-mirror';
import { ShiftSourceFieldSchema } from './shift';

/** What the calendar did to the event of a past shift. */
export const PastShiftChangeSchema = z.enum(['changed', 'cancelled']);
export type PastShiftChange = z.infer<typeof PastShiftChangeSchema>;

/** The values of a shift, or of its event, that a notice about a past shift shows. */
export const PastShiftCalendarValuesSchema = MirroredEventSchema.pick({
  title: true,
  start: true,
  end: true,
  dates: true,
  location: true,
});
export type PastShiftCalendarValues = z.infer<typeof PastShiftCalendarValuesSchema>;

/** Tells the user that the calendar changed a shift that lies too far back to be changed by it. */
export const PastShiftNoticeSchema = storedObject({
  /** Made from what changed, so that one change is told once. */
  id: IdSchema,
  shiftId: IdSchema,
  change: PastShiftChangeSchema,
  fields: z.array(ShiftSourceFieldSchema),
  /** The calendar's values; only for the change "changed". */
  calendar: PastShiftCalendarValuesSchema.optional(),
  /** The shift's own values when the notice was raised. */
  record: PastShiftCalendarValuesSchema,
  raisedAt: TimestampSchema,
  dismissedAt: TimestampSchema.optional(),
});
export type PastShiftNotice = z.infer<typeof PastShiftNoticeSchema>;
