import { HOUR_MS } from '../../dates/durations';
import { eventKey, type CalendarEvent, type EventKey } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import {
  lastSeenByKey,
  mirroredEventKey,
  mirroredEventOf,
  mirrorKeyOf,
  placedIn,
} from '../calendar-mirror';
import {
  endedOf,
  identityOfEvent,
  identityOfPlaced,
  identityOfShift,
  isStanding,
  mergeLinks,
} from '../event-links';
import { SAME, valuesOf } from '../review/source-conflicts';
import type { MissingEvent } from '../sync-records';
import type { EventGroup } from './copies/event-groups';
import type { HeldCalendars } from './mass-removals';

/** A vanished event that goes on as another one, as when a calendar was written anew. */
export type Move = MoveTarget & { from: MissingEvent; shift: Shift };

/** Finds the new events that vanished ones with shifts went on as. */
export function findMoves(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  nameOf: (missing: MissingEvent) => string,
  shiftOf: (name: string) => Shift | undefined,
  mirror: readonly CalendarMirror[],
): Move[] {
  const followed = missing.flatMap((from) => {
    const shift = shiftOf(nameOf(from));
    return shift !== undefined && isStanding(shift) ? [{ from, shift }] : [];
  });
  // Most runs lose no event, and making the search takes a while.
  if (followed.length === 0) return [];

  const targetsOf = moveTargets(
    missing,
    groups,
    ({ identity }) => isOpen(shiftOf(identity)),
    mirror,
  );
  const claimed = new Set<EventGroup>();
  const movedShifts = new Set<string>();
  const moves: Move[] = [];
  for (const { from, shift } of followed.sort((a, b) => compareText(a.from.key, b.from.key))) {
    if (movedShifts.has(shift.id)) continue;
    const target = targetsOf(from).find(({ to }) => !claimed.has(to));
    if (target === undefined) continue;
    claimed.add(target.to);
    movedShifts.add(shift.id);
    moves.push({ ...target, from, shift });
  }
  return moves;
}

/**
 * Finds the events that may have been dragged here from calendars that weren't read. A phone makes
 * a new event then, without a UID, and nobody needs to be asked about that until it is known.
 */
export function draggedEvents(
  unread: readonly CalendarMirror[],
  groups: readonly EventGroup[],
  shiftOf: (name: string) => Shift | undefined,
): EventGroup[] {
  // Where other copies or a record stand for an event, nothing new is offered anyway.
  const isAlone = ({ copies, event, identity }: EventGroup) =>
    copies.length === 1 && identity === identityOfEvent(event) && shiftOf(identity) === undefined;
  const targets = targetsAmong(groups, isAlone).filter(({ copy }) => copy.iCalUID === undefined);
  if (targets.length === 0) return [];
  const alikeTo = likenessSearch(targets, new Map());
  return unread.flatMap((calendar) =>
    calendar.events
      .flatMap((event) => alikeTo(placedIn(calendar, event)))
      .filter(({ copy }) => mirrorKeyOf(copy) !== mirrorKeyOf(calendar))
      .map(({ to }) => to),
  );
}

/** A cancelled shift must not come back in place of the one that followed it. */
function isOpen(own: Shift | undefined): boolean {
  return own === undefined || endedOf(own) === 1;
}

/** A shift as it follows its vanished event to a new one. */
export type Relink = { shift: Shift; from: MissingEvent; to: CalendarEvent };

/** What the moves mean for a run: a move from or to a held calendar waits for the user's answer. */
export function planMoves(
  moves: readonly Move[],
  held: HeldCalendars,
  groupOf: (missing: MissingEvent) => EventGroup | undefined,
): { relinks: Map<string, Relink>; deferred: Set<string>; awaited: MissingEvent[] } {
  const relinks = new Map<string, Relink>();
  const deferred = new Set<string>();
  const awaited: MissingEvent[] = [];
  for (const move of moves) {
    const { from, to, copy } = move;
    const fromHeld = held.has(mirrorKeyOf(from));
    if (fromHeld || held.has(mirrorKeyOf(copy))) {
      deferred.add(to.identity);
      if (!fromHeld) awaited.push(from);
      continue;
    }
    const formerCopies = groupOf(from);
    // What other sources still say of the old event is out of date.
    if (formerCopies !== undefined && formerCopies !== to) deferred.add(formerCopies.identity);
    relinks.set(to.identity, { shift: relinked(move, formerCopies), from, to: copy });
  }
  return { relinks, deferred, awaited };
}

/** When only a copy in another source moved, the shift keeps the event that it was made of. */
function relinked({ from, shift, to, copy }: Move, formerCopies: EventGroup | undefined): Shift {
  const isOwnEvent = identityOfShift(shift) === identityOfPlaced(from);
  return {
    ...shift,
    ...(isOwnEvent && { externalId: copy.externalId, calendarId: copy.calendarId }),
    sourceLinks: mergeLinks(shift.sourceLinks, to.keys, formerCopies?.keys),
  };
}

/** A fetched event that a vanished one may have gone on as. */
type MoveTarget = { to: EventGroup; copy: CalendarEvent };

const SAME_OCCURRENCE_MS = 12 * HOUR_MS;

/** Gives a search for the events that a vanished one may have gone on as, the likeliest first. */
function moveTargets(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  isOpen: (group: EventGroup) => boolean,
  mirror: readonly CalendarMirror[],
): (from: MissingEvent) => MoveTarget[] {
  const targets = targetsAmong(groups, isOpen);
  const lastSeen = lastSeenByKey(mirror);
  const withUidOf = uidSearch(missing, groups, targets, lastSeen);
  const alikeTo = likenessSearch(targets, lastSeen);
  return (from) => [...withUidOf(from), ...alikeTo(from)];
}

function targetsAmong(
  groups: readonly EventGroup[],
  isOpen: (group: EventGroup) => boolean,
): MoveTarget[] {
  return groups
    .filter((group) => group.event.status !== 'cancelled' && isOpen(group))
    .flatMap((to) => to.copies.map((copy) => ({ to, copy })))
    .filter(({ copy }) => copy.status !== 'cancelled');
}

/**
 * Finds the events with the same UID. The occurrences of a series share theirs, and a removed one
 * is none of the others: those start at other times, or stood beside it in its calendar.
 */
function uidSearch(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  targets: readonly MoveTarget[],
  lastSeen: ReadonlyMap<EventKey, MirroredEvent>,
): (from: MissingEvent) => MoveTarget[] {
  const byUid = new Map<string | undefined, MoveTarget[]>();
  for (const target of targets) appendTo(byUid, uidOf(target.copy), target);
  const vanishedIds = idsByUid(missing.map(({ provider, event }) => ({ provider, ...event })));
  const fetchedIds = idsByUid(groups.flatMap(({ copies }) => copies));

  return (from) => {
    const uid = uidOf({ provider: from.provider, ...from.event });
    if (uid === undefined) return [];
    const isOnly = vanishedIds.get(uid)?.size === 1 && fetchedIds.get(uid)?.size === 1;
    const apartMs = ({ copy }: MoveTarget) =>
      Math.abs(Date.parse(copy.start) - Date.parse(from.event.start));
    const isSameEvent = ({ copy }: MoveTarget) => copy.recurringEventId === undefined && isOnly;
    const isSameOccurrence = (target: MoveTarget) =>
      apartMs(target) < SAME_OCCURRENCE_MS &&
      (target.copy.recurringEventId === undefined ||
        !lastSeen.has(mirroredEventKey(from, target.copy)));
    return (byUid.get(uid) ?? [])
      .filter((target) => isSameEvent(target) || isSameOccurrence(target))
      .sort((a, b) => apartMs(a) - apartMs(b));
  };
}

/**
 * Finds the events with the same title and times, as long as no UIDs say that they differ. What was
 * seen before goes by how it looked then: it may have moved to the place of the vanished one.
 */
function likenessSearch(
  targets: readonly MoveTarget[],
  lastSeen: ReadonlyMap<EventKey, MirroredEvent>,
): (from: MissingEvent) => MoveTarget[] {
  const looksOf = (copy: CalendarEvent) => lastSeen.get(eventKey(copy)) ?? mirroredEventOf(copy);
  const byTime = new Map<string, MoveTarget[]>();
  for (const target of targets) {
    const { copy } = target;
    for (const key of timeKeys(copy.provider, looksOf(copy))) appendTo(byTime, key, target);
  }
  return ({ provider, event }) =>
    timeKeys(provider, event)
      .flatMap((key) => byTime.get(key) ?? [])
      .filter(({ copy }) => {
        if (event.iCalUID !== undefined && copy.iCalUID !== undefined) return false;
        const before = valuesOf(event);
        const after = valuesOf(looksOf(copy));
        return SAME.start(before, after) && SAME.end(before, after);
      });
}

type WithUid = Pick<CalendarEvent, 'provider' | 'externalId' | 'iCalUID'>;

function uidOf({ provider, iCalUID }: Pick<WithUid, 'provider' | 'iCalUID'>): string | undefined {
  return iCalUID === undefined ? undefined : `${provider}:${iCalUID}`;
}

/** Which events carry each UID; one that was dragged may be named by two calendars. */
function idsByUid(events: readonly WithUid[]): Map<string | undefined, Set<string>> {
  const ids = new Map<string | undefined, Set<string>>();
  for (const event of events) {
    const uid = uidOf(event);
    ids.set(uid, (ids.get(uid) ?? new Set()).add(event.externalId));
  }
  return ids;
}

/** Under which keys events of the same title and start meet; all-day events also by their date. */
function timeKeys(provider: string, { title, start, dates }: MirroredEvent): string[] {
  const name = `${provider}:${title.trim().toLowerCase().replace(/\s+/g, ' ')}`;
  const byInstant = `${name}:${Date.parse(start)}`;
  return dates === undefined ? [byInstant] : [byInstant, `${name}:${dates.startDate}`];
}
