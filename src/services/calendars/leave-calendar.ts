import {
  connectedSource,
  hasSource,
  sourceConnectionsOf,
  withoutSource,
} from '@/domain/calendar/connection/source-connections';
import { calendarMultiSourceAvailable } from '@/domain/calendar/switches';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { clock } from '@/platform/clock';
import { useStore } from '@/store/store';
import { inTime } from '@/store/time-limits';
import { reportHandledAs } from '../error-reports/reporter';
import { getProvider } from './calendar-providers';
import { renewPushChannels, stopAllPushChannels } from './push-channels';
import { noteSourceChange } from './source-versions';

/** Leaves the primary source; another one takes its place, if there is one. */
export async function disconnectCalendar(): Promise<void> {
  const { provider } = useStore.getState().calendar;
  if (provider) await leaveSource(provider);
}

/** Leaves one of several sources. Rejects with a message for the user. */
export async function removeCalendarSource(id: CalendarProviderId): Promise<void> {
  const { calendar } = useStore.getState();
  if (!calendarMultiSourceAvailable || !hasSource(calendar, id)) {
    throw new Error('This calendar is not connected');
  }
  if (sourceConnectionsOf(calendar).length < 2) {
    throw new Error('Disconnect the last calendar from its own settings');
  }
  await leaveSource(id);
}

/** Leaves a source, whether or not there are others. */
export async function leaveCalendarSource(id: CalendarProviderId): Promise<void> {
  const sources = sourceConnectionsOf(useStore.getState().calendar);
  const isLast = sources.every(({ provider }) => provider === id);
  await (isLast ? disconnectCalendar() : removeCalendarSource(id));
}

async function endAccess(id: CalendarProviderId): Promise<void> {
  const source = connectedSource(useStore.getState().calendar, id);
  const provider = getProvider(id);
  await stopAllPushChannels(provider, source?.pushChannels);
  await provider?.disconnect();
}

/** The system may wait for an answer of the user's, who sees no reason for it any more. */
const LEAVE_LIMIT_MS = 30_000;

/**
 * Ends the access to all sources, before everything is deleted. Their records stay for that. Never
 * rejects: a source that can't be left keeps nothing else.
 */
export async function endAllAccess(): Promise<void> {
  const late = new Error('The calendar took too long to disconnect');
  const detail = { operation: 'disconnectCalendar' };
  const failed = reportHandledAs('deletion', { level: 'warning', detail });
  await Promise.all(
    sourceConnectionsOf(useStore.getState().calendar).map(({ provider }) =>
      inTime(endAccess(provider), LEAVE_LIMIT_MS, clock, late).catch(failed),
    ),
  );
}

/** Ends the access first: should that fail, the user still sees the source and can try again. */
async function leaveSource(id: CalendarProviderId): Promise<void> {
  await endAccess(id);

  const { calendar, setCalendarConnection, setFilterRules } = useStore.getState();
  const left = withoutSource(calendar, id);
  noteSourceChange(id);
  setCalendarConnection(left.provider === null ? { ...left, state: 'disconnected' } : left);
  if (calendar.provider === id) {
    const selected = left.calendars.filter((one) => one.selected);
    setFilterRules({ calendarIds: selected.map((one) => one.id) });
  }
  renewPushChannels();
}
