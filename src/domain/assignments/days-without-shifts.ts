import { suggestedAssignmentDates } from '../calendar/review/assignment-suggestions';
import type { Assignment } from '../records/assignment';
import type { AssignmentSuggestion } from '../records/assignment-suggestion';
import type { Shift } from '../records/shift';
import { billingTimeZone } from '../shifts/hospital-days';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { isWithoutShifts, shiftsOn } from './assignment-shifts';
import { nearestFirst } from './assignments-by-day';
import type { PlacedRecords } from './known-hospital';
import { hospitalIdForShift } from './shift-hospital';

/** Days that are booked, and of which no shift is known yet. */
export type DaysWithoutShifts = Pick<Assignment, 'title' | 'startDate' | 'endDate'> & {
  readonly assignmentId: Id;
};

type Records = PlacedRecords & {
  readonly assignmentSuggestions: readonly AssignmentSuggestion[];
};

/**
 * The weeks that stand in the calendar as one entry, under way or ahead, the nearest first. One shift
 * at their hospital is enough: from then on, only the user knows how many there are.
 */
export function blocksWithoutShifts(
  { assignmentSuggestions, assignments, hospitals, shifts }: Records,
  today: DateKey,
): DaysWithoutShifts[] {
  const blocks = assignmentSuggestions.flatMap((suggestion) => {
    const { event, status } = suggestion;
    const isBooked = status === 'accepted' && event.status !== 'cancelled';
    const days = isBooked ? suggestedAssignmentDates(suggestion) : undefined;
    const assignment = findById(assignments, suggestion.assignmentId);
    if (!days || days.endDate < today) return [];
    if (!assignment || !awaitsShifts(assignment, shifts)) return [];
    const { id: assignmentId, hospitalId } = assignment;
    const zone = billingTimeZone(findById(hospitals, hospitalId));
    const hasShift = shiftsOn(days, shifts, zone).some(
      (shift) => (hospitalIdForShift(shift, assignments) ?? hospitalId) === hospitalId,
    );
    return hasShift ? [] : [{ assignmentId, title: event.title, ...days }];
  });
  return nearestFirst(blocks, today);
}

/**
 * What to enter where no shift lies ahead: such a block, or an assignment without any shift, unless
 * the calendar has called off all of its days.
 */
export function nextWithoutShifts(records: Records, today: DateKey): DaysWithoutShifts | undefined {
  const blocks = blocksWithoutShifts(records, today);
  const calledOff = records.assignmentSuggestions.filter(
    ({ event, status }) => status === 'accepted' && event.status === 'cancelled',
  );
  const isCalledOff = ({ id, startDate, endDate }: Assignment) =>
    calledOff.some((suggestion) => {
      const days = suggestion.assignmentId === id && suggestedAssignmentDates(suggestion);
      return days && days.startDate <= startDate && endDate <= days.endDate;
    });
  // The days of an assignment are less exact than those of its blocks.
  const isTold = (id: Id) => blocks.some(({ assignmentId }) => assignmentId === id);
  const empty = records.assignments
    .filter((assignment) => assignment.endDate >= today && awaitsShifts(assignment, records.shifts))
    .filter(({ id }) => isWithoutShifts(id, records.shifts) && !isTold(id))
    .filter((assignment) => !isCalledOff(assignment))
    .map(({ id, ...assignment }) => ({ ...assignment, assignmentId: id }));
  return nearestFirst([...blocks, ...empty], today)[0];
}

/** Who closes an assignment without any shift doesn't work it. */
function awaitsShifts({ id, status }: Assignment, shifts: readonly Shift[]): boolean {
  return status !== 'closed' || !isWithoutShifts(id, shifts);
}
