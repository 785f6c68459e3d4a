import { firstTicks } from '../calendar/review/first-ticks';
import { addDays } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import type { CandidateShift } from '../records/candidate-shift';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { inOrderOfTime } from '../shifts/calendar-entries';
import { takesPlace } from '../shifts/confirmation';
import { startingWithin } from '../shifts/hospital-days';
import { shiftInstants, shiftOwningDay } from '../shifts/shift-days';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { workText } from './assignment-shifts';
import { startForShift } from './assignment-start';
import { assignmentsOn } from './assignments-by-day';
import type { PlacedRecords } from './known-hospital';

/** What is older was long paid, or never will be. */
const DAYS_BACK = 90;

/**
 * The shifts that were worked lately and bring nothing for want of an assignment, in order of time.
 * Not those at a hospital without assignments while others have some: they may be paid by other means.
 */
export function shiftsToAssign(
  { assignments, shifts }: Pick<PlacedRecords, 'assignments' | 'shifts'>,
  now: Timestamp,
): Shift[] {
  const today = timestampToDateKey(now);
  const lately = { from: addDays(today, -DAYS_BACK), to: today };
  const assigned = new Set(assignments.map(({ hospitalId }) => hospitalId));
  const worked = startingWithin(lately, shifts, shiftOwningDay).filter(
    (shift) =>
      !findById(assignments, shift.assignmentId) &&
      takesPlace(shift) &&
      shiftInstants(shift).end <= Date.parse(now) &&
      (!shift.hospitalId || assigned.size === 0 || assigned.has(shift.hospitalId)),
  );
  return inOrderOfTime(worked);
}

/**
 * The events that are over, that nobody has accepted, and that read like the user's shifts: what they pay
 * is counted nowhere. Others that were left in the review are hardly work.
 */
export function unacceptedWork(
  past: readonly CandidateShift[],
  shifts: readonly Shift[],
  now: Timestamp,
): CandidateShift[] {
  const firstDay = addDays(timestampToDateKey(now), -DAYS_BACK);
  const isLately = ({ start }: { start: Timestamp }) => start >= firstDay;
  const lately = shifts.filter((shift) => !shift.deletedAt && isLately(shift));
  const known = new Set(lately.map(workText));
  const work = past.filter(({ event }) => isLately(event) && known.has(workText(event)));
  const ticked = firstTicks(work, lately);
  return work.filter(({ id }) => ticked.has(id));
}

/** The assignments on the day of a shift without any that it may belong to, as far as it tells. */
export function assignmentsToJoin(
  shift: Shift,
  day: DateKey,
  { assignments, hospitals, shifts }: PlacedRecords,
): Id[] {
  const mayBeAt = (hospitalId: Id) => {
    // A shift that tells nothing of its place starts at the first hospital, whichever that is.
    const isThere = ({ id }: Hospital) => id === hospitalId;
    const itFirst = [...hospitals].sort((a, b) => Number(isThere(b)) - Number(isThere(a)));
    const start = startForShift(shift, { assignments, hospitals: itFirst, shifts });
    return start.hospitalId === hospitalId;
  };
  return assignmentsOn(day, assignments).flatMap((one) => (mayBeAt(one.hospitalId) ? one.id : []));
}
