import { hospitalIdForShift } from '../assignments/shift-hospital';
import { confidenceDroppedShiftIds } from '../calendar/auto-add';
import { isDroppedByBoth } from '../calendar/event-links';
import { FROZEN_AFTER_MS } from '../calendar/frozen-past';
import { hoursBetween } from '../dates/local-dates';
import { clockInZone } from '../dates/zone-times';
import type { TimeZone } from '../places/time-zones';
import type { Assignment } from '../records/assignment';
import type { AllDayRange } from '../records/calendar-event';
import type { CandidateShift } from '../records/candidate-shift';
import type { Hospital } from '../records/hospital';
import type { Shift, ShiftType } from '../records/shift';
import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import { isAwaitingConfirmation, isCalledOff } from './confirmation';
import { workTimeZone } from './hospital-days';
import { twinOf } from './one-job';
import {
  isCalendarOwnedAllDay,
  shiftCalendarDays,
  shiftInstants,
  type DaySubject,
} from './shift-days';
import {
  SHIFT_TYPE_POLICY,
  typeFromClock,
  typeFromDuration,
  type ShiftTypePolicy,
} from './shift-types';

/**
 * How sure an entry is: a shift, a shift whose calendar event has changed since, an event that may
 * be a shift, or one that the user said is none.
 */
export type Verification = 'verified' | 'changed' | 'detected' | 'ignored';

/** One line of the schedule: a shift, or a calendar event that may become one. */
export type CalendarEntry = {
  /** The id of the shift or of the candidate. */
  id: Id;
  verification: Verification;
  title: string;
  start: Timestamp;
  end: Timestamp;
  location?: string;
  /** The days on which the calendar shows it, both included. */
  from: DateKey;
  to: DateKey;
  shiftId?: Id;
  candidateId?: Id;
  /** Deleted, or called off in the calendar, and the user has yet to say what becomes of it. */
  cancelled: boolean;
  /** Called off only because the job has another shift, which stands. */
  listedTwice?: true;
  /** Its calendar had called it off, and lists it again as it was. */
  relisted?: true;
  /** Where the user's own words and the calendar's differ. */
  conflicts?: Shift['sourceConflicts'];
  hospitalId?: Id;
  /** By its clock the work begins. */
  zone?: TimeZone;
  shiftType?: ShiftType;
  allDay: boolean;
  /** The dates of an all-day event. */
  dates?: AllDayRange;
  sourceDates?: AllDayRange;
  userEditedFields?: Shift['userEditedFields'];
  /** Added without being asked about, and not yet confirmed. */
  autoAdded?: true;
  /** Added without being asked about, and a later sync was less sure of it. */
  confidenceDropped?: true;
};

export type CalendarRecords = {
  shifts: readonly Shift[];
  candidates: readonly CandidateShift[];
  assignments?: readonly Assignment[];
  hospitals?: readonly Hospital[];
  /** The shifts whose calendar event changed and whose change waits for the user. */
  changedShiftIds?: ReadonlySet<Id>;
  includeIgnored?: boolean;
  shiftTypePolicy?: ShiftTypePolicy;
};

/** The schedule in order of time, shifts before events that start with them. */
export function deriveCalendarEntries({
  shifts,
  candidates,
  assignments = [],
  hospitals = [],
  changedShiftIds = new Set(),
  includeIgnored = false,
  shiftTypePolicy = SHIFT_TYPE_POLICY,
}: CalendarRecords): CalendarEntry[] {
  const droppedIds = confidenceDroppedShiftIds(candidates, shifts);
  const knownEventIds = new Set<string | undefined>();
  const entries: CalendarEntry[] = [];
  for (const shift of shifts) {
    // Also of a deleted shift the event is known: it would come back as a suggestion otherwise. One
    // that had been called off comes back when it is to take place after all.
    if (!isDroppedByBoth(shift)) knownEventIds.add(shift.externalId);
    const isChanged = changedShiftIds.has(shift.id);
    if (shift.deletedAt && !isChanged) continue;
    const cancelled = Boolean(shift.deletedAt) || isCalledOff(shift);
    const allDay = isCalendarOwnedAllDay(shift);
    const hasConflicts = isChanged && shift.sourceState === 'changed';
    const isAutoAdded = !shift.deletedAt && isAwaitingConfirmation(shift);
    const listedTwice = (cancelled && twinOf(shift, shifts) !== undefined) || undefined;
    const isDropped = isChanged && !cancelled && droppedIds.has(shift.id);
    const hospitalId = hospitalIdForShift(shift, assignments) ?? undefined;
    const { title, start, end, location } = shift;
    const { from, to } = shiftCalendarDays(shift);
    const zone = workTimeZone(findById(hospitals, hospitalId), location);
    // Named one by one: with another object spread into each, ten years of them take a third longer.
    entries.push({
      id: shift.id,
      verification: isChanged || cancelled ? 'changed' : 'verified',
      title,
      start,
      end,
      location,
      from,
      to,
      shiftId: shift.id,
      cancelled,
      listedTwice,
      relisted: (isChanged && !hasConflicts && shift.relisted) || undefined,
      conflicts: hasConflicts && shift.sourceConflicts?.length ? shift.sourceConflicts : undefined,
      hospitalId,
      zone,
      shiftType: shift.type ?? typeByTime(shift, allDay, zone, shiftTypePolicy),
      allDay,
      sourceDates: shift.sourceDates,
      userEditedFields: shift.userEditedFields,
      autoAdded: isAutoAdded || undefined,
      confidenceDropped: isDropped || undefined,
    });
  }

  for (const { id, status, event, inference } of candidates) {
    const isShown = status === 'pending' || (includeIgnored && status === 'ignored');
    if (!isShown || knownEventIds.has(event.externalId)) continue;
    const hospitalId = inference?.hospitalId?.value;
    const { title, start, end, location } = event;
    const zone = workTimeZone(findById(hospitals, hospitalId), location);
    entries.push({
      id,
      verification: status === 'pending' ? 'detected' : 'ignored',
      title,
      start,
      end,
      location,
      ...shiftCalendarDays(event),
      candidateId: id,
      cancelled: false,
      hospitalId,
      zone,
      shiftType: inference?.type?.value ?? typeByTime(event, event.allDay, zone, shiftTypePolicy),
      allDay: event.allDay,
      dates: event.dates,
    });
  }
  return inOrderOfTime(entries);
}

/**
 * In order of their starts, and shifts before events that only may be one. Those that start together
 * go by their ids: each phone has stored them in an order of its own.
 */
export function inOrderOfTime<Subject extends DaySubject & { id?: Id; candidateId?: Id }>(
  subjects: readonly Subject[],
): Subject[] {
  const isCandidate = ({ candidateId }: Subject) => Number(candidateId !== undefined);
  return subjects
    .map((subject) => ({ subject, start: shiftInstants(subject).start }))
    .sort(
      (a, b) =>
        a.start - b.start ||
        isCandidate(a.subject) - isCandidate(b.subject) ||
        compareText(a.subject.id ?? '', b.subject.id ?? ''),
    )
    .map(({ subject }) => subject);
}

export function countsAsShift({ cancelled, verification }: CalendarEntry): boolean {
  return !cancelled && verification !== 'ignored';
}

/** What the next-shift card may show an entry as. */
export function glanceKind(entry: CalendarEntry): 'shift' | 'suggestion' | undefined {
  if (!countsAsShift(entry)) return undefined;
  return entry.verification === 'detected' ? 'suggestion' : 'shift';
}

export function needsReview(verification: Verification): boolean {
  return verification === 'detected' || verification === 'changed';
}

/**
 * The shifts that changed in the calendar and wait for the user's word. What has been over for a day
 * can wait longer.
 */
export function pressingChanges(
  entries: readonly CalendarEntry[],
  now: Timestamp,
): CalendarEntry[] {
  const earliestEnd = Date.parse(now) - FROZEN_AFTER_MS;
  return entries.filter(
    (entry) => entry.verification === 'changed' && shiftInstants(entry).end >= earliestEnd,
  );
}

/** What the calendar can be narrowed to. */
export type CalendarFilter = 'all' | 'review' | 'verified';

export function matchesCalendarFilter(verification: Verification, filter: CalendarFilter): boolean {
  if (filter === 'all') return true;
  return filter === 'review' ? needsReview(verification) : verification === 'verified';
}

export function countByCalendarFilter(
  entries: readonly CalendarEntry[],
): Record<CalendarFilter, number> {
  const countOf = (filter: CalendarFilter) =>
    entries.filter(({ verification }) => matchesCalendarFilter(verification, filter)).length;
  return { all: countOf('all'), review: countOf('review'), verified: countOf('verified') };
}

/** The type that the hours suggest, by the clock of where the work is. */
export function typeByTime(
  { start, end }: { start: Timestamp; end: Timestamp },
  allDay: boolean,
  zone?: TimeZone,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): ShiftType | undefined {
  if (allDay) return policy.allDayType ?? undefined;
  return (
    typeFromDuration(hoursBetween(start, end), policy) ??
    typeFromClock(Math.floor(clockInZone(start, zone).minutes / 60), policy)
  );
}
