import { HOUR_MS } from '../../dates/durations';
import { identityOf, type CalendarProviderId } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
  MirrorHold,
  MirrorRelease,
  SnapshotCalendar,
  SyncWindow,
} from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { once } from '../../values/once';
import {
  absenceMeansRemoval,
  eventEndMs,
  mirrorKeyOf,
  placedIn,
  unreadCalendars,
} from '../calendar-mirror';
import { identityOfEvent, identityOfPlaced, isStanding } from '../event-links';
import { isFrozen } from '../frozen-past';
import { CALENDAR_POLICY, type FrozenPastPolicy, type MassRemovalGuardPolicy } from '../policy';
import type { IdentityPort, MirrorPort } from '../reconcile-ports';
import type {
  CalendarDiff,
  GuardVerdict,
  MissingEvent,
  PlacedEvent,
  SyncState,
} from '../sync-records';
import type { EventGroup } from './event-groups';
import { draggedEvents, findMoves, planMoves, type Move, type Relink } from './moved-events';

/** What the events that vanished from completely read calendars mean. */
export type RemovalPlan = {
  /** Calendars that lost so much that the user is asked first. */
  held: HeldCalendars;
  tombstones: MissingEvent[];
  /** By the identity of the group that the shift follows to. */
  relinks: Map<string, Relink>;
  /** Groups left alone because a move to them waits for a held calendar. */
  deferred: Set<string>;
  /** Vanished events that the next run must see again: held calendars have their new ones. */
  awaited: MissingEvent[];
  pastRemovals: MissingEvent[];
  /** Vanished events whose records go on with copies in sources that weren't read. */
  kept: MissingEvent[];
  /** The identities of those for whose copies another record speaks. */
  outlived: string[];
};

/**
 * Finds out which events vanished, which of them went on as new ones, what became of the others,
 * and whether so much is gone that the user must be asked: each step builds on the one before.
 */
export function planRemovals(
  mirrorPort: MirrorPort,
  state: Pick<SyncState, 'mirror' | 'snapshot' | 'rules'>,
  groups: readonly EventGroup[],
  shiftOf: (identity: string) => Shift | undefined,
  now: string,
  frozenPast: FrozenPastPolicy,
  identity: IdentityPort,
): RemovalPlan {
  const { mirror, rules, snapshot } = state;
  if (mirror === undefined || snapshot === undefined) return nothingVanished();

  const nameOf = ({ provider, event }: Pick<MissingEvent, 'provider' | 'event'>) =>
    identity.identityOf(provider, event.externalId);
  // An event's end may differ from its shift's, and only the shift's says whether it is history.
  const isPast = (event: MirroredEvent, { provider }: CalendarMirror) =>
    isFrozen(shiftOf(nameOf({ provider, event })) ?? event, now, frozenPast);
  const isThere = presenceTest(groups, mirror, snapshot, rules.calendarIds);
  const isListed = listingTest(groups, now);
  const past = mirrorPort.diff(
    mirror,
    snapshot,
    isThere,
    (event, calendar) => isListed(event, calendar) && isPast(event, calendar),
  );
  const living = mirrorPort.diff(
    mirror,
    snapshot,
    isThere,
    (event, calendar) => isListed(event, calendar) && !isPast(event, calendar),
  );

  const vanished = living.flatMap(({ missing }) => missing);
  const moves = findMoves(vanished, groups, nameOf, shiftOf, mirror);
  const fateOf = fatesOf(groups, moves, shiftOf, identity);
  const removals = guardRemovals(mirrorPort, living, past, (event) => fateOf(event) === 'gone');

  const groupsByName = new Map(groups.map((group) => [group.identity, group]));
  const groupOf = (missing: MissingEvent) => groupsByName.get(nameOf(missing));
  const { relinks, deferred, awaited } = planMoves(moves, removals.held, groupOf);
  const unread = unreadCalendars(mirror, snapshot.calendars, rules.calendarIds);
  const dragged = draggedEvents(unread, groups, shiftOf)
    .map((group) => group.identity)
    .filter((name) => !relinks.has(name));
  return {
    ...removals,
    relinks,
    deferred: new Set([...deferred, ...dragged]),
    awaited: [
      ...awaited,
      ...awaitedEvents(removals.held, mirror, snapshot.calendars, groups, groupOf),
    ],
    kept: vanished.filter((event) => fateOf(event) === 'kept'),
    outlived: vanished.filter((event) => fateOf(event) === 'outlived').map(identityOfPlaced),
  };
}

function nothingVanished(): RemovalPlan {
  return {
    held: new Map(),
    tombstones: [],
    relinks: new Map(),
    deferred: new Set(),
    awaited: [],
    pastRemovals: [],
    kept: [],
    outlived: [],
  };
}

/**
 * Whether an event is still in a calendar of its source. One that was dragged to a calendar which
 * this run didn't read to its end is gone from its old calendar only.
 */
function presenceTest(
  groups: readonly EventGroup[],
  mirror: readonly CalendarMirror[],
  snapshot: CalendarSnapshot,
  selectedIds: readonly string[],
): (provider: CalendarProviderId, externalId: string) => boolean {
  const fetched = new Set(groups.flatMap(({ copies }) => copies.map(identityOfEvent)));
  const unread = once(
    () =>
      new Set(
        unreadCalendars(mirror, snapshot.calendars, selectedIds).flatMap(({ provider, events }) =>
          events.map(({ externalId }) => identityOf(provider, externalId)),
        ),
      ),
  );
  return (provider, externalId) => {
    const identity = identityOf(provider, externalId);
    return fetched.has(identity) || unread().has(identity);
  };
}

/**
 * Whether a calendar would list an event if it were still there. Many schedule feeds leave out what
 * has begun or is over, and that must not cancel the shifts that were worked. Only a feed that still
 * lists an event from before this one keeps its past. Occurrences don't count, as a series stays in
 * a feed with all of its past.
 */
function listingTest(
  groups: readonly EventGroup[],
  now: string,
): (event: MirroredEvent, calendar: CalendarMirror) => boolean {
  const feedStart = groups
    .flatMap(({ copies }) => copies)
    .filter(({ provider, recurringEventId }) => provider === 'ics' && !recurringEventId)
    .reduce((earliest, { end }) => Math.min(earliest, Date.parse(end)), Date.parse(now));
  return ({ start }, { provider }) => provider !== 'ics' || Date.parse(start) >= feedStart;
}

/**
 * What became of a vanished event:
 * - "gone": nothing is left of it;
 * - "followed": its record goes on with a copy that was fetched;
 * - "kept": its record goes on with a copy in a source that wasn't read;
 * - "outlived": another record already stands for what is left of it.
 */
type Fate = 'gone' | 'followed' | 'kept' | 'outlived';

function fatesOf(
  groups: readonly EventGroup[],
  moves: readonly Move[],
  shiftOf: (identity: string) => Shift | undefined,
  identity: IdentityPort,
): (missing: MissingEvent) => Fate {
  const present = new Set(groups.map((group) => group.identity));
  const movedShifts = new Set(moves.map(({ shift }) => shift.id));
  return (missing) => {
    const { provider, event } = missing;
    const name = identity.identityOf(provider, event.externalId);
    const shift = shiftOf(name);
    if (shift !== undefined && movedShifts.has(shift.id)) return 'outlived';
    if (present.has(name)) return name === identityOfPlaced(missing) ? 'followed' : 'outlived';
    if (!identity.heldElsewhere(provider, event.externalId)) return 'gone';
    const isFree = (copy: PlacedEvent) => {
      const other = shiftOf(identityOfPlaced(copy));
      return other === undefined || other === shift || !isStanding(other);
    };
    const unread = identity.unreadCopiesOf?.(provider, event.externalId);
    if (unread === undefined || unread.some(isFree)) return 'kept';
    // Another record follows what is left: this shift has no event any more.
    return shift === undefined ? 'outlived' : 'gone';
  };
}

/** Finds what the completely read calendars held before and no longer hold. */
export function diffSnapshot(
  mirror: readonly CalendarMirror[],
  snapshot: CalendarSnapshot,
  isPresent: (provider: CalendarProviderId, externalId: string) => boolean,
  takesPart: (event: MirroredEvent, calendar: CalendarMirror) => boolean,
): CalendarDiff[] {
  const read = new Set(
    snapshot.calendars.filter(({ provider }) => absenceMeansRemoval(provider)).map(mirrorKeyOf),
  );
  return mirror
    .filter((calendar) => read.has(mirrorKeyOf(calendar)))
    .map((calendar) => {
      const compared = calendar.events.filter(
        (event) => insideWindow(event, snapshot.window) && takesPart(event, calendar),
      );
      const missing = compared
        .filter((event) => !isPresent(calendar.provider, event.externalId))
        .map((event) => placedIn(calendar, event));
      return { mirror: calendar, mirrored: compared.length, missing };
    });
}

/**
 * Whether the window covers the event whole. Sources differ on events that reach over its edges,
 * and an all-day event may be read in any time zone, so both are never taken for removed.
 */
export function insideWindow(event: MirroredEvent, window: SyncWindow): boolean {
  const { dates } = event;
  const startMs =
    dates === undefined ? Date.parse(event.start) : Date.parse(dates.startDate) - 14 * HOUR_MS;
  const endMs = dates === undefined ? Date.parse(event.end) : eventEndMs(event) + 12 * HOUR_MS;
  return startMs >= Date.parse(window.from) && endMs <= Date.parse(window.to);
}

export const MASS_REMOVAL_GUARD = CALENDAR_POLICY.sync.massRemoval;

/**
 * Whether so many missing events can be believed. A source that answers with an empty calendar
 * must not cancel a month of work, so the user is asked when most events vanish together.
 */
export function guardVerdict(
  removals: number,
  mirrored: number,
  release: MirrorRelease | undefined,
  policy: MassRemovalGuardPolicy = MASS_REMOVAL_GUARD,
): GuardVerdict {
  if (release !== undefined) return release;
  const most = removals >= policy.minRemovals && removals > mirrored * policy.maxShare;
  return most ? 'hold' : 'apply';
}

/** By `mirrorKeyOf`: how many events each held calendar lost, and of how many. */
export type HeldCalendars = ReadonlyMap<string, Pick<MirrorHold, 'missing' | 'mirrored'>>;

/**
 * Holds the calendars that lost most of their events, and removes what is gone from the others. The
 * past is judged apart: the user's answer to a hold says nothing of it.
 */
function guardRemovals(
  mirrorPort: MirrorPort,
  living: readonly CalendarDiff[],
  past: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): { held: HeldCalendars; tombstones: MissingEvent[]; pastRemovals: MissingEvent[] } {
  const held = new Map<string, Pick<MirrorHold, 'missing' | 'mirrored'>>();
  const tombstones = living.flatMap((diff) => {
    const gone = diff.missing.filter(isGone);
    const { missing, mirrored } = countedFor(diff, gone.length, past, isGone);
    const verdict = mirrorPort.guard(missing, mirrored, diff.mirror.hold?.release);
    if (verdict === 'hold') held.set(mirrorKeyOf(diff.mirror), { missing, mirrored });
    return verdict === 'apply' ? gone : [];
  });
  const pastRemovals = past.flatMap(({ mirror, mirrored, missing }) => {
    if (held.has(mirrorKeyOf(mirror))) return [];
    const gone = missing.filter(isGone);
    return mirrorPort.guard(gone.length, mirrored, undefined) === 'apply' ? gone : [];
  });
  return { held, tombstones, pastRemovals };
}

/**
 * What the guard counts. While a hold waits for its answer, events that meanwhile slid into the
 * past still count: otherwise the hold would shrink day by day and apply itself.
 */
function countedFor(
  { mirror, mirrored }: CalendarDiff,
  missing: number,
  pastDiffs: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): Pick<MirrorHold, 'missing' | 'mirrored'> {
  const past = pastDiffs.find((diff) => diff.mirror === mirror);
  const waits = mirror.hold !== undefined && mirror.hold.release === undefined;
  if (!waits || missing === 0 || past === undefined) return { missing, mirrored };
  return {
    missing: missing + past.missing.filter(isGone).length,
    mirrored: mirrored + past.mirrored,
  };
}

/**
 * Finds the events that went on as events of held calendars. The mirror doesn't take those in yet,
 * so the old ones must stay there: else nobody would notice should both be gone when the hold ends.
 */
function awaitedEvents(
  held: HeldCalendars,
  mirror: readonly CalendarMirror[],
  read: readonly SnapshotCalendar[],
  groups: readonly EventGroup[],
  groupOf: (missing: MissingEvent) => EventGroup | undefined,
): MissingEvent[] {
  if (held.size === 0) return [];
  const isHeld = (calendar: SnapshotCalendar) => held.has(mirrorKeyOf(calendar));
  const fetched = new Set(groups.flatMap(({ keys }) => keys));
  const known = new Set(read.filter((calendar) => !isHeld(calendar)).map(mirrorKeyOf));
  return mirror
    .filter((calendar) => known.has(mirrorKeyOf(calendar)))
    .flatMap((calendar) => calendar.events.map((event) => placedIn(calendar, event)))
    .filter((event) => !fetched.has(event.key) && groupOf(event)?.copies.every(isHeld) === true);
}
