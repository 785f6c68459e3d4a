import type { z } from 'zod';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import type { DetectionHospital } from '@/domain/calendar/detection/detection-context';
import { toldPlace } from '@/domain/calendar/detection/told-place';
import { addDays } from '@/domain/dates/calendar-days';
import { DAY_MS, HOUR_MS } from '@/domain/dates/durations';
import { formatTime } from '@/domain/dates/format-dates';
import {
  dateKeyToDate,
  laterOnWall,
  toDateKey,
  wallHoursBetween,
  type DateRange,
} from '@/domain/dates/local-dates';
import { dateInZone } from '@/domain/dates/zone-times';
import type { ShiftReceipt } from '@/domain/receipts/matching/shift-shares';
import type { Allocation } from '@/domain/records/allocation';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import { ShiftSourceFieldSchema, type Shift, type ShiftType } from '@/domain/records/shift';
import { typeByTime } from '@/domain/shifts/calendar-entries';
import { isCalledOff } from '@/domain/shifts/confirmation';
import { clockNameThere, workTimeZone } from '@/domain/shifts/hospital-days';
import { isOnCall, twinOf } from '@/domain/shifts/one-job';
import {
  isCalendarOwnedAllDay,
  shiftInstants,
  wholeDays,
  type DaySubject,
} from '@/domain/shifts/shift-days';
import { defaultShiftTitle, withFittingTitle } from '@/domain/shifts/shift-titles';
import { keepTogether, plural, pluralVerb } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { toTimestamp, type Timestamp } from '@/domain/values/timestamp';
import { useStore } from '@/store/store';
import { shortDate, weekday } from '@/ui/format/dates';
import { replaceDraft } from './replaced-draft';
import { DEFAULT_SHIFT_MS, type shiftFormSchema } from './shift-form';

// What an edit in the form makes of a shift.

type Times = { readonly start: Timestamp; readonly end: Timestamp };

/**
 * The end that goes with a new start, judged by the shift before the user began to pick. One that is
 * moved past its end or to an earlier day moves as a whole: it would last for days otherwise. `days`
 * are the whole days that the stored shift covers, if it does.
 */
export function endForStart(before: DaySubject, start: Timestamp, days?: DateRange): Timestamp {
  const from = new Date(before.start);
  const next = new Date(start);
  const length = wallHoursBetween(from.getTime(), Date.parse(before.end)) * HOUR_MS;
  const lasting = (milliseconds: number) => toTimestamp(laterOnWall(next, milliseconds));

  if (next.getTime() === from.getTime()) return before.end;
  // The midnight after a whole day is no end that anybody chose.
  if (wholeDays(before)) return lasting(DEFAULT_SHIFT_MS);
  const onLastDay = days && endOnLastDay(before, next, days);
  if (onLastDay) return toTimestamp(onLastDay);
  if (next.getTime() >= Date.parse(before.end)) {
    return lasting(length > 0 ? length : DEFAULT_SHIFT_MS);
  }
  const isEarlierDay = next < from && toDateKey(next) !== toDateKey(from);
  return isEarlierDay && length > 0 ? lasting(length) : before.end;
}

/**
 * The end of whole days stands on the day after them. Who gave it a time first, and the start one
 * now, meant the last day with it, unless the two make a night.
 */
function endOnLastDay(before: Times, start: Date, { from, to }: DateRange): Date | undefined {
  const end = new Date(before.end);
  const isFirstStart = Date.parse(before.start) === dateKeyToDate(from).getTime();
  if (!isFirstStart || toDateKey(end) !== addDays(to, 1)) return undefined;
  const minuteOf = (date: Date) => date.getHours() * 60 + date.getMinutes();
  const onLastDay = laterOnWall(end, -DAY_MS);
  return minuteOf(end) > minuteOf(start) && onLastDay > start ? onLastDay : undefined;
}

/** "9:00 AM at Alder", where the clocks there differ from those here at that moment. */
export function timeAtHospital(
  at: Timestamp,
  hospital: Hospital | undefined,
  location = '',
): string | undefined {
  const zone = workTimeZone(hospital, location);
  const clockName = clockNameThere(at, zone);
  if (!clockName) return undefined;
  const date = dateInZone(at, zone);
  const day = date === dateInZone(at) ? '' : `${weekday(date)}, ${shortDate(date)}, `;
  const time = keepTogether(formatTime(at, zone));
  return `${day}${time} ${hospital ? `at ${hospital.name}` : clockName}`;
}

/** When the edited shift takes place: one of whole days keeps them until its times are changed. */
export function editedTimes(shift: Shift | undefined, { start, end }: Times): DaySubject {
  if (!shift || isMoved(shift, { start, end })) return { start, end };
  const { sourceDates, userEditedFields } = shift;
  return { start, end, sourceDates, userEditedFields };
}

function isMoved(shift: Shift, { start, end }: Times): boolean {
  const before = shiftInstants(shift);
  return Date.parse(start) !== before.start || Date.parse(end) !== before.end;
}

/** Where a shift is worked once it belongs to the assignment, or to none. */
export function hospitalIdWith(
  assignment: Assignment | undefined,
  shift: Pick<Shift, 'assignmentId' | 'hospitalId'> | undefined,
): Id | undefined {
  // A shift that the user sent to another hospital than its assignment's stays there.
  const staysInIt = assignment !== undefined && assignment.id === shift?.assignmentId;
  return staysInIt
    ? (shift.hospitalId ?? assignment.hospitalId)
    : (assignment?.hospitalId ?? shift?.hospitalId);
}

/** Another stored hospital than that of a shift, if its location names one. */
export function otherHospitalNamed(
  location: string,
  hospital: Hospital | undefined,
  hospitals: readonly Hospital[],
): DetectionHospital | undefined {
  const told = hospital && toldPlace({ title: '', location }, hospitals, hospital);
  return told === 'elsewhere' || told?.id === hospital?.id ? undefined : told;
}

type ShiftFields = z.output<typeof shiftFormSchema>;
type Places = { assignments: readonly Assignment[]; hospitals: readonly Hospital[] };

/** The shift as it is to be stored; of a new one everything is a change. */
export function editedShift(
  stored: Shift | undefined,
  changes: Partial<ShiftFields>,
  all: ShiftFields,
  { assignments, hospitals }: Places,
): Omit<Shift, 'id' | 'createdAt' | 'updatedAt'> {
  const { onCall, ...fields } = all;
  const { onCall: changedCall, ...changedFields } = changes;
  const assignment = findById(assignments, all.assignmentId);
  const hospitalId = hospitalIdWith(assignment, stored);
  // Out of its assignment, it is where its location says: else the next one there would take it in.
  const named = assignment
    ? undefined
    : otherHospitalNamed(all.location ?? '', findById(hospitals, hospitalId), hospitals);
  // The assignment may have been deleted since it was chosen.
  const place = { assignmentId: assignment?.id, hospitalId: named?.id ?? hospitalId };
  const { title, start, end } = all;
  const places = { assignments, hospitals };
  const titleOrDefault = () => title || defaultShiftTitle({ ...stored, ...all, ...place }, places);
  const chosenType = (isCall: boolean) =>
    isCall ? 'call' : typeByHours({ ...all, ...place, ...editedTimes(stored, all) }, places);
  if (!stored) {
    const isCall = onCall ?? (isOnCall(all) || undefined);
    const type = isCall === undefined ? undefined : chosenType(isCall);
    return { ...fields, ...place, type, title: titleOrDefault(), source: 'manual' };
  }
  const edited = {
    ...stored,
    ...changedFields,
    // With one time of its own a shift no longer goes by its days, so it needs the other one too.
    ...(('start' in changes || 'end' in changes) && { start, end }),
    ...('title' in changes && { title: titleOrDefault() }),
    ...('assignmentId' in changes && place),
    // Only the old times made it what it is: "Day shift", for instance.
    ...(isMoved(stored, all) && stored.type === typeByHours(stored, places) && { type: undefined }),
    // That the next events of this name aren't on call, is learned only of a type.
    ...(changedCall !== undefined && { type: chosenType(changedCall) }),
  };
  return withFittingTitle(stored, edited, places);
}

function typeByHours(
  shift: DaySubject & Pick<Shift, 'location' | 'hospitalId' | 'assignmentId'>,
  places: Places,
): ShiftType | undefined {
  const zone = workTimeZone(hospitalOfShift(shift, places), shift.location);
  return typeByTime(shift, isCalendarOwnedAllDay(shift), zone);
}

/**
 * Saves what was changed in the form. That also answers a change of the calendar, if the user has
 * seen it: `seen` is the shift as the form showed it when it opened with such a change.
 */
export function saveShiftEdit(
  id: Id,
  changes: Partial<ShiftFields>,
  all: ShiftFields,
  seen: Shift | undefined,
): void {
  const state = useStore.getState();
  const stored = findById(state.shifts, id);
  state.saveShift({ ...editedShift(stored, changes, all, state), id });
  if (!stored) return;
  state.learnFromShiftEdit(stored);
  replaceDraft(stored);
  if (!seen || !CALENDAR_FIELDS.every((field) => isSame(seen[field], stored[field]))) return;
  // A note in the copy of a job doesn't say that there are two: both would be paid.
  if (twinOf(stored, state.shifts)) return;
  if (stored.deletedAt || isCalledOff(stored)) state.keepCancelledShift(id);
  else state.confirmShiftChange(id);
}

/** What a sync sets in a shift whose event has changed. */
const CALENDAR_FIELDS = [
  ...ShiftSourceFieldSchema.options,
  'sourceState',
  'sourceConflicts',
  'deletedAt',
] as const satisfies readonly (keyof Shift)[];

/** What becomes of the receipts of a shift that is deleted; nothing when it has none. */
export function lostReceiptsText(
  shares: readonly ShiftReceipt[],
  allocations: readonly Allocation[],
): string | undefined {
  const shiftId = shares[0]?.allocation.shiftId;
  const receiptIds = new Set(shares.map(({ receipt }) => receipt.id));
  const split = new Set(
    allocations
      .filter((other) => other.shiftId !== shiftId && receiptIds.has(other.receiptId))
      .map(({ receiptId }) => receiptId),
  );
  const whole = receiptIds.size - split.size;
  const sentences = [
    ...(whole > 0 ? [`${plural(whole, 'linked receipt')} will become unmatched.`] : []),
    ...(split.size > 0
      ? [
          `${plural(split.size, 'split receipt')} ${pluralVerb(split.size, 'loses', 'lose')} this shift’s share.`,
        ]
      : []),
  ];
  return sentences.join(' ') || undefined;
}
