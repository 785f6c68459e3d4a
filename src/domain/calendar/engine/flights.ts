import { HOUR_MS } from '../../dates/durations';
import {
  eventKey,
  identityOf,
  type CalendarEvent,
  type ClockTimes,
  type EventKey,
} from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { sameInstant } from '../../shifts/shift-days';
import { toTimestamp } from '../../values/timestamp';
import { isSelected, lastSeenByKey, mirroredEventKey } from '../calendar-mirror';
import { identityOfEvent, linksOf } from '../event-links';
import { isFrozen } from '../frozen-past';
import { DEFAULT_FROZEN_PAST_POLICY } from '../policy';
import { fieldsOfUser, retimes } from '../review/source-conflicts';
import type { SyncState } from '../sync-records';
import { knownIdentities } from './next-mirror';
import { placeZones } from './place-clocks';

// Some schedules name no zone. Where the place of the work isn't known either, their times are those
// of wherever the phone is: after a flight they are other instants, and yet nothing has changed. The
// same goes for a place that has become known since. So once `followed-events` has found the events
// that got another id, and before any times count as changed, all known events are read where they
// were read before, or else their records move along.

type Times = { readonly start: string; readonly end: string };

/** The times of an event whose calendar names no zone. */
type Unzoned = Times & { readonly clock: ClockTimes };

/**
 * What the calendars say, and what was known of it, as if both had been read in one place. Gives
 * also how much earlier the clocks show a time here than where the calendars were read before.
 */
export function afterFlight(
  fetched: readonly CalendarEvent[],
  state: SyncState,
  now: string,
): { events: readonly CalendarEvent[]; state: SyncState; earlierMs: number } {
  const lastSeen = lastSeenByKey(state.mirror ?? []);
  const known = new Map<CalendarEvent, { event: Unzoned; seen: Unzoned }>();
  for (const event of fetched) {
    const seen = event.clock && lastSeen.get(eventKey(event));
    if (isUnzoned(event) && seen && isUnzoned(seen)) known.set(event, { event, seen });
  }
  const apart = [...known.values()]
    .map(({ event, seen }) => {
      const apartMs = Date.parse(readWith(event, seen).start) - Date.parse(event.start);
      // One that was put off until after summer time has begun differs by an hour, too.
      const isFar = Math.abs(apartMs) > (event.clock.start === seen.clock.start ? 0 : HOUR_MS);
      return isFar ? apartMs : 0;
    })
    .filter((apartMs) => apartMs !== 0);
  if (apart.length === 0) return { events: fetched, state, earlierMs: 0 };
  // What is read by the clocks of its own place may differ by other hours than the rest.
  const earlierMs = apart.reduce((most, apartMs) => Math.max(most, apartMs));

  const isFixed = fixedTest(state, now);
  const zoneOf = placeZones(state);
  const isLeftBehind = leftBehindTest(state, now);
  const moved = new Map<EventKey, Unzoned>();
  const events = fetched.map((event) => {
    const pair = known.get(event);
    if (pair === undefined) return event;
    // What was worked at a place that nobody knows took place by the clocks of then, and a correction
    // moves that by the hours between the two clock times.
    const stayed = readWith(pair.event, pair.seen);
    const isPlaced = zoneOf(event) !== undefined;
    if ((stayed.start <= now && !isPlaced) || isFixed(event)) return { ...event, ...stayed };
    const { start, end } = readWith(pair.seen, pair.event);
    const hasMoved = start !== pair.seen.start || end !== pair.seen.end;
    const isOpen = pair.seen.start > now || isPlaced;
    if (hasMoved && isOpen && !isLeftBehind(event, pair.seen)) {
      moved.set(eventKey(event), pair.event);
    }
    return event;
  });
  const after = moved.size === 0 ? state : withMovedRecords(state, moved, now);
  return { events, state: after, earlierMs };
}

function isUnzoned<Times extends { clock?: ClockTimes | undefined }>(
  event: Times,
): event is Times & { clock: ClockTimes } {
  return event.clock !== undefined;
}

/** The times of an event as they are where the other one was read. */
function readWith({ clock }: Unzoned, other: Unzoned): Times {
  const timeOf = (field: 'start' | 'end') => {
    const laterMs = Date.parse(`${clock[field]}Z`) - Date.parse(`${other.clock[field]}Z`);
    return toTimestamp(new Date(Date.parse(other[field]) + laterMs));
  };
  return { start: timeOf('start'), end: timeOf('end') };
}

/** The event with its times where the other one was read, unless a zone says when either is. */
export function readBeside(event: MirroredEvent, other: MirroredEvent | Unzoned): MirroredEvent {
  return isUnzoned(event) && isUnzoned(other) ? { ...event, ...readWith(event, other) } : event;
}

/**
 * Tells of which events the times stay as they were read first: a calendar with zones shows them
 * too, and says when they take place; or the user set one of the times, and the other must fit.
 */
function fixedTest(
  { mirror = [], rules, shifts }: SyncState,
  now: string,
): (event: CalendarEvent) => boolean {
  const leaderOf = knownIdentities(mirror);
  const zoned = new Set<string>();
  for (const calendar of mirror.filter((one) => isSelected(one, rules.calendarIds))) {
    for (const event of calendar.events) {
      if (isUnzoned(event)) continue;
      const identity = identityOf(calendar.provider, event.externalId);
      zoned.add(mirroredEventKey(calendar, event)).add(leaderOf(identity));
    }
  }
  const fixed = new Set(
    shifts.flatMap((shift) => {
      const keys = linksOf(shift);
      const isSetByUser = retimes(fieldsOfUser(shift)) && !isHistory(shift, now);
      return isSetByUser || keys.some((key) => zoned.has(key)) ? keys : [];
    }),
  );
  return (event) => fixed.has(eventKey(event)) || zoned.has(leaderOf(identityOfEvent(event)));
}

/**
 * Tells whether the shift of an event is history, and has not followed it any more. It stays as it
 * was, and only a notice can tell when its event is now.
 */
function leftBehindTest(
  { shifts }: SyncState,
  now: string,
): (event: CalendarEvent, seen: Times) => boolean {
  const past = new Map(
    shifts
      .filter((shift) => isHistory(shift, now) && !retimes(fieldsOfUser(shift)))
      .flatMap((shift) => linksOf(shift).map((key) => [key, shift] as const)),
  );
  return (event, seen) => {
    const shift = past.get(eventKey(event));
    return shift !== undefined && !isAt(shift, seen);
  };
}

function isHistory(shift: Shift, now: string): boolean {
  return isFrozen(shift, now, DEFAULT_FROZEN_PAST_POLICY);
}

/** The records and the mirror with the new instants of what is ahead. */
function withMovedRecords(
  state: SyncState,
  moved: ReadonlyMap<EventKey, Unzoned>,
  now: string,
): SyncState {
  const { assignmentSuggestions, candidates, mirror = [], shifts } = state;
  const lastSeen = lastSeenByKey(mirror);
  const inReview = <Item extends { event: CalendarEvent }>(record: Item): Item => {
    const { event } = record;
    const to = moved.get(eventKey(event));
    return to && isUnzoned(event)
      ? { ...record, event: { ...event, ...readWith(event, to) } }
      : record;
  };
  return {
    ...state,
    shifts: shifts.map((shift) => {
      const key = linksOf(shift).find((one) => moved.has(one));
      const seen = key && lastSeen.get(key);
      const to = key && moved.get(key);
      if (!to || !seen || !isUnzoned(seen) || shift.deletedAt !== undefined) return shift;
      return movedShift(shift, seen, readWith(seen, to), now);
    }),
    candidates: candidates.map(inReview),
    ...(assignmentSuggestions && { assignmentSuggestions: assignmentSuggestions.map(inReview) }),
    mirror: mirror.map((calendar) => ({
      ...calendar,
      events: calendar.events.map((event) => {
        const to = moved.get(mirroredEventKey(calendar, event));
        return to ? readBeside(event, to) : event;
      }),
    })),
  };
}

function movedShift(shift: Shift, from: Times, to: Times, now: string): Shift {
  return isAt(shift, from) ? { ...shift, ...to, updatedAt: now } : shift;
}

function isAt(shift: Shift, { start, end }: Times): boolean {
  return sameInstant(shift.start, start) && sameInstant(shift.end, end);
}
