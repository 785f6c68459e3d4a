import { autoAddActive } from '@/domain/calendar/auto-add';
import { completeCalendars, mirrorKeyOf } from '@/domain/calendar/calendar-mirror';
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import { sourceCalendarIdsToFetch } from '@/domain/calendar/connection/hidden-calendars';
import { lostCursors, withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import {
  connectedSource,
  hasSource,
  multiSourceActive,
  sourceConnectionsOf,
  updateSourceConnection,
  withPromotedPrimary,
} from '@/domain/calendar/connection/source-connections';
import { describeSyncProblem } from '@/domain/calendar/connection/sync-outcome';
import {
  markCalendarIssues,
  withCalendarCursors,
} from '@/domain/calendar/providers/calendar-fetch';
import { SourceFailure } from '@/domain/calendar/providers/source-failures';
import { reconcileConnected } from '@/domain/calendar/reconcile-calendar';
import { learnedPorts } from '@/domain/calendar/reconcile-ports';
import { holdsToAnswer } from '@/domain/calendar/review/held-calendars';
import type { SyncPatch, SyncState } from '@/domain/calendar/sync-records';
import type {
  CalendarConnection,
  CalendarSourceConnection,
} from '@/domain/records/calendar-connection';
import type {
  CalendarSnapshot,
  SnapshotCalendar,
  SyncWindow,
} from '@/domain/records/calendar-mirror';
import { messageOf } from '@/domain/values/message-of';
import { toTimestamp } from '@/domain/values/timestamp';
import { clock, nowIso } from '@/platform/clock';
import { detectionContextOf } from '@/store/detection-context';
import { minting } from '@/store/edits/records';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { calendarAutoAddAvailable } from '../config';
import { reportHandled } from '../error-reports/reporter';
import { BUILD_POLICY } from './build-policy';
import { notifyRound } from './calendar-alerts';
import { fetchChangeMarker, type ChangeMarker } from './change-marker';
import { reportingNewHolds, transition } from './connection-transitions';
import {
  dueSources,
  failedReading,
  fetchSource,
  isRead,
  isStillLost,
  recoverableSources,
  syncedCleanly,
  syncWindow,
  type SourceReading,
} from './source-readings';
import { sourceVersion } from './source-versions';
import { recordTrace } from './sync-trace';

// A run has two halves. The first asks every source that is due, which takes seconds. The second
// begins with the last answer and has no wait in it: it reads the store again, so that it knows
// what the user did meanwhile, and stores all that it makes of the answers in one step.

/** What is left to do once the next run may begin. Gives the number of new candidates. */
export type Conclusion = () => Promise<number>;

const NOTHING_DONE: Conclusion = async () => 0;

export async function syncCalendarSources(knownMarker?: ChangeMarker): Promise<Conclusion> {
  const recoverable = await recoverableSources(useStore.getState().calendar);
  const before = withReachableSources();
  const due = dueSources(before, recoverable);
  if (due.length === 0) return NOTHING_DONE;

  // Asked for before the events are: a change that they may not tell must not count as read.
  const marker = knownMarker === undefined ? fetchChangeMarker() : Promise.resolve(knownMarker);
  const startedAt = clock.now();
  const window = syncWindow();
  before.setCalendarConnection(
    due.reduce(
      (calendar, { source }) =>
        withSource(calendar, source.provider, (one) => transition(one, { type: 'sync_started' })),
      before.calendar,
    ),
  );
  const readings = await Promise.all(due.map((source) => fetchSource(source, window, before)));

  const current = readings.filter(isStillWanted).filter(isNews);
  if (current.length === 0) return NOTHING_DONE;
  const range = { from: toTimestamp(window.from), to: toTimestamp(window.to) };
  const { patch, recorded } = takeOver(current, before, range);
  const covered = coveredPrimary(readings, recorded);
  const failures = recorded.flatMap(failureOf);
  const error = failures.length === recorded.length ? failures[0] : undefined;
  recordTrace({ startedAt, before, window: range, readings, patch, error });
  return async () => {
    // Nobody waits for it: the server may not answer, and the calendars are read all the same.
    if (covered) void markPrimaryChangesSynced(covered, marker);
    if (patch) await notifyRound(patch);
    if (error !== undefined) throw error;
    return patch?.newCandidates.length ?? 0;
  };
}

function failureOf({ outcome, provider, thrown }: SourceReading): unknown[] {
  if (outcome.type !== 'sync_failed') return [];
  return [thrown ?? new SourceFailure(outcome.error, provider.label)];
}

/**
 * Older versions left the further sources connected when the first was disconnected: they were read
 * for ever, and no screen showed them.
 */
function withReachableSources(): StoreState {
  const { calendar, setCalendarConnection } = useStore.getState();
  if (!calendar.provider && multiSourceActive(calendar)) {
    setCalendarConnection(withPromotedPrimary(calendar));
  }
  return useStore.getState();
}

/** Whether the source is still the one that was asked. */
function isStillWanted({ provider, version }: SourceReading): boolean {
  return (
    version === sourceVersion(provider.id) && hasSource(useStore.getState().calendar, provider.id)
  );
}

function isNews(reading: SourceReading): boolean {
  const source = connectedSource(useStore.getState().calendar, reading.provider.id);
  return source === undefined || !isStillLost(source, reading);
}

function withSource(
  calendar: CalendarConnection,
  provider: CalendarSourceConnection['provider'],
  update: (source: CalendarSourceConnection) => Partial<CalendarSourceConnection>,
): CalendarConnection {
  return { ...calendar, ...updateSourceConnection(calendar, provider, update) };
}

/** Stores what the answers say. Gives the changes, if any calendar could be read. */
function takeOver(
  readings: readonly SourceReading[],
  before: StoreState,
  window: SyncWindow,
): { patch?: SyncPatch; recorded: readonly SourceReading[] } {
  const state = useStore.getState();
  try {
    const patch = readings.some(isRead) ? reconcile(readings, state, window) : undefined;
    const calendar = recordRound(readings, state, before, patch);
    reportingNewHolds(() =>
      patch ? state.applySyncResult(patch, calendar) : state.setCalendarConnection(calendar),
    );
    return { patch, recorded: readings };
  } catch (error) {
    reportHandled(error, { area: 'calendarSync', detail: { event: 'round' } });
    const recorded = readings.map((reading) => failedReading(reading, error));
    state.setCalendarConnection(recordRound(recorded, state, before));
    return { recorded };
  }
}

/** What the events change, without those of calendars that are no longer read. */
function reconcile(
  readings: readonly SourceReading[],
  state: StoreState,
  window: SyncWindow,
): SyncPatch {
  const sources = sourceConnectionsOf(state.calendar);
  const connected = sources.flatMap((source) =>
    sourceCalendarIdsToFetch(source, sources).map((calendarId) => ({
      provider: source.provider,
      calendarId,
    })),
  );
  const selected = new Set(connected.map(mirrorKeyOf));
  const isSelected = (calendar: SnapshotCalendar) => selected.has(mirrorKeyOf(calendar));

  const read = readings.flatMap(({ provider, calendarIds, report }) =>
    report ? [{ provider: provider.id, calendarIds, report }] : [],
  );
  const calendars = read.flatMap(({ provider, calendarIds, report }) =>
    completeCalendars(provider, calendarIds, report),
  );
  return reconcileConnected(
    read.flatMap(({ report }) => report.events).filter(isSelected),
    syncStateOf(state, { window, calendars: calendars.filter(isSelected) }),
    connected,
    minting(),
    learnedPorts(state.detectionLearning, state.extractionRules),
    BUILD_POLICY,
  );
}

/** Everything that the engine reads besides the events. */
function syncStateOf(state: StoreState, snapshot: CalendarSnapshot): SyncState {
  return {
    ...detectionContextOf(state),
    shifts: state.shifts,
    candidates: state.candidates,
    assignments: state.assignments,
    assignmentSuggestions: state.assignmentSuggestions,
    linkedShiftIds: new Set(state.allocations.map(({ shiftId }) => shiftId)),
    mirror: state.calendarMirror,
    snapshot,
    autoAdd: autoAddActive(state.calendarAutoAdd, calendarAutoAddAvailable, BUILD_POLICY.autoAdd),
  };
}

/** The connection with what became of each source that was asked, and the others as they are. */
function recordRound(
  readings: readonly SourceReading[],
  state: StoreState,
  before: StoreState,
  patch?: SyncPatch,
): CalendarConnection {
  const after = readings.reduce(
    (calendar, reading) =>
      withSource(calendar, reading.provider.id, (source) => recordSource(source, reading)),
    state.calendar,
  );
  // With a cursor, a calendar tells only what changed. That is too little for events which may have
  // moved here from a held calendar, and whenever the cursors were dropped during the run.
  const holds = holdsToAnswer(
    patch?.mirror ?? state.calendarMirror,
    sourceConnectionsOf(state.calendar),
  );
  return holds.length > 0 || lostCursors(before.calendar, state.calendar)
    ? withoutCursors(after)
    : after;
}

function recordSource(
  source: CalendarSourceConnection,
  reading: SourceReading,
): Partial<CalendarSourceConnection> {
  const { provider, outcome, report, thrown, isOffline } = reading;
  // A phone without a network says nothing about the source: once there is one again, the calendars
  // are to be read at once, and not after the wait that a failing source gets.
  const asked = isOffline ? { ...source, backoff: undefined } : source;
  // One that had lost its access has it again, or it would not have been asked with success.
  const isBack = connectionStateOf(source) === 'needs_reauth';
  const connection = transition(isBack ? { ...asked, state: 'connected' } : asked, outcome);
  if (!report) return { ...connection, lastError: messageOf(thrown) };

  const { calendars } = source;
  // The events of a calendar that was deselected meanwhile are dropped, and so is its cursor.
  const selected = new Set(calendars.flatMap(({ id, selected }) => (selected ? [id] : [])));
  const cursors = report.cursors?.filter(({ calendarId }) => selected.has(calendarId));
  return {
    ...connection,
    calendars: withCalendarCursors(markCalendarIssues(calendars, report), cursors),
    ...(isRead(reading) && { lastSyncAt: nowIso() }),
    lastError: describeSyncProblem({
      state: connection.state,
      report,
      label: provider.label,
      calendarNames: new Map(calendars.map(({ id, name }) => [id, name])),
    }),
  };
}

/**
 * The reading of the primary source, if the run has read all that the server's notices may be
 * about. It sends them for sources with push channels.
 */
function coveredPrimary(
  answered: readonly SourceReading[],
  current: readonly SourceReading[],
): SourceReading | undefined {
  const [primary, ...further] = sourceConnectionsOf(useStore.getState().calendar);
  const clean = current.filter(syncedCleanly);
  const isAmong = (readings: readonly SourceReading[], source: CalendarSourceConnection) =>
    readings.some(({ provider }) => provider.id === source.provider);
  const isMissed = further
    .filter(({ pushChannels = [] }) => pushChannels.length > 0)
    .some((source) => isAmong(answered, source) && !isAmong(clean, source));
  return isMissed ? undefined : clean.find(({ provider }) => provider.id === primary?.provider);
}

async function markPrimaryChangesSynced(
  reading: SourceReading,
  marker: Promise<ChangeMarker>,
): Promise<void> {
  const changesSyncedThrough = await marker;
  const { calendar, setCalendarConnection } = useStore.getState();
  const isPrimary = calendar.provider === reading.provider.id;
  if (changesSyncedThrough && isPrimary && isStillWanted(reading)) {
    setCalendarConnection({ changesSyncedThrough });
  }
}
