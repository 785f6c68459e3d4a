import { z } from 'zod';
import { hoursBetween } from '@/domain/dates/local-dates';
import type { Timesheet, TimesheetLine } from '@/domain/records/timesheet';
import { IdSchema } from '@/domain/values/id';
import { TimestampSchema } from '@/domain/values/timestamp';
import { numberText } from '@/ui/forms/number-text';
import { optionalText, parsedText } from '@/ui/forms/schema-fields';

export const timesheetLineFormSchema = z.object({
  id: IdSchema,
  shiftId: IdSchema.optional(),
  start: TimestampSchema,
  end: TimestampSchema,
  /** Goes once the user sets a time. */
  timesMissing: z.boolean().optional(),
  breakMinutes: numberText(
    { min: 0, max: 1440, blank: 0, integer: true },
    'Enter breaks in whole minutes to save.',
  ),
  callHours: numberText(
    { min: 0, max: 24, blank: 0 },
    'Enter call hours between 0 and 24 to save.',
  ),
  notes: optionalText,
});
export type TimesheetLineForm = z.input<typeof timesheetLineFormSchema>;
type ReadLine = z.output<typeof timesheetLineFormSchema>;

export const timesheetFormSchema = z
  .object({
    approverName: optionalText,
    approverEmail: parsedText(
      (text) => z.email().safeParse(text).data,
      'Fix the approver’s email to save.',
    ),
    notes: optionalText,
    lines: z.array(timesheetLineFormSchema),
  })
  .superRefine(({ lines }, context) => {
    lines.forEach((line, i) => {
      const problem = problemOf(line);
      if (!problem) return;
      const message = `Shift ${i + 1}: ${problem.message}`;
      context.addIssue({ code: 'custom', path: ['lines', i, problem.field], message });
    });
  });
export type TimesheetForm = z.input<typeof timesheetFormSchema>;

function problemOf({ start, end, breakMinutes, callHours }: ReadLine) {
  const hours = hoursBetween(start, end);
  if (hours <= 0) return { field: 'end', message: 'end must be after start to save.' };
  // Who was on call and never called in has worked none of it.
  if (breakMinutes / 60 < hours || callHours > 0) return undefined;
  return { field: 'breakMinutes', message: 'breaks can’t fill the whole shift.' };
}

export function timesheetFormDefaults(timesheet: Timesheet): TimesheetForm {
  return {
    approverName: timesheet.approverName ?? '',
    approverEmail: timesheet.approverEmail ?? '',
    notes: timesheet.notes ?? '',
    lines: timesheet.lines.map(timesheetLineFormDefaults),
  };
}

export function timesheetLineFormDefaults(line: TimesheetLine): TimesheetLineForm {
  return {
    id: line.id,
    shiftId: line.shiftId,
    start: line.start,
    end: line.end,
    timesMissing: line.timesMissing,
    breakMinutes: String(line.breakMinutes || ''),
    callHours: String(line.callHours || ''),
    notes: line.notes ?? '',
  };
}
