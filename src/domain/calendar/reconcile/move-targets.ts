import { HOUR_MS } from '../../dates/durations';
import type { CalendarEvent } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import { appendTo } from '../../values/append-to';
import type { EventGroup } from './event-groups';
import { lastSeenByKey, mirroredEventKey, mirroredEventOf } from './mirror-records';
import { SAME, valuesOf } from './source-fields';
import type { MissingEvent } from './sync-records';

/** A fetched event that a vanished one may have gone on as. */
export type MoveTarget = { to: EventGroup; copy: CalendarEvent };

const SAME_OCCURRENCE_MS = 12 * HOUR_MS;

/** Gives a search for the events that a vanished one may have gone on as, the likeliest first. */
export function moveTargets(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  isOpen: (group: EventGroup) => boolean,
  mirror: readonly CalendarMirror[],
): (from: MissingEvent) => MoveTarget[] {
  const targets = groups
    .filter((group) => group.event.status !== 'cancelled' && isOpen(group))
    .flatMap((to) => to.copies.map((copy) => ({ to, copy })))
    .filter(({ copy }) => copy.status !== 'cancelled');
  const withUidOf = uidSearch(missing, groups, targets, mirror);
  const alikeTo = likenessSearch(targets);
  return (from) => [...withUidOf(from), ...alikeTo(from)];
}

/**
 * Finds the events with the same UID. The occurrences of a series share theirs, and a removed one
 * is none of the others: those start at other times, or stood beside it in its calendar.
 */
function uidSearch(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  targets: readonly MoveTarget[],
  mirror: readonly CalendarMirror[],
): (from: MissingEvent) => MoveTarget[] {
  const byUid = new Map<string | undefined, MoveTarget[]>();
  for (const target of targets) appendTo(byUid, uidOf(target.copy), target);
  const vanishedIds = idsByUid(missing.map(({ provider, event }) => ({ provider, ...event })));
  const fetchedIds = idsByUid(groups.flatMap(({ copies }) => copies));
  const lastSeen = lastSeenByKey(mirror);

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

/** Finds the events with the same title and times, as long as no UIDs say that they differ. */
function likenessSearch(targets: readonly MoveTarget[]): (from: MissingEvent) => MoveTarget[] {
  const byTime = new Map<string, MoveTarget[]>();
  for (const target of targets) {
    const { copy } = target;
    for (const key of timeKeys(copy.provider, mirroredEventOf(copy))) appendTo(byTime, key, target);
  }
  return ({ provider, event }) =>
    timeKeys(provider, event)
      .flatMap((key) => byTime.get(key) ?? [])
      .filter(({ copy }) => {
        if (event.iCalUID !== undefined && copy.iCalUID !== undefined) return false;
        const before = valuesOf(event);
        const after = valuesOf(mirroredEventOf(copy));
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
