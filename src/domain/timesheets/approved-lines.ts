import type { Assignment } from '../records/assignment';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';

/** A line that the approver has signed. */
export type ApprovedLine = { timesheet: Timesheet; line: TimesheetLine };

/**
 * The lines that were signed, in stored order. Two phones may have had the same shift signed before
 * they heard of each other: then the line signed last counts, or the shift would be paid twice.
 */
export const approvedLines = remembered((timesheets: readonly Timesheet[]): ApprovedLine[] => {
  const approved = timesheets.filter(({ status }) => status === 'approved');
  const lastSigned = new Map<Id, Timesheet>();
  for (const timesheet of approved) {
    for (const { shiftId } of timesheet.lines) {
      const other = shiftId && lastSigned.get(shiftId);
      if (shiftId && (!other || signedAt(timesheet) > signedAt(other))) {
        lastSigned.set(shiftId, timesheet);
      }
    }
  }
  return approved.flatMap((timesheet) =>
    timesheet.lines
      .filter(({ shiftId }) => !shiftId || lastSigned.get(shiftId) === timesheet)
      .map((line) => ({ timesheet, line })),
  );
});

/** The shifts that an approver has read of, whether they were signed by now or not. */
export function shiftIdsSent(timesheets: readonly Timesheet[]): Set<Id | undefined> {
  const sent = timesheets.filter(({ status }) => status !== 'draft');
  return new Set(sent.flatMap(({ lines }) => lines.map(({ shiftId }) => shiftId)));
}

function signedAt({ signOff }: Timesheet): number {
  return signOff ? Date.parse(signOff.signedAt) : 0;
}

/**
 * Those whose assignment is still there. Nobody is billed for a deleted one, and its shifts may be
 * another's by now, which they have to be paid for.
 */
export function timesheetsOf(
  assignments: readonly Assignment[],
  timesheets: readonly Timesheet[],
): readonly Timesheet[] {
  return presentTimesheets(timesheets)(assignments);
}

const presentTimesheets = remembered((timesheets: readonly Timesheet[]) =>
  remembered((assignments: readonly Assignment[]) =>
    timesheets.filter(({ assignmentId }) => findById(assignments, assignmentId)),
  ),
);
