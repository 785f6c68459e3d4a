import { shiftOwningDay } from '../shifts/shift-days';
import { daysBetween, isWithin } from '../dates/calendar-days';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import type { DateKey } from '../values/date-key';

/** The assignment that a new shift of that day most likely belongs to. */
export function coveringAssignment(
  assignments: readonly Assignment[],
  day: DateKey,
): Assignment | undefined {
  return assignments.find(
    ({ status, startDate, endDate }) => status === 'active' && isWithin(day, startDate, endDate),
  );
}

/**
 * Those that a shift of that day may belong to first: on whose days it is, or which are nearest.
 */
export function nearestFirst(assignments: readonly Assignment[], day: DateKey): Assignment[] {
  const distance = ({ startDate, endDate }: Assignment) =>
    Math.max(0, daysBetween(day, startDate), daysBetween(endDate, day));
  return [...assignments].sort((a, b) => distance(a) - distance(b));
}

/** The shifts that an assignment takes in: on its days, without one, and at no other hospital. */
export function shiftsToAutoAttach(
  shifts: readonly Shift[],
  { startDate, endDate, hospitalId }: Pick<Assignment, 'startDate' | 'endDate' | 'hospitalId'>,
): Shift[] {
  return shifts.filter(
    (shift) =>
      !shift.assignmentId &&
      (shift.hospitalId ?? hospitalId) === hospitalId &&
      isWithin(shiftOwningDay(shift), startDate, endDate),
  );
}
