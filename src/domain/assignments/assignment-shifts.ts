import { shiftOwningDay } from '../shifts/shift-days';
import { daysBetween, isWithin } from '../dates/calendar-days';
import { hospitalPlace, liesElsewhere, placeOf, type Place } from '../places/city-and-state';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { compareText } from '../text/compare-text';
import { foldText } from '../text/fold-text';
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
  hospital?: NamedPlace,
  before?: Block,
): Shift[] {
  const covers = ({ startDate, endDate }: Block, day: DateKey) => isWithin(day, startDate, endDate);
  const covered = before?.hospitalId === block.hospitalId ? before : undefined;
  const loose = shifts.filter((shift) => {
    if (shift.assignmentId || shift.deletedAt !== undefined) return false;
    const day = shiftOwningDay(shift);
    return covers(block, day) && !(covered && covers(covered, day));
  });
  const place = hospital ? placeAmong(loose, hospital) : {};
  return loose.filter(({ hospitalId, location = '' }) =>
    hospitalId ? hospitalId === block.hospitalId : !liesElsewhere(location, place),
  );
}

type NamedPlace = Pick<Hospital, 'name' | 'location' | 'state'>;

/** Of a hospital that was entered with its name alone, the shifts there may tell where it lies. */
function placeAmong(shifts: readonly Shift[], hospital: NamedPlace): Place {
  const place = hospitalPlace(hospital);
  const name = foldText(hospital.name.trim());
  if (place.city || place.state || !name) return place;
  return placeOf(shifts.find(({ location = '' }) => foldText(location).includes(name))?.location);
}
