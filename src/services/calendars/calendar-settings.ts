import {
  hasSource,
  sourceConnectionsOf,
  updateSourceConnection,
} from '@/domain/calendar/connection/source-connections';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import type { CalendarConnection } from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { useStore } from '@/store/store';
import { reportHandledAs } from '../error-reports/reporter';
import { availableProviders } from './calendar-providers';
import { transition } from './connection-transitions';
import { ensurePushChannels, renewPushChannels } from './push-channels';
import { syncCalendar } from './sync-calendar';

/** What can be added beside the connected sources. A schedule feed has a form of its own. */
export function addableSourceProviders(
  calendar: CalendarConnection,
): { id: CalendarProviderId; label: string }[] {
  return availableProviders()
    .filter(({ id }) => {
      const { access, isSample } = CALENDAR_KINDS[id];
      return access !== 'link' && !isSample && !hasSource(calendar, id);
    })
    .map(({ id, label }) => ({ id, label }));
}

/** Pauses or resumes all sources. A sync that is under way still ends. */
export function setCalendarSyncPaused(paused: boolean): void {
  const sources = sourceConnectionsOf(useStore.getState().calendar);
  for (const { provider } of sources) {
    const { calendar, setCalendarConnection } = useStore.getState();
    const event = { type: paused ? 'paused' : 'resumed' } as const;
    setCalendarConnection(
      updateSourceConnection(calendar, provider, (source) => transition(source, event)),
    );
  }
  if (paused || sources.length === 0) return;
  syncCalendar()
    .then(ensurePushChannels)
    .catch(reportHandledAs('calendarSync', { level: 'warning', detail: { event: 'round' } }));
}

/** Reads all calendars for a user who asks for it, also those that wait after failures. */
export function syncWithoutWaiting(): Promise<number> {
  for (const { provider, backoff } of sourceConnectionsOf(useStore.getState().calendar)) {
    if (!backoff) continue;
    const { calendar, setCalendarConnection } = useStore.getState();
    setCalendarConnection(
      updateSourceConnection(calendar, provider, () => ({ backoff: undefined })),
    );
  }
  return syncCalendar();
}

/** Reads a calendar from the next sync on, or no longer. */
export function toggleSourceCalendar(provider: CalendarProviderId, calendarId: string): void {
  const { calendar, setCalendarConnection, toggleCalendar } = useStore.getState();
  if (provider === calendar.provider) {
    toggleCalendar(calendarId);
  } else {
    const change = updateSourceConnection(calendar, provider, ({ calendars }) => ({
      calendars: calendars.map((one) =>
        one.id === calendarId ? { ...one, selected: !one.selected } : one,
      ),
    }));
    setCalendarConnection(change);
  }
  renewPushChannels();
}
