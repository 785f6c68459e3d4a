import { calendarKindOf } from '../calendar/providers/calendar-kinds';
import { DAY_MS, HOUR_MS } from '../dates/durations';
import { differentPlaces, placeOf } from '../places/city-and-state';
import type { Shift } from '../records/shift';
import { compareText } from '../text/compare-text';
import { titleWords } from '../text/fold-text';
import { appendTo } from '../values/append-to';
import { findById } from '../values/find-by-id';
import { firstIndex } from '../values/first-index';
import { presentFields } from '../values/present-fields';
import { readTitle } from './call-titles';
import { isCalledOff, takesPlace } from './confirmation';
import { shiftInstants, wholeDays } from './shift-days';
import { typeFromTitle } from './shift-types';

// One job may come in by several ways: typed, drafted from an offer, found in two calendars, or on
// two phones. Whether two shifts are one job is decided here, for all who have to know.

/** A shift as it is compared with others, also the one that an event would become. */
export type Job = Pick<
  Shift,
  | 'id'
  | 'title'
  | 'start'
  | 'end'
  | 'location'
  | 'hospitalId'
  | 'type'
  | 'source'
  | 'calendarId'
  | 'externalId'
  | 'sourceDates'
  | 'userEditedFields'
  | 'notes'
  | 'createdAt'
  | 'userEditedAt'
> & {
  /** Another phone has it, where other work was typed and the calendars are others. */
  isElsewhere?: boolean;
};

export type JobComparison = 'one' | 'perhaps' | 'two';

/** Whether two shifts are one job. The first answer that is sure of it counts. */
export function compareJobs(a: Job, b: Job): JobComparison {
  if (isSameEvent(a, b)) return 'one';
  if (isOfOneSource(a, b) || isSample(a) || isSample(b) || !areTogether(a, b)) return 'two';
  const areAlike = isTyped(a) === isTyped(b) && saySame(a, b);
  if (areAlike) return 'one';
  if (areElsewhere(a, b)) return 'two';
  const isPlanned = isTyped(a) !== isTyped(b) && a.hospitalId && a.hospitalId === b.hospitalId;
  const isFitting = isOnCall(a) === isOnCall(b) || isUntouchedDraft(a) || isUntouchedDraft(b);
  return isPlanned && isFitting ? 'one' : 'perhaps';
}

/**
 * The same for an event in review and a shift that is there, perhaps against its calendar. Two of one
 * calendar may be one duty here: another scheduling app gives all events new names and ids.
 */
export function compareInReview(event: Job, there: Job & Pick<Shift, 'keptAt'>): JobComparison {
  const comparison = compareJobs(event, there.keptAt ? withoutEvent(there) : there);
  return comparison === 'two' && isSameDuty(event, there) ? 'perhaps' : comparison;
}

function isSameDuty(a: Job, b: Job): boolean {
  const isAtOneHospital = a.hospitalId !== undefined && a.hospitalId === b.hospitalId;
  return isAtOneHospital && apartMs(a, b) === 0 && isOnCall(a) === isOnCall(b);
}

/**
 * A shift that its calendar has called off, as if the user had typed it: it has no event there any
 * more, so a new one may be its own again.
 */
export function withoutEvent<CalledOff extends Job>(shift: CalledOff): CalledOff {
  return { ...shift, source: 'manual' };
}

/** Made by the user's own hand, or of an offer. */
export function isTyped({ source }: Pick<Job, 'source'>): boolean {
  return source === 'manual';
}

/** Stands in a shift that was made of an offer, until the user says otherwise. */
export const OFFER_DRAFT_SHIFT_NOTE = 'Draft from an accepted offer: confirm the date and time.';

/**
 * Whether a shift is as accepting its offer has made it: a guess, and nobody's word. One that was only
 * brought back says so by an empty list of edits.
 */
export function isUntouchedDraft({
  createdAt,
  notes,
  source,
  userEditedAt,
  userEditedFields,
}: Pick<Job, 'createdAt' | 'notes' | 'source' | 'userEditedAt' | 'userEditedFields'>): boolean {
  const isAsMade = userEditedAt === createdAt || userEditedFields?.length === 0;
  return source === 'manual' && notes === OFFER_DRAFT_SHIFT_NOTE && isAsMade;
}

/** Whether a draft was deleted along with its day, and not for a shift that took its place. */
export function isGoneDraft(shift: Shift): boolean {
  return shift.deletedAt !== undefined && shift.sameJobAs === undefined && isUntouchedDraft(shift);
}

/** A deleted draft as it stands again: still a guess. */
export function draftAgain({ deletedAt: _at, sameJobAs: _other, ...draft }: Shift): Shift {
  return { ...draft, userEditedFields: [] };
}

export function isOnCall({ title, type }: Pick<Job, 'title' | 'type'>): boolean {
  return (type ?? typeFromTitle(readTitle(title))?.type) === 'call';
}

/**
 * A shift that the calendar renamed or moved: on call or not, where only one of its titles says so.
 * One that was moved is else the day or night shift that its title or its new hours make it.
 */
export function followType(before: Shift, after: Shift): Shift {
  const [wasCall, isCall] = [before, after].map(({ title }) => isOnCall({ title }));
  const { type, ...rest } = after;
  if (wasCall !== isCall && isCall !== (type === 'call')) {
    return isCall ? { ...rest, type: 'call' } : rest;
  }
  const isMoved = after.start !== before.start || after.end !== before.end;
  if (!isMoved || isCall || type === undefined || type === 'call') return after;
  return { ...rest, ...presentFields({ type: typeFromTitle(readTitle(after.title))?.type }) };
}

/** The other shift of a job that stands twice, where this one was called off beside it. */
export function twinOf(shift: Shift, shifts: readonly Shift[]): Shift | undefined {
  if (shift.sameJobAs === undefined || shift.deletedAt || !isCalledOff(shift)) return undefined;
  const other = findById(shifts, shift.sameJobAs);
  return other && takesPlace(other) ? other : undefined;
}

/** The shift that stays of a job that stood twice, with what the user has put into the other one only. */
export function withAllOf(kept: Shift, { assignmentId, hospitalId, notes }: Shift): Shift {
  const isPlaced = kept.assignmentId || kept.userEditedFields?.includes('assignmentId');
  const lines = new Set([kept.notes, notes].filter(Boolean));
  return {
    ...kept,
    ...(!isPlaced && presentFields({ assignmentId, hospitalId })),
    ...(lines.size > 0 && { notes: [...lines].join('\n') }),
  };
}

/** The id of an event says so, unless each phone numbers its events itself. */
function isSameEvent(a: Job, b: Job): boolean {
  const kind = calendarKindOf(a.source);
  const isNamed = kind !== undefined && !kind.hasLocalIds && !kind.isSample;
  return isNamed && a.source === b.source && a.externalId === b.externalId;
}

/** Two entries of one calendar are two jobs, and nobody types one shift twice on one phone. */
function isOfOneSource(a: Job, b: Job): boolean {
  const areOnOnePhone = Boolean(a.isElsewhere) === Boolean(b.isElsewhere);
  const isForAllPhones = calendarKindOf(a.source)?.hasLocalIds === false;
  return (
    a.source === b.source && a.calendarId === b.calendarId && (areOnOnePhone || isForAllPhones)
  );
}

function isSample({ source }: Job): boolean {
  return calendarKindOf(source)?.isSample === true;
}

/** Whether they share more than half of the longer one's time, or a day that one fills. */
function areTogether(a: Job, b: Job): boolean {
  const [one, other] = [shiftInstants(a), shiftInstants(b)];
  const sharedMs = Math.min(one.end, other.end) - Math.max(one.start, other.start);
  const longerMs = Math.max(one.end - one.start, other.end - other.start);
  return (
    2 * sharedMs > longerMs ||
    (isOneWholeDay(a) && one.start <= other.start && other.start < one.end) ||
    (isOneWholeDay(b) && other.start <= one.start && one.start < other.end)
  );
}

function isOneWholeDay(job: Job): boolean {
  const days = wholeDays(job);
  return days !== undefined && days.from === days.to;
}

function saySame(a: Job, b: Job): boolean {
  const [one, other] = [shiftInstants(a), shiftInstants(b)];
  const [location, otherLocation] = [a, b].map((job) => job.location?.trim() ?? '');
  return (
    titleWords(a.title) === titleWords(b.title) &&
    one.start === other.start &&
    one.end === other.end &&
    location === otherLocation &&
    (location !== '' || !atTwoHospitals(a, b))
  );
}

function atTwoHospitals(a: Job, b: Job): boolean {
  return Boolean(a.hospitalId && b.hospitalId) && a.hospitalId !== b.hospitalId;
}

function areElsewhere(a: Job, b: Job): boolean {
  return atTwoHospitals(a, b) || differentPlaces(placeOf(a.location), placeOf(b.location));
}

/**
 * More shifts than that at about one time, or of one event, tell nothing, and comparing them would
 * take minutes.
 */
const MOST_AT_ONCE = 50;

/**
 * The pairs that two lists hold of one job, in which nobody has two partners. Those that are surely
 * one find each other first, then those whose times are nearest.
 */
export function jobPartners<First extends Job, Second extends Job>(
  first: readonly First[],
  second: readonly Second[],
  isEnough: (comparison: JobComparison, a: First, b: Second) => boolean = isSure,
): Map<First, Second> {
  const pairs: { a: First; b: Second; rank: readonly [number, number, string] }[] = [];
  const nearbyOf = first.length === 0 ? () => [] : nearbySearch(second);
  for (const a of first) {
    for (const b of nearbyOf(a)) {
      const comparison = compareJobs(a, b);
      if (comparison === 'two' || !isEnough(comparison, a, b)) continue;
      const ids = [a.id, b.id].sort(compareText).join(' ');
      pairs.push({ a, b, rank: [comparison === 'one' ? 0 : 1, apartMs(a, b), ids] });
    }
  }
  const partners = new Map<First, Second>();
  const taken = new Set<Second>();
  for (const { a, b } of pairs.sort(byRank)) {
    if (partners.has(a) || taken.has(b)) continue;
    partners.set(a, b);
    taken.add(b);
  }
  return partners;
}

function isSure(comparison: JobComparison): boolean {
  return comparison === 'one';
}

type Ranked = { readonly rank: readonly [number, number, string] };

function byRank({ rank: a }: Ranked, { rank: b }: Ranked): number {
  return a[0] - b[0] || a[1] - b[1] || compareText(a[2], b[2]);
}

function apartMs(a: Job, b: Job): number {
  const [one, other] = [shiftInstants(a), shiftInstants(b)];
  return Math.abs(one.start - other.start) + Math.abs(one.end - other.end);
}

/** Finds the jobs that may be the same as one: the others of its event, and those near in time. */
export function nearbySearch<Item extends Job>(
  jobs: readonly Item[],
): (job: Job) => readonly Item[] {
  const byEvent = new Map<string, Item[]>();
  for (const job of jobs) {
    if (job.externalId) appendTo(byEvent, `${job.source}:${job.externalId}`, job);
  }
  const timed = jobs
    .map((job) => ({ job, start: shiftInstants(job).start }))
    .sort((a, b) => a.start - b.start);
  return (job) => {
    const { start, end } = shiftInstants(job);
    // Two that share half of their time start within the length of either, or on one long day.
    const reach = Math.max(end - start, DAY_MS + HOUR_MS);
    const from = firstIndex(timed, (other) => other.start >= start - reach);
    const to = firstIndex(timed, (other) => other.start > start + reach);
    const near = to - from > MOST_AT_ONCE ? [] : timed.slice(from, to).map((other) => other.job);
    const ofEvent = byEvent.get(`${job.source}:${job.externalId}`) ?? [];
    return [...new Set([...near, ...(ofEvent.length > MOST_AT_ONCE ? [] : ofEvent)])];
  };
}
