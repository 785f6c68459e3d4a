import { hospitalIdForShift } from '../assignments/shift-hospital';
import { identityOfEvent, identityOfShift } from '../calendar/event-links';
import {
  plansOfCandidates,
  shiftInReview,
  type PlanRecords,
} from '../calendar/review/planned-shifts';
import { HOUR_MS } from '../dates/durations';
import { formatDateRange, formatShortDateKey } from '../dates/format-dates';
import { differentPlaces, hospitalPlace, placeOf, type Place } from '../places/city-and-state';
import type { CandidateShift } from '../records/candidate-shift';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { TimeOff, TimeOffKind } from '../records/time-off';
import { keepDots, keepTogether } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { firstIndex } from '../values/first-index';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { roundToTenth } from '../values/rounding';
import { countsAsShift, type CalendarEntry } from './calendar-entries';
import { takesPlace } from './confirmation';
import { compareInReview, isUntouchedDraft } from './one-job';
import { shiftInstants, shiftOwningDay, shiftTouchedDays, type DaySubject } from './shift-days';
import { TIME_OFF_KIND_LABELS } from './time-off';

/**
 * Time that is or may become booked: a shift, an entry of the schedule, the days of an offer. What
 * covers whole days says so as shifts and events do.
 */
export type BookingSpan = DaySubject & {
  /** The stored shift that it is; it is never compared with itself. */
  shiftId?: Id;
  location?: string;
  hospitalId?: Id;
};

/**
 * What a span is tested against. Pass the same object until one of its parts changes: the shifts
 * are then made ready for many tests only once.
 */
export type BookingContext = PlanRecords & {
  timeOff: readonly TimeOff[];
  hospitals: readonly Hospital[];
  travelBufferHours: number;
};

/** The other booking, and the day on which it begins. */
type OtherBooking = { shiftId: Id; title: string; day: DateKey; pending?: true };

export type BookingConflict =
  | ({ kind: 'overlap' } & OtherBooking)
  /** The same job, perhaps, which an event tells once more: accepted, it would be paid twice. */
  | ({ kind: 'same_job' } & OtherBooking)
  | {
      kind: 'time_off';
      timeOffId: Id;
      blockKind: TimeOffKind;
      note?: string;
      from: DateKey;
      to: DateKey;
    }
  | ({ kind: 'travel'; gapHours: number; bufferHours: number } & OtherBooking)
  /** No collision: accepting the event takes the place of what was planned for it. */
  | ({ kind: 'planned'; isDraft: boolean; isSameDay: boolean } & OtherBooking);

/** What a booking collides with: days off, other shifts, and the way between two places. */
export function bookingConflicts(span: BookingSpan, context: BookingContext): BookingConflict[] {
  return spanConflicts(span, context, [bookedShifts(context)], ({ id }) => id === span.shiftId);
}

/** The conflicts of events in review, with shifts and with each other, by the candidate's id. */
export function candidateConflicts(
  candidates: readonly CandidateShift[],
  context: BookingContext,
): Map<Id, BookingConflict[]> {
  const inReview = timeline(
    candidates.map(({ id, event }) => ({ id, title: event.title, span: event, pending: true })),
    MOST_IN_REVIEW,
  );
  const plans = plansOfCandidates(candidates, context);
  const conflicts = new Map<Id, BookingConflict[]>();
  for (const candidate of candidates) {
    const { id, event } = candidate;
    const identity = identityOfEvent(event);
    const found = spanConflicts(event, context, [bookedShifts(context), inReview], (other) =>
      other.pending ? other.id === id : other.identity === identity,
    );
    const told = withKnownJobs(found, candidate, plans.get(id), context);
    if (told.length > 0) conflicts.set(id, told);
  }
  return conflicts;
}

/** The conflicts of an event in review, which may be no collision but one job with a stored shift. */
function withKnownJobs(
  conflicts: readonly BookingConflict[],
  candidate: CandidateShift,
  planned: Shift | undefined,
  { shifts }: BookingContext,
): BookingConflict[] {
  const event = shiftInReview(candidate);
  const told = conflicts.flatMap((conflict): BookingConflict[] => {
    if (conflict.kind === 'time_off' || conflict.pending) return [conflict];
    if (conflict.shiftId === planned?.id) return [];
    const other = conflict.kind === 'overlap' ? findById(shifts, conflict.shiftId) : undefined;
    // One that was called off doesn't stand for the job: the event may be what it is now.
    const isKnown = other && takesPlace(other) && compareInReview(event, other) !== 'two';
    return [isKnown ? { ...conflict, kind: 'same_job' } : conflict];
  });
  if (!planned) return told;
  const { id: shiftId, title } = planned;
  const day = shiftOwningDay(planned);
  const isDraft = isUntouchedDraft(planned);
  const isSameDay = day === shiftOwningDay(event);
  return [{ kind: 'planned', isDraft, isSameDay, shiftId, title, day }, ...told];
}

/**
 * The conflicts of the calendar's entries with shifts and days off, by the entry's id. Those of events
 * in review are known by their candidates.
 */
export function entryConflicts(
  entries: readonly CalendarEntry[],
  context: BookingContext,
  candidates: readonly CandidateShift[] = [],
): Map<Id, BookingConflict[]> {
  const plans = plansOfCandidates(candidates, context);
  const conflicts = new Map<Id, BookingConflict[]>();
  for (const entry of entries.filter(countsAsShift)) {
    // Where an event takes place that is no shift yet is only a guess.
    const hospitalId = entry.shiftId ? entry.hospitalId : undefined;
    const found = bookingConflicts({ ...entry, hospitalId }, context);
    const candidate = findById(candidates, entry.candidateId);
    const told = candidate
      ? withKnownJobs(found, candidate, plans.get(candidate.id), context)
      : found;
    if (told.length > 0) conflicts.set(entry.id, told);
  }
  return conflicts;
}

type Other = {
  id: Id;
  title: string;
  span: BookingSpan;
  /** That of the calendar event that it was made from. */
  identity?: string;
  pending?: true;
};

type TimedOther = Other & { start: number; end: number; position: number };

/** Bookings made ready to find those near in time, in order of their starts. */
type Timeline = {
  /** Each at most `SHORT_MS` long. */
  short: TimedOther[];
  /** Few, as a rule: an all-day event may last for years. */
  long: TimedOther[];
  /** How many are looked at for one span. */
  most: number;
};

const SHORT_MS = 48 * HOUR_MS;

/** A feed may put thousands of events at one time: each with all others would fill the memory. */
const MOST_IN_REVIEW = 50;

const bookedShifts = remembered(({ shifts, assignments }: BookingContext) =>
  timeline(
    shifts
      .filter(({ deletedAt }) => !deletedAt)
      .map((shift) => {
        const { id, title } = shift;
        const hospitalId = hospitalIdForShift(shift, assignments) ?? undefined;
        return { id, title, identity: identityOfShift(shift), span: { ...shift, hospitalId } };
      }),
  ),
);

function timeline(others: readonly Other[], most = Infinity): Timeline {
  const timed = others
    .map((other, position) => ({ ...other, ...shiftInstants(other.span), position }))
    .sort((a, b) => a.start - b.start);
  const isShort = ({ start, end }: TimedOther) => end - start <= SHORT_MS;
  return {
    short: timed.filter(isShort),
    long: timed.filter((other) => !isShort(other)),
    most,
  };
}

/** The bookings that touch the time between two instants, in the order in which they came. */
function near({ short, long, most }: Timeline, from: number, to: number): TimedOther[] {
  const found: TimedOther[] = [];
  const take = (others: readonly TimedOther[], first: number) => {
    for (let at = first; at < others.length && found.length < most; at += 1) {
      const other = others[at]!;
      if (other.start > to) return;
      if (other.end >= from) found.push(other);
    }
  };
  take(
    short,
    firstIndex(short, ({ start }) => start >= from - SHORT_MS),
  );
  take(long, 0);
  return found.sort((a, b) => a.position - b.position);
}

function spanConflicts(
  span: BookingSpan,
  context: BookingContext,
  timelines: readonly Timeline[],
  isSame: (other: Other) => boolean,
): BookingConflict[] {
  const { start, end } = shiftInstants(span);
  const bufferHours = context.travelBufferHours;
  const bufferMs = bufferHours * HOUR_MS;
  const placeOfSpan = placeReader(context);
  const conflicts = timeOffConflicts(span, context.timeOff);
  for (const other of timelines.flatMap((each) => near(each, start - bufferMs, end + bufferMs))) {
    if (isSame(other)) continue;
    const { id: shiftId, title, pending } = other;
    const named = () => ({
      shiftId,
      title,
      day: shiftOwningDay(other.span),
      ...(pending && { pending }),
    });
    if (start < other.end && other.start < end) {
      conflicts.push({ kind: 'overlap', ...named() });
      continue;
    }
    const gapMs = Math.max(other.start - end, start - other.end);
    const isSameHospital = span.hospitalId && span.hospitalId === other.span.hospitalId;
    if (gapMs >= bufferMs || isSameHospital) continue;
    if (differentPlaces(placeOfSpan(span), placeOfSpan(other.span))) {
      const gapHours = roundToTenth(gapMs / HOUR_MS);
      conflicts.push({ kind: 'travel', ...named(), gapHours, bufferHours });
    }
  }
  return conflicts;
}

function timeOffConflicts(span: BookingSpan, timeOff: readonly TimeOff[]): BookingConflict[] {
  const days = shiftTouchedDays(span);
  return timeOff
    .filter(({ from, to }) => days.from <= to && days.to >= from)
    .map(({ id, kind, note, from, to }) => ({
      kind: 'time_off',
      timeOffId: id,
      blockKind: kind,
      ...(note && { note }),
      from,
      to,
    }));
}

/** Reads each place once for as long as the context lives. */
const placeReader = remembered(({ hospitals }: BookingContext) => {
  const known = new Map<string, Place>();
  return ({ hospitalId = '', location = '' }: BookingSpan): Place => {
    const key = `${hospitalId}|${location}`;
    const place = known.get(key) ?? spanPlace(findById(hospitals, hospitalId), location);
    known.set(key, place);
    return place;
  };
});

function spanPlace(hospital: Hospital | undefined, location: string): Place {
  const place = hospital ? hospitalPlace(hospital) : {};
  return place.city || place.state ? place : placeOf(location);
}

/** Whether a conflict is one, and no plan that an event takes the place of. */
export function isCollision({ kind }: BookingConflict): boolean {
  return kind !== 'planned';
}

/** Whether an event takes the place of a draft, which only guessed its day. */
export function isOfDraft(conflict: BookingConflict): boolean {
  return conflict.kind === 'planned' && conflict.isDraft;
}

export function bookingConflictLabel(conflict: BookingConflict): string {
  if (conflict.kind === 'time_off') {
    const { blockKind, note, from, to } = conflict;
    const label = TIME_OFF_KIND_LABELS[blockKind] + (note ? `: ${note}` : '');
    return `${label} · ${formatDateRange(from, to)}`;
  }
  if (conflict.kind === 'planned') {
    if (!conflict.isDraft) return 'You entered this one. Accept it to follow the calendar.';
    const ofDay = conflict.isSameDay ? '' : ` of ${keepTogether(formatShortDateKey(conflict.day))}`;
    return `Takes the place of the draft shift${ofDay}`;
  }
  if (conflict.kind === 'same_job') {
    return `You may have this shift already: “${conflict.title}”`;
  }
  const title = `“${conflict.title}”${conflict.pending ? ' (also in review)' : ''}`;
  if (conflict.kind === 'overlap') return `Overlaps ${title}`;
  const { gapHours, bufferHours } = conflict;
  return `Only ${gapHours} h from ${title} in another city (buffer ${bufferHours} h)`;
}

/** The same with the day of the other shift, for a span of many days: "Overlaps “ED night” · May 24". */
export function datedConflictLabel(conflict: BookingConflict): string {
  const label = bookingConflictLabel(conflict);
  if (conflict.kind === 'time_off') return label;
  return keepDots(`${label} · ${keepTogether(formatShortDateKey(conflict.day))}`);
}

/** One line for each text; overlaps that read alike are counted. */
export function bookingConflictLines(
  conflicts: readonly BookingConflict[],
): { conflict: BookingConflict; label: string }[] {
  const groups = new Map<string, { conflict: BookingConflict; count: number }>();
  for (const conflict of conflicts) {
    const text = bookingConflictLabel(conflict);
    const group = groups.get(text);
    if (group) group.count += 1;
    else groups.set(text, { conflict, count: 1 });
  }
  return [...groups].map(([text, { conflict, count }]) => ({
    conflict,
    label: count > 1 ? countedLabel(text, conflict, count) : text,
  }));
}

function countedLabel(text: string, conflict: BookingConflict, count: number): string {
  if (conflict.kind === 'overlap') return text.replace('Overlaps ', `Overlaps ${count} shifts `);
  return isOfDraft(conflict) ? text.replace('the draft shift', `${count} draft shifts`) : text;
}
