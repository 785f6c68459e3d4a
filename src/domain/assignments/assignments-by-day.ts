import type { DetectionAssignment } from '../calendar/detection/detection-context';
import { daysBetween, isWithin } from '../dates/calendar-days';
import type { Assignment, AssignmentStatus } from '../records/assignment';
import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';

type Days = Pick<Assignment, 'startDate' | 'endDate'>;

/** Whether a day is one of an assignment. */
export function hasDay({ startDate, endDate }: Days, day: DateKey): boolean {
  return isWithin(day, startDate, endDate);
}

/** By their first days, as lists of all assignments show them. */
export function latestFirst(assignments: readonly Assignment[]): Assignment[] {
  return [...assignments].sort((a, b) => compareText(b.startDate, a.startDate));
}

/**
 * Those that a shift of that day may belong to first: on whose days it is, or which are nearest.
 */
export function nearestFirst<Item extends Days>(
  assignments: readonly Item[],
  day: DateKey,
): Item[] {
  const distance = ({ startDate, endDate }: Days) =>
    Math.max(0, daysBetween(day, startDate), daysBetween(endDate, day));
  return [...assignments].sort((a, b) => distance(a) - distance(b));
}

/**
 * A status is that of the expenses, which may be sent and paid before the work is over or all of its
 * shifts are known. It takes no shift from an assignment: it only says whose turn is first.
 */
const TURN: Record<AssignmentStatus, number> = { active: 0, submitted: 1, approved: 1, closed: 2 };

/** Those that shifts most likely go to first, and of these the earliest begun. */
function likeliestFirst<Item extends DetectionAssignment>(assignments: readonly Item[]): Item[] {
  return [...assignments].sort(
    (a, b) =>
      TURN[a.status] - TURN[b.status] ||
      compareText(a.startDate, b.startDate) ||
      compareText(a.id, b.id),
  );
}

const inTurn = remembered(likeliestFirst<DetectionAssignment>);

/**
 * The assignments that take the shifts of a day, the likeliest first. At one hospital, only those do
 * whose turn it is: beside an active one, no other.
 */
export function assignmentsOn(
  date: DateKey,
  assignments: readonly DetectionAssignment[],
): DetectionAssignment[] {
  const covering = inTurn(assignments).filter((assignment) => hasDay(assignment, date));
  return covering.filter(({ hospitalId, status }) => {
    const first = covering.find((other) => other.hospitalId === hospitalId);
    return first && TURN[first.status] === TURN[status];
  });
}

/**
 * Those that a shift of that day can go to, the likeliest first. A closed one is offered for its own
 * days only, unless the shift is in it already.
 */
export function assignmentChoices(
  assignments: readonly Assignment[],
  day: DateKey | undefined,
  chosenId?: Id,
): Assignment[] {
  const choices = likeliestFirst(assignments).filter((assignment) => {
    const isOnDay = day !== undefined && hasDay(assignment, day);
    return assignment.status !== 'closed' || isOnDay || assignment.id === chosenId;
  });
  return day ? nearestFirst(choices, day) : choices;
}
