import { identityOf, type CalendarProviderId } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  MirroredEvent,
} from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { once } from '../../values/once';
import type { FrozenPastPolicy } from '../policy';
import { awaitedEvents } from './awaited-events';
import type { EventGroup } from './event-groups';
import { identityOfEvent, identityOfPlaced } from './event-identity';
import { isFrozen } from './frozen-past';
import { guardRemovals, type HeldCalendars } from './mass-removal';
import { unreadCalendars } from './mirror-diff';
import { findMoves, planMoves, type Relink } from './moved-events';
import type { IdentityPort, MirrorPort } from './ports';
import type { MissingEvent, SyncState } from './sync-records';
import { fatesOf } from './vanished-fates';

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
  const past = mirrorPort.diff(mirror, snapshot, isThere, isPast);
  const isLiving: typeof isPast = (event, calendar) => !isPast(event, calendar);
  const living = mirrorPort.diff(mirror, snapshot, isThere, isLiving);

  const vanished = living.flatMap(({ missing }) => missing);
  const moves = findMoves(vanished, groups, nameOf, shiftOf, mirror);
  const fateOf = fatesOf(groups, moves, shiftOf, identity);
  const removals = guardRemovals(mirrorPort, living, past, (event) => fateOf(event) === 'gone');

  const groupsByName = new Map(groups.map((group) => [group.identity, group]));
  const groupOf = (missing: MissingEvent) => groupsByName.get(nameOf(missing));
  const { relinks, deferred, awaited } = planMoves(moves, removals.held, groupOf);
  return {
    ...removals,
    relinks,
    deferred,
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
