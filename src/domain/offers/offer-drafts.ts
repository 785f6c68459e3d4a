import { nearestDrafts, replacedDraft } from '../calendar/review/planned-shifts';
import { isWithin } from '../dates/calendar-days';
import { clockInZone, instantInZone } from '../dates/zone-times';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import type { Trip } from '../records/trip';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { isUntouchedDraft } from '../shifts/one-job';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { draftDates } from './offer-acceptance';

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

/** An assignment around a change, and the shifts that it took in with that. */
export type AssignmentChange = {
  before: Assignment;
  after: Assignment;
  joined: readonly Shift[];
};

type RecordsAfter = DraftRecords & { hospitals: readonly Hospital[] };

/**
 * The open drafts that go along with a change of their assignment, as they are then: on other days, or
 * deleted. `records` are those after the change.
 */
export function draftsAfterChange(
  change: AssignmentChange,
  records: RecordsAfter,
  now: Timestamp,
): Shift[] {
  const open = openDrafts(change.after, records, now);
  // An offer says how many shifts there are: those that are known take the places of guesses.
  const known = new Map(
    [...nearestDrafts(change.joined, open)].map(([shift, draft]) => [draft, shift]),
  );
  const guesses = open.filter((draft) => !known.has(draft));
  return [
    ...[...known].map(([draft, shift]) => replacedDraft(draft, shift, now)),
    ...draftsOnNewDays(guesses, change, records, now),
  ];
}

function draftsOnNewDays(
  drafts: readonly Shift[],
  { before, after }: AssignmentChange,
  { hospitals, shifts }: RecordsAfter,
  now: Timestamp,
): Shift[] {
  const { startDate, endDate } = after;
  if (startDate === before.startDate && endDate === before.endDate) return [];
  const zoneBefore = billingTimeZone(findById(hospitals, before.hospitalId));
  const dayOf = (draft: Shift) => shiftDayInZone(draft, zoneBefore);
  if (drafts.every((draft) => isWithin(dayOf(draft), startDate, endDate))) return [];

  const deleted = (draft: Shift): Shift => ({ ...draft, deletedAt: now, updatedAt: now });
  if (startDate === before.startDate) {
    return drafts.filter((draft) => dayOf(draft) > endDate).map(deleted);
  }

  const zone = billingTimeZone(findById(hospitals, after.hospitalId));
  const others = shifts.filter(
    (shift) =>
      shift.assignmentId === after.id &&
      !shift.deletedAt &&
      !drafts.includes(shift) &&
      isWithin(shiftDayInZone(shift, zone), startDate, endDate),
  );
  const shiftCount = drafts.length + others.length;
  const dates = draftDates({ startDate, endDate, shiftCount }, others, zone);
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
