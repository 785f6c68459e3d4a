import { mirroredEventOf, mirrorKeyOf } from '@/domain/calendar/calendar-mirror';
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import { sourceCalendarIdsToFetch } from '@/domain/calendar/connection/hidden-calendars';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { isRetryableError } from '@/domain/calendar/connection/source-errors';
import { syncOutcome, type SyncOutcome } from '@/domain/calendar/connection/sync-outcome';
import { identityOfEvent, shiftsByIdentity } from '@/domain/calendar/event-links';
import { lastKnownEvent } from '@/domain/calendar/former-phone';
import {
  knownCalendarEvents,
  type CalendarFetchReport,
} from '@/domain/calendar/providers/calendar-fetch';
import { SourceFailure, toSourceError } from '@/domain/calendar/providers/source-failures';
import { addDays } from '@/domain/dates/calendar-days';
import { MINUTE_MS } from '@/domain/dates/durations';
import { dateKeyToDate, toDateKey } from '@/domain/dates/local-dates';
import type {
  CalendarConnection,
  CalendarSourceConnection,
} from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import type { DateKey } from '@/domain/values/date-key';
import { clock } from '@/platform/clock';
import type { StoreState } from '@/store/state';
import { inTime } from '@/store/time-limits';
import { config } from '../config';
import { networkState } from '../network-kind';
import { noteCalendar } from './calendar-debug';
import type { CalendarProvider, EventWindow } from './calendar-provider';
import { getProvider } from './calendar-providers';
import { isSyncDue } from './connection-transitions';
import { sourceVersion } from './source-versions';

/**
 * Longer than even a slow source takes for all of its pages. Requests end in time by themselves,
 * but the phone's own calendar and its key store may not answer either, and no sync could begin
 * again then until the app was restarted.
 */
const PATIENCE_MS = 10 * MINUTE_MS;
/** For the phone to say whether a source can be read at all. */
const READY_LIMIT_MS = MINUTE_MS / 2;

/** A source that a run is going to ask. */
type DueSource = {
  readonly provider: CalendarProvider;
  readonly source: CalendarSourceConnection;
  readonly calendarIds: readonly string[];
};

/** What a source answered. */
export type SourceReading = {
  readonly provider: CalendarProvider;
  /** The version of the source that was asked. */
  readonly version: number;
  readonly calendarIds: readonly string[];
  readonly outcome: SyncOutcome;
  /** Null when there was no answer to speak of. */
  readonly report: CalendarFetchReport | null;
  readonly thrown?: unknown;
  /** The phone had no network to ask the source with. */
  readonly isOffline?: boolean;
};

/** The days that are read: whole ones, where the phone is. */
export function syncWindow(today: DateKey = toDateKey(clock.now())): EventWindow {
  const { past, future } = config.syncWindowDays;
  const to = dateKeyToDate(addDays(today, future));
  to.setHours(23, 59, 59);
  return { from: dateKeyToDate(addDays(today, -past)), to };
}

const hasLostAccess = (source: CalendarSourceConnection) =>
  connectionStateOf(source) === 'needs_reauth';

/**
 * The sources that have lost their access and may have it again. A link can work again, and a
 * permission be given back in the phone's settings: only another try tells. They stay as they are
 * until that succeeds, and so does what the user types there.
 */
export async function recoverableSources(
  calendar: CalendarConnection,
): Promise<ReadonlySet<CalendarProviderId>> {
  const lost = sourceConnectionsOf(calendar).filter(hasLostAccess);
  const isReady = async ({ provider }: CalendarSourceConnection) => {
    const ready = getProvider(provider)?.isReady?.() ?? Promise.resolve(false);
    return inTime(ready, READY_LIMIT_MS, clock, new Error('No answer')).catch(() => false);
  };
  const answers = await Promise.all(lost.map(isReady));
  return new Set(lost.flatMap(({ provider }, index) => (answers[index] ? [provider] : [])));
}

/**
 * Whether a source that had lost its access was asked in vain. That is no news, whoever has answered,
 * unless it says how long to leave it alone.
 */
export function isStillLost(source: CalendarSourceConnection, { outcome }: SourceReading): boolean {
  const isInVain = outcome.type === 'sync_failed' && outcome.error.kind !== 'rate_limited';
  return isInVain && hasLostAccess(source);
}

export function dueSources(
  { calendar }: StoreState,
  recoverable: ReadonlySet<CalendarProviderId>,
): DueSource[] {
  const sources = sourceConnectionsOf(calendar);
  return sources.flatMap((source) => {
    const provider = getProvider(source.provider);
    if (!provider || !(isSyncDue(source) || recoverable.has(provider.id))) return [];
    return [{ provider, source, calendarIds: sourceCalendarIdsToFetch(source, sources) }];
  });
}

/** Never rejects: one source that fails doesn't hold up the others. */
export async function fetchSource(
  due: DueSource,
  window: EventWindow,
  state: StoreState,
): Promise<SourceReading> {
  const reading = await askSource(due, window, state);
  const { outcome } = reading;
  const isUnreached = outcome.type === 'sync_failed' && outcome.error.kind === 'network';
  return { ...reading, isOffline: isUnreached && (await networkState.kind()) === 'offline' };
}

async function askSource(
  { provider, source, calendarIds }: DueSource,
  window: EventWindow,
  { calendarMirror, candidates, shifts }: StoreState,
): Promise<SourceReading> {
  const asked = { provider, calendarIds, version: sourceVersion(provider.id) };
  const cursors = new Map(
    source.calendars.flatMap(({ id, cursor }) => (cursor ? [[id, cursor] as const] : [])),
  );
  const known = knownCalendarEvents(provider.id, calendarMirror, candidates);
  const lastSeen = (calendarId: string) => {
    const key = mirrorKeyOf({ provider: provider.id, calendarId });
    const mirrored = calendarMirror.find((calendar) => mirrorKeyOf(calendar) === key)?.events;
    // A feed with a new link is not mirrored yet, but often tells of the same shifts as before.
    const found = candidates.filter(({ event }) => mirrorKeyOf(event) === key);
    if (mirrored || found.length === 0) return mirrored ?? [];
    const accepted = shiftsByIdentity(shifts);
    return found.map(({ event }) => {
      const shift = accepted.get(identityOfEvent(event));
      return shift ? lastKnownEvent(shift, event) : mirroredEventOf(event);
    });
  };
  try {
    const listing = provider.listEvents(calendarIds, window, { cursors, known, lastSeen });
    const late = new SourceFailure({ kind: 'network' }, provider.label);
    const report = await inTime(listing, PATIENCE_MS, clock, late);
    noteFailures(report);
    return { ...asked, report, outcome: syncOutcome(calendarIds.length, report) };
  } catch (thrown) {
    return failedReading({ ...asked, report: null }, thrown);
  }
}

/** The reading of a source when nothing came of it. */
export function failedReading(
  reading: Omit<SourceReading, 'outcome'>,
  thrown: unknown,
): SourceReading {
  const outcome = { type: 'sync_failed', error: toSourceError(thrown) } as const;
  return { ...reading, report: null, outcome, thrown };
}

/** Whether at least one calendar was read, or none was asked for. */
export function isRead({ report, calendarIds }: SourceReading): boolean {
  if (!report) return false;
  return calendarIds.length === 0 || report.failed.length < calendarIds.length;
}

/** Whether a later run would find no more than this one. */
export function syncedCleanly({ report, outcome }: SourceReading): boolean {
  if (!report || outcome.type === 'sync_failed') return false;
  return !report.failed.some(({ error }) => isRetryableError(error));
}

function noteFailures({ failed, truncated }: CalendarFetchReport): void {
  for (const { calendarId, error } of failed) {
    noteCalendar('sync', `calendar ${calendarId} failed: ${error.kind}`);
  }
  for (const calendarId of truncated) {
    noteCalendar('sync', `calendar ${calendarId} cut short at the page cap`);
  }
}
