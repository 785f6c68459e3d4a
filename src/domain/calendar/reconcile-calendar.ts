import type { CalendarEvent, EventKey } from '../records/calendar-event';
import type { MirroredEvent, SnapshotCalendar } from '../records/calendar-mirror';
import { once } from '../values/once';
import { lastSeenByKey, mirrorKeyOf, unreadCalendars } from './calendar-mirror';
import { groupEvents, PLAIN_IDENTITY, speakingCopies } from './engine/copies/event-groups';
import { linkSources } from './engine/copies/link-sources';
import { doubleShifts, reconcileGroup } from './engine/fetched-events';
import type { HeldCalendars } from './engine/mass-removals';
import { knownIdentities, withIdentities } from './engine/next-mirror';
import { patchOf, startRun, storedRecordsOf } from './engine/sync-run';
import { cancelShift, planRemovals, settleVanished } from './engine/vanished-events';
import {
  CALENDAR_POLICY,
  DEFAULT_FROZEN_PAST_POLICY,
  DEFAULT_PAST_CHANGE_NOTICE_POLICY,
  type AutoAddPolicy,
  type CalendarPolicy,
  type FrozenPastPolicy,
  type PastChangeNoticePolicy,
} from './policy';
import { defaultPorts, type ReconcilePorts, type RunPorts } from './reconcile-ports';
import type { RunContext, SyncPatch, SyncState } from './sync-records';

// The door to the calendar engine. One rule is behind all of it: every known event belongs to
// exactly one identity (its shift, candidate and block suggestion together) and stays there until
// it vanishes or that gives it up; looks decide only about events that are new.
//
// A run goes through the modules in `engine/` in this order:
// - `copies/` tells which events of several sources are one, and which of them to believe;
// - `vanished-events` decides about those that are missing, with `moved-events` for what they may
//   have gone on as, and `mass-removals` for whether to ask first;
// - `fetched-events` takes each of the others into its records: what a shift takes over is decided
//   in `shift-updates`, and what the user is asked about in `event-review`;
// - `next-mirror` remembers what was seen.
// `sync-run` holds what a run knows and changes.
//
// Its words: a copy is an event as one calendar shows it; a group holds all copies of one event. An
// identity names an event within a source, whichever calendar it is dragged to; a group goes by the
// identity of the record that stands for it. The mirror keeps what each calendar held when it was
// last read to its end. An event that was there and is missing has vanished; when too many vanish
// at once, the calendar is held until the user has said what to make of it.

/**
 * Turns the events that one sync fetched into changes of the stored records. `applySyncPatch` then
 * stores them and spares what the user did in the meantime.
 */
export function reconcileCalendar(
  events: readonly CalendarEvent[],
  state: SyncState,
  context: RunContext,
  ports: ReconcilePorts = {},
  policy: CalendarPolicy = CALENDAR_POLICY,
): SyncPatch {
  return reconcileWithPorts(
    events,
    state,
    context,
    { ...defaultPorts(policy), ...ports },
    policy.sync.frozenPast,
    policy.sync.pastChangeNotice,
    policy.autoAdd,
  );
}

/**
 * Reconciles events that may show one shift in several sources. `connected` lists the calendars
 * that the user reads, in whichever source, also those that this run did not fetch.
 */
export function reconcileSources(
  events: readonly CalendarEvent[],
  state: SyncState,
  connected: readonly SnapshotCalendar[],
  context: RunContext,
  ports: ReconcilePorts = {},
  policy: CalendarPolicy = CALENDAR_POLICY,
): SyncPatch {
  const identity = linkSources(events, { ...state, connected }, policy.sync.dedupe);
  // A calendar that nobody reads any more is not waited for.
  const calendarIds = connected.map(({ calendarId }) => calendarId);
  const read = { ...state, rules: { ...state.rules, calendarIds } };
  return reconcileCalendar(events, read, context, { identity, ...ports }, policy);
}

/** Looks for copies in other sources only where there can be any. */
export function reconcileConnected(
  events: readonly CalendarEvent[],
  state: SyncState,
  connected: readonly SnapshotCalendar[],
  context: RunContext,
  ports: ReconcilePorts = {},
  policy: CalendarPolicy = CALENDAR_POLICY,
): SyncPatch {
  return spansSources(state, connected)
    ? reconcileSources(events, state, connected, context, ports, policy)
    : reconcileCalendar(events, state, context, ports, policy);
}

/**
 * Records of a source that the user left count too: the new source's events then take them over
 * and don't come up for review again.
 */
function spansSources(state: SyncState, connected: readonly SnapshotCalendar[]): boolean {
  const providers = new Set<string>(connected.map((calendar) => calendar.provider));
  return (
    providers.size > 1 ||
    state.shifts.some(
      (shift) =>
        shift.externalId !== undefined &&
        shift.source !== 'manual' &&
        !providers.has(shift.source),
    ) ||
    [...state.candidates, ...(state.assignmentSuggestions ?? [])].some(
      (record) => !providers.has(record.event.provider),
    )
  );
}

/** One run, step by step. */
function reconcileWithPorts(
  events: readonly CalendarEvent[],
  state: SyncState,
  context: RunContext,
  ports: RunPorts,
  frozenPast: FrozenPastPolicy = DEFAULT_FROZEN_PAST_POLICY,
  pastChangeNotice: PastChangeNoticePolicy = DEFAULT_PAST_CHANGE_NOTICE_POLICY,
  autoAdd: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
): SyncPatch {
  const { now } = context;
  const { mirror, snapshot } = state;
  const identity = ports.identity ?? PLAIN_IDENTITY;
  const stored = storedRecordsOf(state);

  // What vanished comes first: an event that looks new may be the one that a shift goes on as. All
  // events count here, also those of calendars that are then held.
  const plan = planRemovals(
    ports.mirror,
    state,
    groupEvents(events, identity),
    (name) => stored.shifts.get(name),
    now,
    frozenPast,
    identity,
  );

  // Nothing that a held calendar says is believed before the user has answered.
  const believed = events.filter((event) => !plan.held.has(mirrorKeyOf(event)));
  const lastSeen = lastSeenByKey(mirror ?? []);
  const unread = once(() => unreadEvents(state, plan.held));
  const run = startRun(state, context, ports, { frozenPast, pastChangeNotice, autoAdd }, {
    stored,
    lastSeen,
    speakingCopy: speakingCopies(believed, lastSeen, unread, identity.rank),
  });
  const groups = groupEvents(believed, identity);
  for (const group of groups) {
    if (plan.deferred.has(group.identity)) continue;
    reconcileGroup(run, group, plan.relinks.get(group.identity));
  }
  for (const shift of doubleShifts(run, groups)) cancelShift(run, shift);
  settleVanished(run, plan, identity);

  const patch = patchOf(run.changes);
  if (mirror !== undefined && snapshot !== undefined) {
    const { held, awaited } = plan;
    const next = ports.mirror.advance(mirror, events, snapshot, held, now, awaited);
    patch.mirror = withIdentities(next, identity.leaderOf ?? knownIdentities(mirror));
  }
  return patch;
}

/** The events that are taken to be where they were, for want of a calendar that says so or not. */
function unreadEvents(
  { mirror = [], rules, snapshot }: SyncState,
  held: HeldCalendars,
): Map<EventKey, MirroredEvent> {
  const read = snapshot?.calendars.filter((calendar) => !held.has(mirrorKeyOf(calendar))) ?? [];
  return lastSeenByKey(unreadCalendars(mirror, read, rules.calendarIds));
}
