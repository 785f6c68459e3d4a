import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import type { FrozenPastPolicy } from '../policy';
import { identityOf } from '../records';
import { unreadCalendars } from './calendar-mirror';
import type { EventGroup } from './event-groups';
import { identityOfEvent, identityOfPlaced } from './event-identity';
import { mergeLinks } from './event-links';
import { isFrozen } from './frozen-past';
import {
  lastSeenByKey,
  mirroredEventKey,
  mirrorKeyOf,
  type CalendarMirror,
  type CalendarSnapshot,
  type MirroredEvent,
  type MirrorHold,
} from './mirror-records';
import { findMoves, type Move } from './moved-events';
import { once } from './once';
import type { IdentityPort, MirrorPort } from './ports';
import type { CalendarDiff, MissingEvent, SyncState } from './sync-records';

/** A shift that follows its vanished event to a new one. */
export type Relink = { shift: Shift; from: MissingEvent; to: CalendarEvent };

/** What the events that vanished from completely read calendars mean. */
export type RemovalPlan = {
  /** Calendars that lost so much that the user is asked first. */
  held: Map<string, Pick<MirrorHold, 'missing' | 'mirrored'>>;
  tombstones: MissingEvent[];
  /** By the identity of the group that the shift follows to. */
  relinks: Map<string, Relink>;
  /** Groups left alone because a move to them waits for a held calendar. */
  deferred: Set<string>;
  /** Vanished events of such moves: the next run must see them again. */
  awaited: MissingEvent[];
  pastRemovals: MissingEvent[];
  /** Vanished events whose records go on with copies in sources that weren't read. */
  kept: MissingEvent[];
  /** The identities of those for whose copies another record speaks. */
  outlived: string[];
};

export function planRemovals(
  mirrorPort: MirrorPort,
  state: Pick<SyncState, 'mirror' | 'snapshot' | 'rules'>,
  groups: readonly EventGroup[],
  shiftOf: (identity: string) => Shift | undefined,
  now: string,
  frozenPast: FrozenPastPolicy,
  identity: IdentityPort,
): RemovalPlan {
  const plan = emptyPlan();
  const { mirror, snapshot } = state;
  if (mirror === undefined || snapshot === undefined) return plan;

  const shiftFor = (provider: CalendarProviderId, { externalId }: MirroredEvent) =>
    shiftOf(identity.identityOf(provider, externalId));
  // An event's end may differ from its shift's, and only the shift's says whether it is history.
  const isPast = (event: MirroredEvent, { provider }: CalendarMirror) =>
    isFrozen(shiftFor(provider, event) ?? event, now, frozenPast);
  const isThere = presenceTest(groups, mirror, snapshot, state.rules.calendarIds);
  const past = mirrorPort.diff(mirror, snapshot, isThere, isPast);
  const living = mirrorPort.diff(
    mirror,
    snapshot,
    isThere,
    (event, calendar) => !isPast(event, calendar),
  );
  const vanished = living.flatMap(({ missing }) => missing);
  const lastSeen = once(() => lastSeenByKey(mirror));
  const moves = findMoves(
    vanished,
    groups,
    ({ provider, event }) => shiftFor(provider, event),
    (group) => isOpen(shiftOf(group.identity)),
    (key) => lastSeen().has(key),
    now,
    frozenPast,
  );
  const fateOf = fatesOf(groups, moves, shiftOf, identity);
  const isGone = (missing: MissingEvent) => fateOf(missing) === 'gone';

  removeOrHold(plan, mirrorPort, living, past, isGone);
  const groupsByName = new Map(groups.map((group) => [group.identity, group]));
  const groupOf = ({ provider, event }: Pick<MissingEvent, 'provider' | 'event'>) =>
    groupsByName.get(identity.identityOf(provider, event.externalId));
  for (const move of moves) planMove(plan, move, groupOf(move.from));
  plan.awaited.push(...awaitedEvents(plan.held, mirror, snapshot, groups, groupOf));
  for (const { mirror: calendar, mirrored, missing } of past) {
    if (plan.held.has(mirrorKeyOf(calendar))) continue;
    const gone = missing.filter(isGone);
    const verdict = mirrorPort.guard(gone.length, mirrored, undefined);
    if (verdict === 'apply') plan.pastRemovals.push(...gone);
  }
  plan.kept = vanished.filter((one) => fateOf(one) === 'kept');
  plan.outlived = vanished.filter((one) => fateOf(one) === 'outlived').map(identityOfPlaced);
  return plan;
}

/** A cancelled shift must not come back in place of the one that followed it. */
function isOpen(own: Shift | undefined): boolean {
  return own === undefined || (own.deletedAt === undefined && own.sourceState === 'cancelled');
}

function emptyPlan(): RemovalPlan {
  return {
    held: new Map(),
    tombstones: [],
    relinks: new Map(),
    deferred: new Set(),
    awaited: [],
    pastRemovals: [],
    outlived: [],
    kept: [],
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
 * What became of a vanished event. Either it is gone, or its record follows a copy that was
 * fetched, or another record speaks for its copies, or its record is kept because a source
 * that wasn't read has a copy.
 */
type Fate = 'gone' | 'followed' | 'outlived' | 'kept';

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
    const unread = identity.unreadCopiesOf?.(provider, event.externalId);
    if (unread?.length !== 0) return 'kept';
    // For a copy that was read, another record already speaks.
    return shift === undefined ? 'outlived' : 'gone';
  };
}

function removeOrHold(
  plan: RemovalPlan,
  mirrorPort: MirrorPort,
  living: readonly CalendarDiff[],
  past: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): void {
  const removed: MissingEvent[] = [];
  const waiting = new Set<string>();
  for (const diff of living) {
    const gone = diff.missing.filter(isGone);
    const counted = guarded(diff, gone.length, past, isGone);
    const { hold } = diff.mirror;
    const verdict = mirrorPort.guard(counted.missing, counted.mirrored, hold?.release);
    if (verdict === 'apply') removed.push(...gone);
    if (verdict !== 'hold') continue;
    plan.held.set(mirrorKeyOf(diff.mirror), counted);
    for (const missing of gone) waiting.add(identityOfPlaced(missing));
  }
  // An event that was dragged may be missing from two calendars, of which one is held.
  plan.tombstones = removed.filter((missing) => !waiting.has(identityOfPlaced(missing)));
}

/**
 * What the guard counts. While a hold waits for its answer, events that meanwhile slid into the
 * past still count: otherwise the hold would shrink day by day and apply itself.
 */
function guarded(
  { mirror, mirrored }: CalendarDiff,
  missing: number,
  pastDiffs: readonly CalendarDiff[],
  isGone: (missing: MissingEvent) => boolean,
): Pick<MirrorHold, 'missing' | 'mirrored'> {
  const key = mirrorKeyOf(mirror);
  const past = pastDiffs.find((diff) => mirrorKeyOf(diff.mirror) === key);
  const waits = mirror.hold !== undefined && mirror.hold.release === undefined;
  if (!waits || missing === 0 || past === undefined) return { missing, mirrored };
  return {
    missing: missing + past.missing.filter(isGone).length,
    mirrored: mirrored + past.mirrored,
  };
}

/**
 * What went on as an event of a held calendar. The mirror doesn't take that one in yet, so the old
 * one must stay there: else nobody would notice should both be gone when the hold ends.
 */
function awaitedEvents(
  held: RemovalPlan['held'],
  mirror: readonly CalendarMirror[],
  { calendars }: CalendarSnapshot,
  groups: readonly EventGroup[],
  groupOf: (missing: Pick<MissingEvent, 'provider' | 'event'>) => EventGroup | undefined,
): MissingEvent[] {
  if (held.size === 0) return [];
  const fetched = new Set(groups.flatMap(({ keys }) => keys));
  const read = new Set(calendars.map(mirrorKeyOf).filter((key) => !held.has(key)));
  return mirror
    .filter((calendar) => read.has(mirrorKeyOf(calendar)))
    .flatMap((calendar) =>
      calendar.events.map((event) => ({
        key: mirroredEventKey(calendar, event),
        provider: calendar.provider,
        calendarId: calendar.calendarId,
        event,
      })),
    )
    .filter((missing) => {
      const group = fetched.has(missing.key) ? undefined : groupOf(missing);
      return group?.copies.every((copy) => held.has(mirrorKeyOf(copy))) === true;
    });
}

function planMove(
  plan: RemovalPlan,
  { from, shift, to, copy }: Move,
  formerCopies: EventGroup | undefined,
): void {
  const fromHeld = plan.held.has(mirrorKeyOf(from));
  if (fromHeld || plan.held.has(mirrorKeyOf(copy))) {
    plan.deferred.add(to.identity);
    if (!fromHeld) plan.awaited.push(from);
    return;
  }
  // What other sources still say of the old event is out of date.
  if (formerCopies !== undefined && formerCopies !== to) plan.deferred.add(formerCopies.identity);
  const isOwnEvent = shift.source === from.provider && shift.externalId === from.event.externalId;
  plan.relinks.set(to.identity, {
    shift: {
      ...shift,
      ...(isOwnEvent && { externalId: copy.externalId, calendarId: copy.calendarId }),
      sourceLinks: mergeLinks(shift.sourceLinks, to.keys, formerCopies?.keys),
    },
    from,
    to: copy,
  });
}
