import { shiftsOf } from '../assignments/assignment-shifts';
import { addDays, daysBetween, isWithin } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { clockInZone, instantInZone } from '../dates/zone-times';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import type { Trip } from '../records/trip';
import { takesPlace } from '../shifts/confirmation';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { draftAgain, isUntouchedDraft } from '../shifts/one-job';
import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { draftDates } from './offer-acceptance';
import { draftsToReturn } from './returning-drafts';

// A draft that nobody touched is a guess, and goes where its assignment goes: else the user would be
// billed, taxed and shown as booked for days that they don't work.

/** What tells whether a draft was worked. */
export type DraftRecords = {
  shifts: readonly Shift[];
  allocations: readonly Allocation[];
  trips: readonly Trip[];
  timesheets: readonly Timesheet[];
};

/** The untouched drafts of an assignment that nothing shows to have been worked. */
export function openDrafts(
  { id, invoices = [] }: Pick<Assignment, 'id' | 'invoices'>,
  { allocations, shifts, timesheets, trips }: DraftRecords,
  now: Timestamp,
): Shift[] {
  const drafts = shifts.filter(
    (shift) => shift.assignmentId === id && !shift.deletedAt && isUntouchedDraft(shift),
  );
  if (drafts.length === 0) return drafts;
  const lines = timesheets.flatMap((timesheet) => timesheet.lines);
  const worked = new Set([...allocations, ...trips, ...lines].map(({ shiftId }) => shiftId));
  const isBilled = ({ start }: Shift) =>
    invoices.length > 0 && Date.parse(start) <= Date.parse(now);
  return drafts.filter((draft) => !worked.has(draft.id) && !isBilled(draft));
}

/** An assignment around a change. */
export type AssignmentChange = {
  before: Assignment;
  after: Assignment;
  /** The shifts without an assignment that it then takes in. */
  fitting: readonly Shift[];
};

type RecordsAfter = DraftRecords & { hospitals: readonly Hospital[] };

/**
 * The drafts that go along with a change of their assignment, as they are then: on other days, deleted,
 * or there again. `records` are those after the change.
 */
export function draftsAfterChange(
  change: AssignmentChange,
  records: RecordsAfter,
  now: Timestamp,
): Shift[] {
  return [...openDraftsAfter(change, records, now), ...draftsOfDaysAgain(change, records, now)];
}

/** The drafts of days that an assignment has again: its last day may have been mistyped. */
function draftsOfDaysAgain(
  { before, after, fitting }: AssignmentChange,
  { hospitals, shifts }: RecordsAfter,
  now: Timestamp,
): Shift[] {
  if (after.startDate !== before.startDate || after.endDate <= before.endDate) return [];
  const zone = billingTimeZone(findById(hospitals, after.hospitalId));
  const days = { from: addDays(before.endDate, 1), to: after.endDate };
  const own = shifts.filter(({ assignmentId }) => assignmentId === after.id);
  const again = startingWithin(days, own, (shift) => shiftDayInZone(shift, zone));
  return draftsToReturn(again, shifts, zone, now, fitting).map((draft) => ({
    ...draftAgain(draft),
    updatedAt: now,
    userEditedAt: now,
  }));
}

function openDraftsAfter(
  { before, after, fitting }: AssignmentChange,
  records: RecordsAfter,
  now: Timestamp,
): Shift[] {
  const drafts = openDrafts(after, records, now);
  if (drafts.length === 0) return drafts;
  const { startDate, endDate } = after;
  const [zoneBefore, zone] = [before, after].map(({ hospitalId }) =>
    billingTimeZone(findById(records.hospitals, hospitalId)),
  );
  const dayOf = (draft: Shift) => shiftDayInZone(draft, zoneBefore);
  const deleted = (draft: Shift): Shift => ({ ...draft, deletedAt: now, updatedAt: now });

  // Where a shift is known, no guess is needed.
  const known = fitting.filter(takesPlace);
  const isOutside = (draft: Shift) => !isWithin(dayOf(draft), startDate, endDate);
  const hasNewEnd = endDate !== before.endDate;
  const own = shiftsOf(after.id, records.shifts).filter(takesPlace);
  // Before a job begins, its last day is put right, and the offer still counts. Later it ends early. One
  // with work on more than a third of its days had the right last day, and is divided into its stays.
  const isPutRight =
    hasNewEnd &&
    startDate > timestampToDateKey(now) &&
    3 * own.length <= daysBetween(before.startDate, before.endDate) + 1;
  if ((startDate === before.startDate && !isPutRight) || !drafts.some(isOutside)) {
    const taken = new Set(known.map((shift) => shiftDayInZone(shift, zone)));
    const isOver = (day: DateKey) => hasNewEnd && day > endDate;
    return drafts.filter((draft) => isOver(dayOf(draft)) || taken.has(dayOf(draft))).map(deleted);
  }

  const others = own.filter(
    (shift) =>
      !known.some(({ id }) => id === shift.id) &&
      !drafts.includes(shift) &&
      isWithin(shiftDayInZone(shift, zone), startDate, endDate),
  );
  const shiftCount = drafts.length + others.length;
  const dates = draftDates({ startDate, endDate, shiftCount }, [...others, ...known], zone);
  return [...drafts]
    .sort((a, b) => compareText(a.start, b.start))
    .map((draft, at) => {
      const date = dates[at];
      if (date === undefined) return deleted(draft);
      const { minutes } = clockInZone(draft.start, zoneBefore);
      const start = instantInZone({ date, minutes }, zone);
      const end = start + Date.parse(draft.end) - Date.parse(draft.start);
      const times = { start: toTimestamp(new Date(start)), end: toTimestamp(new Date(end)) };
      // No edit of the user: it stays a guess.
      return { ...draft, ...times, updatedAt: now };
    });
}
