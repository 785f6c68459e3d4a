import type { CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import { linkSources } from '../linking/source-linking';
import { CALENDAR_POLICY, type CalendarPolicy } from '../policy';
import type { ReconcilePorts } from './ports';
import { reconcileCalendar } from './reconcile-calendar';
import type { RunContext, SyncPatch, SyncState } from './sync-records';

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
  return reconcileCalendar(events, state, context, { identity, ...ports }, policy);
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
