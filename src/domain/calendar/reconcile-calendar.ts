import type { CalendarEvent } from '../records/calendar-event';
import type { SnapshotCalendar } from '../records/calendar-mirror';
import { mirrorKeyOf } from './calendar-mirror';
import { settleLinks } from './engine/copies/agreeing-sources';
import { groupEvents, PLAIN_IDENTITY, speakingCopies } from './engine/copies/event-groups';
import { linkSources } from './engine/copies/link-sources';
import { doubleShifts, reconcileGroup } from './engine/fetched-events';
import { hearEvents } from './engine/heard-events';
import { knownIdentities, withIdentities, withRemovedCopies } from './engine/next-mirror';
import { keepAtRenamedHouses } from './engine/renamed-houses';
import { patchOf, startRun, storedRecordsOf } from './engine/sync-run';
import { twinShifts, withTwinsUnited } from './engine/twin-shifts';
import { cancelShift, cancelTwin, planRemovals, settleVanished } from './engine/vanished-events';
import { isFrozen } from './frozen-past';
import { CALENDAR_POLICY, type CalendarPolicy } from './policy';
import { defaultPorts, type ReconcilePorts, type RunPorts } from './reconcile-ports';
import type { RunContext, SyncPatch, SyncState } from './sync-records';

// The door to the calendar engine. One rule is behind all of it: every known event belongs to
// exactly one identity (its shift, candidate and block suggestion together) and stays there until
// it vanishes or that gives it up; looks decide only about events that are new.
//
// A run goes through the modules in `engine/` in this order:
// - `heard-events` passes over what a calendar says, or keeps silent about, for other reasons than
//   the user's work; `followed-events` finds the events that only got another id, and `place-clocks`
//   and `flights` read the times of those that name no zone;
// - `copies/` tells which events of several sources are one, and which of them to believe; what it
//   wrote down while one of them lagged behind is settled first, once all agree;
// - `vanished-events` decides about those that are missing, `mass-removals` whether to ask first;
// - `fetched-events` takes each of the others into its records: what a shift takes over is decided
//   in `shift-updates`, and what the user is asked about in `event-review`; `renamed-houses` then
//   tells a hospital with a new name from another one;
// - `next-mirror` remembers what was seen, and `twin-shifts` finds the jobs that were accepted twice.
// `sync-run` holds what a run knows and changes.
//
// Around the engine, `providers/` and `feeds/` make events of what a source says, and `connection/`
// keeps how each source is doing. `detection/` judges an event, `review/` is what the user is asked
// (`planned-shifts` tells which shift an accepted event takes the place of), and `sync-patch` stores
// what a run has found.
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
  return reconcileWithPorts(events, state, context, { ...defaultPorts(policy), ...ports }, policy);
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
  // A calendar that nobody reads any more is not waited for.
  const calendarIds = connected.map(({ calendarId }) => calendarId);
  const read = { ...state, connected, rules: { ...state.rules, calendarIds } };
  return reconcileWithPorts(events, read, context, { ...defaultPorts(policy), ...ports }, policy);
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
        shift.externalId !== undefined && shift.source !== 'manual' && !providers.has(shift.source),
    ) ||
    [...state.candidates, ...(state.assignmentSuggestions ?? [])].some(
      (record) => !providers.has(record.event.provider),
    )
  );
}

/** One run, step by step. */
function reconcileWithPorts(
  fetched: readonly CalendarEvent[],
  before: SyncState,
  context: RunContext,
  ports: RunPorts,
  { autoAdd, sync }: CalendarPolicy,
): SyncPatch {
  const { now } = context;
  const { events, state: heard, undecided } = hearEvents(fetched, before, now);
  const { orphans, state } =
    heard.connected === undefined
      ? { orphans: [], state: heard }
      : settleLinks(events, heard, now, sync.dedupe);
  const copies = state.connected && linkSources(events, state, sync.dedupe);
  const identity = ports.identity ?? copies ?? PLAIN_IDENTITY;
  const groups = groupEvents(events, identity);

  const stored = storedRecordsOf(state);
  const plan = planRemovals(
    state,
    groups,
    ports.mirror,
    identity,
    (name) => stored.shifts.get(name),
    (record) => isFrozen(record, now, sync.frozenPast),
  );
  // Nothing that a held calendar says is believed before the user has answered.
  const believed = events.filter((event) => !plan.held.has(mirrorKeyOf(event)));
  const known = plan.held.size === 0 ? groups : groupEvents(believed, identity);

  const speakingCopy = speakingCopies(believed, state, plan.held, identity.rank);
  const policy = { ...sync, autoAdd };
  const run = startRun(state, before, context, ports, policy, { stored, speakingCopy });
  for (const group of known) {
    if (!undecided.has(group.identity)) reconcileGroup(run, group);
  }
  for (const double of doubleShifts(run, known)) cancelTwin(run, double);
  for (const shift of orphans) cancelShift(run, shift);
  settleVanished(run, plan, identity);
  keepAtRenamedHouses(run, state.shifts);

  const { mirror, snapshot } = state;
  if (mirror === undefined || snapshot === undefined) return patchOf(run.changes);
  const next = ports.mirror.advance(mirror, events, snapshot, plan.held, now);
  const leaderOf = identity.leaderOf ?? knownIdentities(mirror);
  const told = withIdentities(withRemovedCopies(next, mirror, leaderOf), leaderOf);
  const updates = new Map(run.changes.updatedShifts.map((shift) => [shift.id, shift]));
  const twins = twinShifts(
    state.shifts.map((shift) => updates.get(shift.id) ?? shift),
    told,
    now,
  );
  for (const twin of twins) cancelTwin(run, twin);
  return { ...patchOf(run.changes), mirror: withTwinsUnited(told, twins) };
}
