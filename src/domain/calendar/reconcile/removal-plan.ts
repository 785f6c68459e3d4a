import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import type { FrozenPastPolicy } from '../policy';
import { identityOf } from '../records';
import type { EventGroup } from './event-groups';
import { mergeLinks } from './event-links';
import { isFrozen } from './frozen-past';
import {
  mirrorKeyOf,
  type CalendarMirror,
  type CalendarSnapshot,
  type MirroredEvent,
  type MirrorHold,
} from './mirror-records';
import { findMoves, targetMatcher, type Move } from './moved-events';
import { once } from './once';
import type { IdentityPort, MirrorPort } from './ports';
import type { CalendarDiff, MissingEvent, PlacedEvent, SyncState } from './sync-records';

/** A shift that follows its vanished event to a new one. */
export type Relink = { shift: Shift; from: MissingEvent; to: CalendarEvent };

/** What the events that vanished from completely read calendars mean. */
export type RemovalPlan = {
  /** Calendars that lost so much that the user is asked first. */
  held: Map<string, Pick<MirrorHold, 'missing' | 'mirrored'>>;
  tombstones: MissingEvent[];
  /** By the identity of the group that the shift follows to. */
  relinks: Map<string, Relink>;
  /** Groups that belong to a shift whose other copies are still there, by identity. */
  joins: Map<string, string>;
  /** Groups left alone because a move to them waits for a held calendar. */
  deferred: Set<string>;
  /** Vanished events of such moves: the next run must see them again. */
  awaited: MissingEvent[];
  pastRemovals: MissingEvent[];
  /** The identities of all events that are gone from their own calendar. */
  vanished: Set<string>;
  /** Those of them for whose copies another record speaks. */
  outlived: string[];
  /** Events that live on in other sources, with their copies there. */
  kept: { missing: MissingEvent; copies: readonly PlacedEvent[] }[];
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
  const plan: RemovalPlan = {
    held: new Map(),
    tombstones: [],
    relinks: new Map(),
    joins: new Map(),
    deferred: new Set(),
    awaited: [],
    pastRemovals: [],
    vanished: new Set(),
    outlived: [],
    kept: [],
  };
  const { mirror, snapshot } = state;
  if (mirror === undefined || snapshot === undefined) return plan;

  const present = new Set(groups.map((group) => group.identity));
  const fetched = new Set(groups.flatMap(({ copies }) => copies.map(plainIdentityOf)));
  const nameOf = (provider: CalendarProviderId, externalId: string) =>
    identity.identityOf(provider, externalId);
  const shiftOfMissing = ({ provider, event }: MissingEvent) =>
    shiftOf(nameOf(provider, event.externalId));

  // An event's end may differ from its shift's, and only the shift's says whether it is history.
  const isPast = (event: MirroredEvent, { provider }: { provider: CalendarProviderId }) =>
    isFrozen(shiftOf(nameOf(provider, event.externalId)) ?? event, now, frozenPast);
  const isFetched = (provider: CalendarProviderId, externalId: string) =>
    fetched.has(identityOf(provider, externalId));
  const living = mirrorPort.diff(mirror, snapshot, isFetched, (event, calendar) =>
    !isPast(event, calendar),
  );
  const past = mirrorPort.diff(mirror, snapshot, isFetched, isPast);

  const vanished = living.flatMap(({ missing }) => missing);
  plan.vanished = new Set(
    vanished.map(({ provider, event }) => identityOf(provider, event.externalId)),
  );
  const moves = findMoves(
    vanished,
    groups,
    shiftOfMissing,
    (group) => shiftOf(group.identity) === undefined,
    now,
    frozenPast,
  );
  const movedShifts = new Set(moves.map(({ shift }) => shift.id));
  const successorsOf = once(() => targetMatcher(vanished, groups, () => true));
  const unread = once(() => unreadIdentities(mirror, snapshot, state.rules.calendarIds));
  const isGone = (missing: MissingEvent) => {
    const { provider, event } = missing;
    if (unread().has(identityOf(provider, event.externalId))) return false;
    const shift = shiftOfMissing(missing);
    if (shift !== undefined && movedShifts.has(shift.id)) return false;
    const name = nameOf(provider, event.externalId);
    if (present.has(name)) {
      const own = identityOf(provider, event.externalId);
      if (name !== own) plan.outlived.push(own);
      return false;
    }
    if (!identity.heldElsewhere(provider, event.externalId)) return true;
    // What only waits for review is not worth holding once its event was made anew.
    if (shift === undefined && successorsOf()(missing).length > 0) return true;
    const copies = identity.holdersOf?.(provider, event.externalId) ?? [];
    plan.kept.push({ missing, copies });
    return false;
  };

  const pastByCalendar = new Map(past.map((diff) => [mirrorKeyOf(diff.mirror), diff]));
  for (const diff of living) {
    const gone = diff.missing.filter(isGone);
    const counted = guarded(diff, gone.length, pastByCalendar, isGone);
    const verdict = mirrorPort.guard(
      counted.missing,
      counted.mirrored,
      diff.mirror.hold?.release,
    );
    if (verdict === 'hold') plan.held.set(mirrorKeyOf(diff.mirror), counted);
    if (verdict === 'apply') plan.tombstones.push(...gone);
  }
  for (const move of moves) planMove(plan, move, present, nameOf);
  for (const diff of past) {
    if (plan.held.has(mirrorKeyOf(diff.mirror))) continue;
    const gone = diff.missing.filter(isGone);
    if (mirrorPort.guard(gone.length, diff.mirrored, undefined) === 'apply') {
      plan.pastRemovals.push(...gone);
    }
  }
  return plan;
}

/**
 * The events of calendars that weren't read from beginning to end. One that was dragged there is
 * gone from its old calendar only.
 */
function unreadIdentities(
  mirror: readonly CalendarMirror[],
  snapshot: CalendarSnapshot,
  selectedIds: readonly string[],
): Set<string> {
  const read = new Set(snapshot.calendars.map(mirrorKeyOf));
  return new Set(
    mirror
      .filter(
        (calendar) =>
          !read.has(mirrorKeyOf(calendar)) &&
          (selectedIds.length === 0 || selectedIds.includes(calendar.calendarId)),
      )
      .flatMap(({ provider, events }) =>
        events.map(({ externalId }) => identityOf(provider, externalId)),
      ),
  );
}

/**
 * What the guard counts. While a hold waits for its answer, events that meanwhile slid into the
 * past still count: otherwise the hold would shrink day by day and apply itself.
 */
function guarded(
  { mirror, mirrored }: CalendarDiff,
  missing: number,
  pastByCalendar: ReadonlyMap<string, CalendarDiff>,
  isGone: (missing: MissingEvent) => boolean,
): Pick<MirrorHold, 'missing' | 'mirrored'> {
  const past = pastByCalendar.get(mirrorKeyOf(mirror));
  const waits = mirror.hold !== undefined && mirror.hold.release === undefined;
  if (!waits || missing === 0 || past === undefined) return { missing, mirrored };
  return {
    missing: missing + past.missing.filter(isGone).length,
    mirrored: mirrored + past.mirrored,
  };
}

function planMove(
  plan: RemovalPlan,
  { from, shift, to, copy }: Move,
  present: ReadonlySet<string>,
  nameOf: (provider: CalendarProviderId, externalId: string) => string,
): void {
  const fromHeld = plan.held.has(mirrorKeyOf(from));
  if (fromHeld || plan.held.has(mirrorKeyOf(copy))) {
    plan.deferred.add(to.identity);
    if (!fromHeld) plan.awaited.push(from);
    return;
  }
  const name = nameOf(from.provider, from.event.externalId);
  if (present.has(name)) {
    plan.joins.set(to.identity, name);
    return;
  }
  const isOwnEvent = shift.source === from.provider && shift.externalId === from.event.externalId;
  plan.relinks.set(to.identity, {
    shift: {
      ...shift,
      ...(isOwnEvent && { externalId: copy.externalId, calendarId: copy.calendarId }),
      sourceLinks: mergeLinks(shift.sourceLinks, to.keys),
    },
    from,
    to: copy,
  });
}

function plainIdentityOf({ provider, externalId }: CalendarEvent): string {
  return identityOf(provider, externalId);
}
