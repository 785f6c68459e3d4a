import {
  preselectCalendarIds,
  reselectCalendarIds,
} from '@/domain/calendar/connection/calendar-choice';
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import {
  connectedSource,
  hasSource,
  updateSourceConnection,
  withSourceConnection,
} from '@/domain/calendar/connection/source-connections';
import { calendarMultiSourceAvailable } from '@/domain/calendar/switches';
import type { CalendarInfo, CalendarSourceConnection } from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { presentFields } from '@/domain/values/present-fields';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { reportHandledAs } from '../error-reports/reporter';
import type { CalendarProvider, ProviderCalendar } from './calendar-provider';
import { getProvider } from './calendar-providers';
import { transition } from './connection-transitions';
import { leaveSample } from './leave-sample';
import { renewPushChannels } from './push-channels';
import { noteSourceChange } from './source-versions';
import { firstScan } from './sync-calendar';

// Each of these signs in to a source, stores it, and reads it for the first time. They give the
// number of new candidates, and reject with a message for the user: a `CalendarScanError` when the
// source is connected and only that first sync failed.

/** Connects the first source. */
export async function connectCalendar(id: CalendarProviderId): Promise<number> {
  const provider = getProvider(id);
  if (!provider) throw new Error(`Unsupported calendar provider: ${id}`);
  return signInAndScan(provider);
}

/** Signs in to the primary source again. */
export async function reconnectCalendar(): Promise<number> {
  const provider = getProvider(useStore.getState().calendar.provider);
  if (!provider) throw new Error('No calendar is connected');
  return signInAndScan(provider, 'connected');
}

/** Connects a source beside those that there are. */
export async function addCalendarSource(id: CalendarProviderId): Promise<number> {
  return signInAndScan(furtherSource(id), 'new');
}

/** Signs in to any of the sources again. */
export async function reconnectCalendarSource(id: CalendarProviderId): Promise<number> {
  return signInAndScan(furtherSource(id), 'connected');
}

function furtherSource(id: CalendarProviderId): CalendarProvider {
  const provider = getProvider(id);
  if (provider && calendarMultiSourceAvailable) return provider;
  throw new Error(`Unsupported calendar source: ${id}`);
}

async function signInAndScan(provider: CalendarProvider, expected?: Expected): Promise<number> {
  const store = await signInToSource(provider, expected);
  store();
  return scanSource();
}

/** Reads a source that was connected just now. */
export async function scanSource(): Promise<number> {
  const detail = { event: 'connect', operation: 'leaveSample' };
  await leaveSample().catch(reportHandledAs('calendarSync', { detail }));
  const count = await firstScan();
  renewPushChannels();
  return count;
}

type Expected = 'new' | 'connected';

/** Signs in to a source. Gives the function that stores it: until then, nothing is changed. */
export async function signInToSource(
  provider: CalendarProvider,
  expected?: Expected,
): Promise<() => void> {
  const isSignedIn = sessionTest();
  // Also before: a sign-in to another account would cut off the one that is connected.
  assertExpected(provider, expected);
  const { accountLabel } = await provider.connect();
  const listed = await provider.listCalendars();

  return () => {
    try {
      if (!isSignedIn()) {
        throw new Error('You signed out before the calendar was connected.');
      }
      assertExpected(provider, expected);
    } catch (error) {
      // The user has left the source meanwhile, or deleted everything: nobody knows of this access.
      const forget = reportHandledAs('calendarSync', { detail: { event: 'connect' } });
      if (!isConnected(provider.id)) provider.disconnect().catch(forget);
      throw error;
    }
    storeSource(provider.id, accountLabel, listed);
  };
}

function isConnected(id: CalendarProviderId): boolean {
  return hasSource(useStore.getState().calendar, id);
}

function assertExpected({ id, label }: CalendarProvider, expected?: Expected): void {
  if (expected === 'new' && isConnected(id)) throw new Error(`${label} is already connected`);
  if (expected === 'connected' && !isConnected(id)) throw new Error(`${label} is not connected`);
}

/** In the place of the source's former record, else as the first source or a further one. */
function storeSource(
  provider: CalendarProviderId,
  accountLabel: string,
  listed: readonly ProviderCalendar[],
): void {
  const { calendar, setCalendarConnection, setFilterRules, shifts } = useStore.getState();
  const stored = connectedSource(calendar, provider);
  const selected = stored
    ? reselectCalendarIds(stored.calendars, listed)
    : preselectCalendarIds(listed, new Set(shifts.map(({ calendarId }) => calendarId)));
  const connected = {
    accountLabel,
    // Without cursors and issues: all of it is read anew.
    calendars: listed.map(({ id, name, account }): CalendarInfo =>
      presentFields({ id, name, selected: selected.has(id), account }),
    ),
    lastError: null,
    ...transition(stored ?? { provider: null }, { type: 'connected' }),
  };
  const isFirst = !stored && calendar.provider === null;

  noteSourceChange(provider);
  if (stored) {
    setCalendarConnection(updateSourceConnection(calendar, provider, () => connected));
  } else if (isFirst) {
    setCalendarConnection({ provider, ...connected });
  } else {
    const isPaused = connectionStateOf(calendar) === 'paused';
    const added: CalendarSourceConnection = {
      provider,
      ...connected,
      lastSyncAt: null,
      state: isPaused ? 'paused' : 'connected',
    };
    const further = withSourceConnection(calendar, added);
    if (further.ok) setCalendarConnection(further.value);
  }
  if (isFirst || provider === calendar.provider) setFilterRules({ calendarIds: [...selected] });
}
