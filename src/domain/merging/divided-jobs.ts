import { shiftsOf } from '../assignments/assignment-shifts';
import { covers, stayOn, staysWithJob } from '../assignments/stays';
import type { WorkRecords } from '../billing/assignment-work';
import { isSameRate, termsOfShift } from '../billing/pay';
import { effectiveRules } from '../receipts/classification';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { isSame } from '../values/is-same';
import { liveRecordsOf, type Snapshot, type SnapshotRecord } from '../values/snapshot';
import { mergeShifts } from './merge-rules';
import { comparePart, PLACE } from './record-parts';

type Records = readonly SnapshotRecord[];

/**
 * The shifts of one side in the assignments of their days, after a job was divided into its stays: one
 * phone may have shortened it while another one made the second stay, or added a shift. Nobody hears of
 * this, so a shift only goes where it brings the same. Both sides take the same steps, or it would be there
 * twice.
 */
export function shiftsInTheirStays(
  shifts: Records,
  side: Snapshot,
  other: Snapshot,
  merged: Snapshot,
): Records {
  const own = recordsIn<Assignment>(side, 'assignments');
  const there = recordsIn<Assignment>(other, 'assignments');
  const assignments = recordsIn<Assignment>(merged, 'assignments');
  const isNews = ({ id, startDate, endDate }: Assignment) =>
    [own, there].some((known) => {
      const before = findById(known, id);
      return !before || before.startDate !== startDate || before.endDate !== endDate;
    });
  if (!assignments.some(isNews)) return shifts;

  const hospitals = recordsIn<Hospital>(merged, 'hospitals');
  const timesheets = [side, other].flatMap((each) => recordsIn<Timesheet>(each, 'timesheets'));
  const records = { assignments, hospitals, shifts: shifts as unknown as Shift[], timesheets };
  const isSettled = staysWithJob(records);
  const theirs = recordsIn<Shift>(other, 'shifts');
  const stays = new Map<unknown, Id>();
  for (const { shift, job, day } of straysOf(records)) {
    const their = findById(theirs, shift.id);
    const stay = stayOn(day, job, records);
    if (!stay || isSettled(shift) || !bringsSame(shift, [job, stay], hospitals)) continue;
    // Who had both like this has put the shift where it is.
    const hadBoth = (known: readonly Assignment[]) =>
      covers(findById(known, stay.id), day) && !covers(findById(known, job.id), day);
    const isSaidThere = their && isPlacedAlike(shift, their) && hadBoth(there);
    if (!hadBoth(own) && !isSaidThere) stays.set(shift.id, stay.id);
  }
  if (stays.size === 0) return shifts;
  return shifts.map((shift) => {
    const assignmentId = stays.get(shift.id);
    return assignmentId === undefined ? shift : { ...shift, assignmentId };
  });
}

/**
 * The shifts of one side that a merge has given to another stay on the other, without a word of the user:
 * both sides choose alike, the assignment of their day if one is.
 */
export function shiftsInOnePlace(shifts: Records, other: Snapshot, merged: Snapshot): Records {
  const theirs = new Map(liveRecordsOf(other, 'shifts').map((shift) => [shift.id, shift]));
  const assignments = recordsIn<Assignment>(merged, 'assignments');
  const hospitals = recordsIn<Hospital>(merged, 'hospitals');
  return shifts.map((shift) => {
    const their = theirs.get(shift.id);
    if (!their || their.assignmentId === shift.assignmentId) return shift;
    const [job, stay] = [shift, their].map(({ assignmentId }) =>
      findById(assignments, assignmentId as Id | undefined),
    );
    if (!job || !stay || !isPlacedAlike(shift, their)) return shift;
    const zone = billingTimeZone(findById(hospitals, job.hospitalId));
    const day = shiftDayInZone(shift as unknown as Shift, zone);
    const order =
      Number(covers(stay, day)) - Number(covers(job, day)) || compareText(job.id, stay.id);
    return order > 0 ? { ...shift, assignmentId: stay.id } : shift;
  });
}

/** Whether both sides have the user's last word on where a shift belongs. */
function isPlacedAlike(shift: object, other: object): boolean {
  return comparePart({ ...shift }, { ...other }, PLACE, mergeShifts) === 0;
}

/** What a snapshot holds was checked against the schemas. */
function recordsIn<Item>(snapshot: Snapshot, collection: string): Item[] {
  return liveRecordsOf(snapshot, collection) as unknown as Item[];
}

/** The shifts outside the days of their assignments. */
function straysOf({ assignments, hospitals, shifts }: WorkRecords) {
  return assignments.flatMap((job) => {
    const zone = billingTimeZone(findById(hospitals, job.hospitalId));
    const dayOf = (shift: Shift) => shiftDayInZone(shift, zone);
    const own = shiftsOf(job.id, shifts).filter(({ deletedAt }) => !deletedAt);
    const within = new Set(startingWithin({ from: job.startDate, to: job.endDate }, own, dayOf));
    return own
      .filter((shift) => !within.has(shift))
      .map((shift) => ({ shift, job, day: dayOf(shift) }));
  });
}

/** Whether two assignments pay the same for a shift, and pay back the same. */
function bringsSame(
  shift: Shift,
  both: readonly Assignment[],
  hospitals: readonly Hospital[],
): boolean {
  const hospital = findById(hospitals, both[0]?.hospitalId);
  const [terms, otherTerms] = both.map((assignment) =>
    termsOfShift(shift, { assignment, hospital }),
  );
  const [categories, others] = both.map((assignment) =>
    [...effectiveRules(assignment, hospital).reimbursableCategories].sort(),
  );
  return isSameRate(terms, otherTerms) && isSame(categories, others);
}
