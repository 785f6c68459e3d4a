import { shiftOwningDay } from '../shifts/shift-days';
import { daysBetween, isWithin } from '../dates/calendar-days';
import { hospitalPlace, liesElsewhere } from '../places/city-and-state';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { compareText } from '../text/compare-text';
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

/** By their first days, as lists of all assignments show them. */
export function latestFirst(assignments: readonly Assignment[]): Assignment[] {
  return [...assignments].sort((a, b) => compareText(b.startDate, a.startDate));
}

/**
 * Those that a shift of that day may belong to first: on whose days it is, or which are nearest.
 */
export function nearestFirst(assignments: readonly Assignment[], day: DateKey): Assignment[] {
  const distance = ({ startDate, endDate }: Assignment) =>
    Math.max(0, daysBetween(day, startDate), daysBetween(endDate, day));
  return [...assignments].sort((a, b) => distance(a) - distance(b));
}

type Block = Pick<Assignment, 'startDate' | 'endDate' | 'hospitalId'>;

/**
 * The shifts without an assignment that one takes in when it is saved: at its hospital, as far as is
 * known, and on days that it didn't cover before. So what the user took out of it stays out.
 */
export function shiftsToAutoAttach(
  shifts: readonly Shift[],
  block: Block,
  hospital?: Pick<Hospital, 'location' | 'state'>,
  before?: Block,
): Shift[] {
  const place = hospital ? hospitalPlace(hospital) : {};
  const isHere = ({ hospitalId, location = '' }: Shift) =>
    hospitalId ? hospitalId === block.hospitalId : !liesElsewhere(location, place);
  const covers = ({ startDate, endDate }: Block, day: DateKey) => isWithin(day, startDate, endDate);
  const covered = before?.hospitalId === block.hospitalId ? before : undefined;
  return shifts.filter((shift) => {
    if (shift.assignmentId || shift.deletedAt !== undefined) return false;
    const day = shiftOwningDay(shift);
    return covers(block, day) && !(covered && covers(covered, day)) && isHere(shift);
  });
}
