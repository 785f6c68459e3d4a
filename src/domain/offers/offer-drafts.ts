import { shiftsOf } from '../assignments/assignment-shifts';
import { hasDay } from '../assignments/assignments-by-day';
import { clockInZone, instantInZone } from '../dates/zone-times';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import type { Trip } from '../records/trip';
import { takesPlace } from '../shifts/confirmation';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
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
  const drafts = shiftsOf(id, shifts).filter(
    (shift) => !shift.deletedAt && isUntouchedDraft(shift),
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
  /** The shifts that it takes in with that. */
  fitting: readonly Shift[];
};

type RecordsAfter = DraftRecords & { hospitals: readonly Hospital[] };

/**
 * The drafts that go along with a change of their assignment, as they are then. `records` are those after
 * the change. A draft goes with its day, and is there again once the assignment has that day again: it may
 * have been mistyped. Only a job that moves takes its drafts along.
 */
export function draftsAfterChange(
  change: AssignmentChange,
  records: RecordsAfter,
  now: Timestamp,
): Shift[] {
  const { after, before, fitting } = change;
  const drafts = openDrafts(after, records, now);
  const [zoneBefore, zone] = zonesOf(change, records);
  const dayOf = (draft: Shift) => shiftDayInZone(draft, zoneBefore);
  const isMoved = !containsDays(before, after) && !containsDays(after, before);
  if (isMoved && drafts.some((draft) => !hasDay(after, dayOf(draft)))) {
    return movedDrafts(drafts, change, records, now);
  }
  // Where a shift is known, no guess is needed.
  const taken = new Set(fitting.filter(takesPlace).map((shift) => shiftDayInZone(shift, zone)));
  // What is left has its days: others may be those of another stay. A calendar soon tells of a shift that
  // is missing, but takes none too many off the bill.
  const isLost = (day: DateKey) => hasDay(before, day) && !hasDay(after, day);
  const gone = drafts.filter((draft) => isLost(dayOf(draft)) || taken.has(dayOf(draft)));
  return [
    ...gone.map((draft) => deletedDraft(draft, now)),
    ...draftsOfDaysAgain(change, records, now),
  ];
}

/** The clocks of its hospitals, by which the days of the drafts count before and after. */
function zonesOf({ before, after }: AssignmentChange, { hospitals }: RecordsAfter) {
  return [before, after].map(({ hospitalId }) => billingTimeZone(findById(hospitals, hospitalId)));
}

function containsDays(one: Assignment, other: Assignment): boolean {
  return hasDay(one, other.startDate) && hasDay(one, other.endDate);
}

function deletedDraft(draft: Shift, now: Timestamp): Shift {
  return { ...draft, deletedAt: now, updatedAt: now };
}

function draftsOfDaysAgain(
  { before, after, fitting }: AssignmentChange,
  { hospitals, shifts }: RecordsAfter,
  now: Timestamp,
): Shift[] {
  if (!containsDays(after, before)) return [];
  const zone = billingTimeZone(findById(hospitals, after.hospitalId));
  const again = shiftsOf(after.id, shifts).filter((shift) => {
    const day = shiftDayInZone(shift, zone);
    return hasDay(after, day) && !hasDay(before, day);
  });
  return draftsToReturn(again, shifts, zone, now, fitting).map((draft) => ({
    ...draftAgain(draft),
    updatedAt: now,
    userEditedAt: now,
  }));
}

/** The drafts spread over the new days of their job, as many as were offered. */
function movedDrafts(
  drafts: readonly Shift[],
  change: AssignmentChange,
  records: RecordsAfter,
  now: Timestamp,
): Shift[] {
  const { after, fitting } = change;
  const [zoneBefore, zone] = zonesOf(change, records);
  const known = fitting.filter(takesPlace);
  const own = shiftsOf(after.id, records.shifts).filter(
    (shift) =>
      !known.some(({ id }) => id === shift.id) &&
      !drafts.includes(shift) &&
      takesPlace(shift) &&
      hasDay(after, shiftDayInZone(shift, zone)),
  );
  const { startDate, endDate } = after;
  const shiftCount = drafts.length + own.length;
  const dates = draftDates({ startDate, endDate, shiftCount }, [...own, ...known], zone);
  return [...drafts]
    .sort((a, b) => compareText(a.start, b.start))
    .map((draft, at) => {
      const date = dates[at];
      if (date === undefined) return deletedDraft(draft, now);
      const { minutes } = clockInZone(draft.start, zoneBefore);
      const start = instantInZone({ date, minutes }, zone);
      const end = start + Date.parse(draft.end) - Date.parse(draft.start);
      const times = { start: toTimestamp(new Date(start)), end: toTimestamp(new Date(end)) };
      // No edit of the user: it stays a guess.
      return { ...draft, ...times, updatedAt: now };
    });
}
