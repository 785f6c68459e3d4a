import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import { identityOf, type CalendarProviderId } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { once } from '../../values/once';
import { unreadCalendars } from '../calendar-mirror';
import { identityOfEvent, identityOfPlaced, isDroppedByBoth, isStanding } from '../event-links';
import type { IdentityPort, MirrorPort } from '../reconcile-ports';
import { withdrawnSuggestion } from '../review/assignment-suggestions';
import { cancelledPastNotice } from '../review/past-notices';
import type { MissingEvent, PlacedEvent, SyncState } from '../sync-records';
import type { EventGroup } from './copies/event-groups';
import { withdrawFromReview, withdrawnCandidate } from './event-review';
import { guardRemovals, type GuardedRemovals } from './mass-removals';
import { linkedShift, tombstone } from './shift-updates';
import type { SyncRun } from './sync-run';
import type { TwinShift } from './twin-shifts';

/** What the events that vanished from completely read calendars mean. */
export type RemovalPlan = GuardedRemovals & {
  /** Vanished events whose records go on with copies in sources that weren't read. */
  kept: MissingEvent[];
  /** The identities of those for whose copies another record speaks. */
  outlived: string[];
};

/**
 * Finds out which events vanished, what became of each, and whether so much is gone that the user
 * must be asked first.
 */
export function planRemovals(
  state: SyncState,
  groups: readonly EventGroup[],
  port: MirrorPort,
  identity: IdentityPort,
  shiftOf: (identity: string) => Shift | undefined,
  isHistory: (record: Shift | MirroredEvent) => boolean,
): RemovalPlan {
  const { mirror, snapshot } = state;
  if (mirror === undefined || snapshot === undefined) {
    return { held: new Map(), tombstones: [], pastRemovals: [], kept: [], outlived: [] };
  }
  // An event's end may differ from its shift's, and only the shift's says whether it is history.
  const isPast = (event: MirroredEvent, { provider }: CalendarMirror) =>
    isHistory(shiftOf(identity.identityOf(provider, event.externalId)) ?? event);
  const isThere = presenceTest(groups, state);
  const past = port.diff(mirror, snapshot, isThere, isPast);
  const ahead = port.diff(mirror, snapshot, isThere, (event, calendar) => !isPast(event, calendar));

  const fateOf = fatesOf(groups, shiftOf, identity);
  const vanished = ahead.flatMap(({ missing }) => missing);
  return {
    ...guardRemovals(port, ahead, past, (event) => fateOf(event) === 'gone'),
    kept: vanished.filter((event) => fateOf(event) === 'kept'),
    outlived: vanished.filter((event) => fateOf(event) === 'outlived').map(identityOfPlaced),
  };
}

/**
 * Whether an event is still in a calendar of its source. One that was dragged to a calendar which
 * this run didn't read to its end is gone from its old calendar only.
 */
function presenceTest(
  groups: readonly EventGroup[],
  { mirror = [], rules, snapshot }: SyncState,
): (provider: CalendarProviderId, externalId: string) => boolean {
  const fetched = new Set(groups.flatMap(({ copies }) => copies.map(identityOfEvent)));
  const unread = once(
    () =>
      new Set(
        unreadCalendars(mirror, snapshot?.calendars ?? [], rules.calendarIds).flatMap(
          ({ events, provider }) =>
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
 * What became of a vanished event:
 * - "gone": nothing is left of it;
 * - "followed": its record goes on with a copy that was fetched;
 * - "kept": its record goes on with a copy in a source that wasn't read;
 * - "outlived": another record already stands for what is left of it.
 */
type Fate = 'gone' | 'followed' | 'kept' | 'outlived';

function fatesOf(
  groups: readonly EventGroup[],
  shiftOf: (identity: string) => Shift | undefined,
  identity: IdentityPort,
): (missing: MissingEvent) => Fate {
  const present = new Set(groups.map((group) => group.identity));
  return (missing) => {
    const { provider, event } = missing;
    const name = identity.identityOf(provider, event.externalId);
    if (present.has(name)) return name === identityOfPlaced(missing) ? 'followed' : 'outlived';
    if (!identity.heldElsewhere(provider, event.externalId)) return 'gone';
    const shift = shiftOf(name);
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

/** Settles the records whose events vanished, as was planned. */
export function settleVanished(run: SyncRun, plan: RemovalPlan, identity: IdentityPort): void {
  const nameOf = ({ provider, event }: MissingEvent) =>
    identity.identityOf(provider, event.externalId);
  for (const missing of plan.tombstones) removeEvent(run, missing, nameOf(missing));
  for (const missing of plan.pastRemovals) tellPastRemoval(run, nameOf(missing));
  for (const missing of plan.kept) {
    const copies = identity.unreadCopiesOf?.(missing.provider, missing.event.externalId) ?? [];
    const shift = run.stored.shifts.get(nameOf(missing));
    if (shift === undefined) keepInReview(run, missing, copies);
    else keepShift(run, shift, missing, copies);
  }
  withdrawFromReview(run, plan.outlived);
}

export function cancelShift({ changes, context, policy }: SyncRun, shift: Shift | undefined): void {
  const cancelled = tombstone(shift, context.now, policy.frozenPast);
  if (cancelled === undefined) return;
  changes.updatedShifts.push(cancelled);
  changes.notify(cancelled.id, 'cancelled');
}

/** Calls off a shift that stands beside another one of the same job, which the user is asked about. */
export function cancelTwin(run: SyncRun, { twin, kept }: TwinShift): void {
  cancelShift(run, { ...twin, sameJobAs: kept.id });
}

/** Takes back what stood for an event that is gone from its calendar. */
function removeEvent(run: SyncRun, missing: MissingEvent, identity: string): void {
  const { changes, context, policy, stored } = run;
  const { now } = context;
  cancelShift(run, stored.shifts.get(identity));
  for (const name of new Set([identity, identityOfPlaced(missing)])) {
    const shift = stored.shifts.get(name);
    if (shift !== undefined && !isDroppedByBoth(shift)) continue;
    const candidate = stored.candidates.get(name);
    const suggestion = stored.suggestions.get(name);
    const withdrawn = candidate && withdrawnCandidate(candidate, now, policy.frozenPast);
    const dismissed = suggestion && withdrawnSuggestion(suggestion, now, policy.frozenPast);
    if (withdrawn !== undefined) changes.updatedCandidates.push(withdrawn);
    if (dismissed !== undefined) changes.updatedSuggestions.push(dismissed);
  }
}

/** Tells that the event of a past shift is gone; the shift itself is history and stays. */
function tellPastRemoval({ changes, context, stored }: SyncRun, identity: string): void {
  const shift = stored.shifts.get(identity);
  const notice = shift && cancelledPastNotice(shift, context.now);
  if (notice !== undefined) changes.pastNotices.push(notice);
}

/** The shift goes on with the copies, and must know them should they be all that is left. */
function keepShift(
  run: SyncRun,
  shift: Shift,
  missing: MissingEvent,
  copies: readonly PlacedEvent[],
): void {
  const { changes, context } = run;
  withdrawFromReview(run, [identityOfPlaced(missing)]);
  const keys = copies.map(({ key }) => key);
  const update = linkedShift(shift, keys, context.now);
  if (update !== undefined) changes.updatedShifts.push(update.shift);
}

/** What waits for review goes on as a copy, unless something waits of that already. */
function keepInReview(
  { changes, stored }: SyncRun,
  missing: MissingEvent,
  [copy]: readonly PlacedEvent[],
): void {
  if (copy === undefined) return;
  const [own, other] = [identityOfPlaced(missing), identityOfPlaced(copy)];
  const candidate = stored.candidates.get(own);
  if (candidate?.status === 'pending') {
    changes.updatedCandidates.push(continuedAs(copy, candidate, stored.candidates.get(other)));
  }
  const suggestion = stored.suggestions.get(own);
  if (suggestion?.status === 'pending') {
    changes.updatedSuggestions.push(continuedAs(copy, suggestion, stored.suggestions.get(other)));
  }
}

function continuedAs<Item extends CandidateShift | AssignmentSuggestion>(
  { event, provider, calendarId }: PlacedEvent,
  record: Item,
  other: Item | undefined,
): Item {
  if (other?.status === 'pending') return { ...record, status: 'removed' };
  const { identity: _linked, ...values } = event;
  const { status, updated } = record.event;
  const allDay = event.dates !== undefined;
  return { ...record, event: { ...values, provider, calendarId, allDay, status, updated } };
}
