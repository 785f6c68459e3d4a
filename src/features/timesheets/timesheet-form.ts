import { z } from 'zod';
import { hoursBetween } from '@/domain/dates/local-dates';
import type { Timesheet, TimesheetLine } from '@/domain/records/timesheet';
import { callFields, lineWorkedHours } from '@/domain/timesheets/hours';
import { IdSchema } from '@/domain/values/id';
import { TimestampSchema } from '@/domain/values/timestamp';
import { numberText } from '@/ui/forms/number-text';
import { optionalText, parsedText } from '@/ui/forms/schema-fields';

const breakMinutesText = numberText(
  { min: 0, max: 1440, blank: 0, integer: true },
  'Enter breaks in whole minutes to save.',
);
const callHoursText = numberText(
  { min: 0, max: 24, blank: 0 },
  'Enter call hours between 0 and 24 to save.',
);

const hoursWorkedText = numberText(
  { min: 0, max: Infinity, blank: 0 },
  'Enter the hours worked to save.',
);

export const timesheetLineFormSchema = z.object({
  id: IdSchema,
  shiftId: IdSchema.optional(),
  /** Empty while all that is known of the work is its days. */
  start: TimestampSchema.nullable(),
  end: TimestampSchema.nullable(),
  /** As the line was stored: from midnight to midnight, if its times are missing. */
  stored: z.object({ start: TimestampSchema, end: TimestampSchema }),
  breakMinutes: breakMinutesText,
  callHours: callHoursText,
  onCall: z.boolean().optional(),
  /** Of a shift on call, in place of breaks and call hours. */
  hoursWorked: hoursWorkedText,
  notes: optionalText,
});
export type TimesheetLineForm = z.input<typeof timesheetLineFormSchema>;
type ReadLine = z.output<typeof timesheetLineFormSchema>;

const linesSchema = z
  .array(timesheetLineFormSchema)
  .superRefine((lines, context) => {
    lines.forEach((line, i) => {
      const problem = problemOf(line);
      if (!problem) return;
      const message = `Shift ${i + 1}: ${problem.message}`;
      context.addIssue({ code: 'custom', path: [i, problem.field], message });
    });
  })
  .transform((lines) => lines.map(lineOf));

export const timesheetFormSchema = z.object({
  approverName: optionalText,
  approverEmail: parsedText(
    (text) => z.email().safeParse(text).data,
    'Fix the approver’s email to save.',
  ),
  notes: optionalText,
  lines: linesSchema,
});
export type TimesheetForm = z.input<typeof timesheetFormSchema>;
export type TimesheetFormOutput = z.output<typeof timesheetFormSchema>;

function problemOf({ start, end, breakMinutes, callHours, onCall, hoursWorked }: ReadLine) {
  if (!start && !end) return undefined;
  if (!start) return { field: 'start', message: 'enter its start to save.' };
  if (!end) return { field: 'end', message: 'enter its end to save.' };
  const hours = hoursBetween(start, end);
  if (hours <= 0) return { field: 'end', message: 'end must be after start to save.' };
  if (onCall && hoursWorked > hours) {
    return { field: 'hoursWorked', message: 'hours worked can’t be more than it lasted.' };
  }
  // Who was on call and never called in has worked none of it.
  if (onCall || breakMinutes / 60 < hours || callHours > 0) return undefined;
  return { field: 'breakMinutes', message: 'breaks can’t fill the whole shift.' };
}

function lineOf({ start, end, stored, hoursWorked, ...line }: ReadLine): TimesheetLine {
  if (!start || !end) return { ...line, ...stored, timesMissing: true };
  return { ...line, start, end, ...(line.onCall && callFields({ start, end }, hoursWorked)) };
}

/** The lines as they are typed; nothing while one of them can't be saved. */
export function typedLines(lines: readonly TimesheetLineForm[]): TimesheetLine[] | undefined {
  return linesSchema.safeParse(lines).data;
}

/** What the text of a field stands for; nothing when it can't be read. */
export const typedBreakMinutes = (text: string) => breakMinutesText.safeParse(text).data;
export const typedCallHours = (text: string) => callHoursText.safeParse(text).data;
export const typedHoursWorked = (text: string) => hoursWorkedText.safeParse(text).data;

export function timesheetFormDefaults(timesheet: Timesheet): TimesheetForm {
  return {
    approverName: timesheet.approverName ?? '',
    approverEmail: timesheet.approverEmail ?? '',
    notes: timesheet.notes ?? '',
    lines: timesheet.lines.map(timesheetLineFormDefaults),
  };
}

export function timesheetLineFormDefaults(line: TimesheetLine): TimesheetLineForm {
  const { id, shiftId, start, end, timesMissing, onCall } = line;
  return {
    id,
    shiftId,
    start: timesMissing ? null : start,
    end: timesMissing ? null : end,
    stored: { start, end },
    // What wasn't worked of a shift on call follows from its times.
    breakMinutes: onCall ? '' : String(line.breakMinutes || ''),
    callHours: onCall ? '' : String(line.callHours || ''),
    onCall,
    hoursWorked: onCall ? String(lineWorkedHours(line) || '') : '',
    notes: line.notes ?? '',
  };
}
