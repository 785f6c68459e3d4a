import type { Timesheet, TimesheetLine, TimesheetSignOff } from '../records/timesheet';
import { local } from '../shifts/test-records';

// Timesheets for tests. Local times are those of Chicago, where the tests run.

export function lineOf(
  shiftId: string,
  start: string,
  end: string,
  fields: Partial<TimesheetLine> = {},
): TimesheetLine {
  const times = { start: local(start), end: local(end) };
  return { id: `line_${shiftId}`, shiftId, ...times, breakMinutes: 0, callHours: 0, ...fields };
}

export function signedAt(time: string): TimesheetSignOff {
  return { method: 'typed', name: 'Ada Lindqvist', signedAt: local(time), statement: 'I confirm.' };
}

/** The signed timesheet of the week from 1 to 7 March 2026. */
export function approvedTimesheetOf(
  id: string,
  lines: TimesheetLine[],
  fields: Partial<Timesheet> = {},
): Timesheet {
  const signOff = signedAt('2026-03-08 09:00');
  return {
    id,
    createdAt: signOff.signedAt,
    updatedAt: signOff.signedAt,
    assignmentId: 'block',
    periodStart: '2026-03-01',
    periodEnd: '2026-03-07',
    lines,
    status: 'approved',
    submittedAt: signOff.signedAt,
    signOff,
    ...fields,
  };
}

/** The timesheet of the same week, not edited since it was made. */
export function draftTimesheetOf(
  id: string,
  lines: TimesheetLine[],
  fields: Partial<Timesheet> = {},
): Timesheet {
  const made = local('2026-03-02 09:00');
  return {
    id,
    createdAt: made,
    updatedAt: made,
    assignmentId: 'block',
    periodStart: '2026-03-01',
    periodEnd: '2026-03-07',
    lines,
    status: 'draft',
    ...fields,
  };
}
