import { HOUR_MS } from '../../dates/durations';
import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import { appendTo } from '../../values/append-to';
import type { FrozenPastPolicy } from '../policy';
import type { EventKey } from '../records';
import type { EventGroup } from './event-groups';
import { isFrozen } from './frozen-past';
import { mirroredEventKey, mirroredEventOf, type MirroredEvent } from './mirror-records';
import { isStanding } from './shift-standing';
import { SAME, valuesOf } from './source-fields';
import type { MissingEvent } from './sync-records';

/** A vanished event that goes on as another one, as when a calendar was written anew. */
export type Move = { from: MissingEvent; shift: Shift; to: EventGroup; copy: CalendarEvent };

type Target = { group: EventGroup; copy: CalendarEvent };
/** How far apart the two events start. */
type Match = Target & { apartMs: number };

const SAME_OCCURRENCE_MS = 12 * HOUR_MS;

/** Finds the new events that vanished ones with shifts went on as. */
export function findMoves(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  shiftOf: (event: MissingEvent) => Shift | undefined,
  isOpen: (group: EventGroup) => boolean,
  wasSeen: (key: EventKey) => boolean,
  now: string,
  frozenPast: FrozenPastPolicy,
): Move[] {
  const followed = missing.flatMap((from) => {
    const shift = shiftOf(from);
    return shift !== undefined && isStanding(shift) && !isFrozen(shift, now, frozenPast)
      ? [{ from, shift }]
      : [];
  });
  if (followed.length === 0) return [];

  const matchesOf = targetMatcher(missing, groups, isOpen, wasSeen);
  const claimed = new Set<EventGroup>();
  const movedShifts = new Set<string>();
  const moves: Move[] = [];
  for (const { from, shift } of followed.sort((a, b) => compareText(a.from.key, b.from.key))) {
    if (movedShifts.has(shift.id)) continue;
    // Of the occurrences of a series, the nearest.
    const [target] = matchesOf(from)
      .filter(({ group }) => !claimed.has(group))
      .sort((a, b) => a.apartMs - b.apartMs);
    if (target === undefined) continue;
    claimed.add(target.group);
    movedShifts.add(shift.id);
    moves.push({ from, shift, to: target.group, copy: target.copy });
  }
  return moves;
}

/** Gives a search for the fetched events that a vanished one may have gone on as. */
function targetMatcher(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  isOpen: (group: EventGroup) => boolean,
  wasSeen: (key: EventKey) => boolean,
): (from: MissingEvent) => Match[] {
  const byUid = new Map<string, Target[]>();
  const byTime = new Map<string, Target[]>();
  const fetchedUids = new Map<string, Set<string>>();
  for (const group of groups) {
    const open = group.event.status !== 'cancelled' && isOpen(group);
    for (const copy of group.copies) {
      const uid = uidKey(copy.provider, copy.iCalUID);
      if (uid !== undefined) add(fetchedUids, uid, copy.externalId);
      if (!open || copy.status === 'cancelled') continue;
      const target = { group, copy };
      if (uid !== undefined) appendTo(byUid, uid, target);
      for (const key of timeKeys(copy.provider, mirroredEventOf(copy))) {
        appendTo(byTime, key, target);
      }
    }
  }
  const vanishedUids = new Map<string, Set<string>>();
  for (const { provider, event } of missing) {
    const uid = uidKey(provider, event.iCalUID);
    if (uid !== undefined) add(vanishedUids, uid, event.externalId);
  }

  return (from) => {
    const { provider, event } = from;
    const uid = uidKey(provider, event.iCalUID);
    const alike = timeKeys(provider, event)
      .flatMap((key) => byTime.get(key) ?? [])
      .filter(({ copy }) => {
        if (uid !== undefined && copy.iCalUID !== undefined) return false;
        const before = valuesOf(event);
        const after = valuesOf(mirroredEventOf(copy));
        return SAME.start(before, after) && SAME.end(before, after);
      })
      .map((target) => ({ ...target, apartMs: 0 }));
    if (uid === undefined) return alike;
    // The occurrences of a series share their UID, and a removed one is none of the others: those
    // start at other times, or stood beside it in its calendar.
    const isOnly = vanishedUids.get(uid)?.size === 1 && fetchedUids.get(uid)?.size === 1;
    const isOther = ({ recurringEventId, externalId }: CalendarEvent) =>
      recurringEventId !== undefined && wasSeen(mirroredEventKey(from, { externalId }));
    const same = (byUid.get(uid) ?? [])
      .map((target) => ({
        ...target,
        apartMs: Math.abs(Date.parse(target.copy.start) - Date.parse(event.start)),
      }))
      .filter(
        ({ apartMs, copy }) =>
          (isOnly && copy.recurringEventId === undefined) ||
          (apartMs < SAME_OCCURRENCE_MS && !isOther(copy)),
      );
    return [...same, ...alike];
  };
}

function uidKey(provider: string, uid: string | undefined): string | undefined {
  return uid === undefined ? undefined : `${provider}:${uid}`;
}

/** Under which keys events of the same title and start meet; all-day events also by their date. */
function timeKeys(provider: string, { title, start, dates }: MirroredEvent): string[] {
  const name = `${provider}:${title.trim().toLowerCase().replace(/\s+/g, ' ')}`;
  const byInstant = `${name}:${Date.parse(start)}`;
  return dates === undefined ? [byInstant] : [byInstant, `${name}:${dates.startDate}`];
}

function add(index: Map<string, Set<string>>, key: string, value: string): void {
  const set = index.get(key);
  if (set === undefined) index.set(key, new Set([value]));
  else set.add(value);
}
