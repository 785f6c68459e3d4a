import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { timesheetsOf } from '../timesheets/approved-lines';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';

/** What the work of an assignment is told by. */
export type AssignmentWork = {
  assignment: Assignment;
  /** Also one that is being typed. */
  hospital?: Pick<Hospital, 'name' | 'agency' | 'location' | 'state' | 'timeZone' | 'pay'>;
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
};

export type WorkRecords = {
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
};

export function workOfAssignment(
  { assignments, hospitals, shifts, timesheets }: WorkRecords,
  assignmentId: Id,
): AssignmentWork | undefined {
  const assignment = findById(assignments, assignmentId);
  if (!assignment) return undefined;
  const hospital = findById(hospitals, assignment.hospitalId);
  return { assignment, hospital, shifts, timesheets: timesheetsOf(assignments, timesheets) };
}
