import {
  describeIcsFeedUrlError,
  normalizeIcsFeedUrl,
} from '@/domain/calendar/feeds/feed-link';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { calendarMultiSourceAvailable } from '@/domain/calendar/switches';
import type { CalendarMirror } from '@/domain/records/calendar-mirror';
import { useStore } from '@/store/store';
import { reportHandledAs } from '../reporting/reporter';
import { availableProviders } from './calendar-providers';
import { scanSource, signInToSource } from './connect-calendar';
import { icsCalendarProvider } from './schedule-feed';
import { noteSourceChange, onTrialDuring } from './source-versions';
import { deleteIcsFeedUrl, readIcsFeedUrl, writeIcsFeedUrl } from './stored-feed-link';

export function icsFeedAvailable(): boolean {
  return availableProviders().some(({ id }) => id === 'ics');
}

/**
 * Connects the feed behind a pasted link, or gives the connected feed another link. Gives and
 * rejects as the other ways to connect a source.
 */
export async function connectIcsFeed(text: string): Promise<number> {
  const link = normalizeIcsFeedUrl(text);
  if (!link.ok) throw new Error(describeIcsFeedUrlError(link.error));
  const { provider } = useStore.getState().calendar;
  if (provider && provider !== 'ics' && !calendarMultiSourceAvailable) {
    throw new Error(
      'Disconnect your calendar first. Velno reads one calendar source at a time.',
    );
  }
  await onTrialDuring('ics', () => takeLink(link.value));
  return scanSource();
}

/** The provider reads the stored link, so the new one is stored before it has proved itself. */
async function takeLink(link: string): Promise<void> {
  const before = await readIcsFeedUrl();
  const wasConnected = isFeedConnected();
  const known = normalizeIcsFeedUrl(before ?? '');
  let retired: CalendarMirror[] = [];
  try {
    await writeIcsFeedUrl(link);
    // Compared with the old feed, all of its events would be missing from the new one.
    if (!known.ok || known.value !== link) {
      retired = useStore.getState().retireCalendarMirror('ics');
      noteSourceChange('ics');
    }
    await signInToSource(icsCalendarProvider, wasConnected ? 'connected' : 'new');
  } catch (error) {
    // The user may have removed the feed meanwhile, or deleted everything.
    const isLeft = wasConnected && !isFeedConnected();
    await restoreIcsFeedUrl(isLeft ? null : before);
    if (!isLeft) useStore.getState().restoreCalendarMirror(retired);
    noteSourceChange('ics');
    throw error;
  }
}

function isFeedConnected(): boolean {
  const sources = sourceConnectionsOf(useStore.getState().calendar);
  return sources.some(({ provider }) => provider === 'ics');
}

/** Never rejects: the user hears why the new link failed. */
async function restoreIcsFeedUrl(link: string | null): Promise<void> {
  const detail = { provider: 'ics', event: 'settings', operation: 'restoreFeedLink' };
  await (link === null ? deleteIcsFeedUrl() : writeIcsFeedUrl(link)).catch(
    reportHandledAs('calendarSync', { detail }),
  );
}
