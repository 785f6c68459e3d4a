import { hasSource } from '@/domain/calendar/connection/source-connections';
import { describeIcsFeedUrlError, normalizeIcsFeedUrl } from '@/domain/calendar/feeds/feed-link';
import { calendarMultiSourceAvailable } from '@/domain/calendar/switches';
import { createTurns } from '@/domain/values/turns';
import { saveNow, useStore } from '@/store/store';
import { reportHandledAs } from '../error-reports/reporter';
import { availableProviders } from './calendar-providers';
import { scanSource, signInToSource } from './connect-calendar';
import { icsFeedBehind } from './schedule-feed';
import { noteSourceChange } from './source-versions';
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
    throw new Error('Disconnect your calendar first. Velno reads one calendar source at a time.');
  }
  // The new link proves itself before it is stored: the old one works on until then, and is still
  // there should the app end in the middle.
  const feed = icsFeedBehind(link.value);
  const connect = await signInToSource(feed, isFeedConnected() ? 'connected' : undefined);
  await inTurn(() => takeLink(link.value, connect));
  return scanSource();
}

/** A slow link may still connect while the user tries another: the last one counts as a whole. */
const inTurn = createTurns();

const UNSAVED = 'Your phone doesn’t let Velno save right now. Free some storage, then try again.';

async function takeLink(link: string, connect: () => void): Promise<void> {
  const before = await readIcsFeedUrl();
  const isNew = !isSameFeedLink(before, link);
  const { retireCalendarMirror, restoreCalendarMirror, withdrawFindings, returnFindings } =
    useStore.getState();
  // Compared with the old feed, all of its events would be missing from the new one. What it
  // suggested may be another physician's.
  const retire = () =>
    isNew ? { mirror: retireCalendarMirror('ics'), waiting: withdrawFindings('ics') } : undefined;
  const retired = retire();
  noteSourceChange('ics');
  try {
    // Should the app end now, it must not find the new link with the events of the old one.
    if (!(await saveNow())) throw new Error(UNSAVED);
    await writeIcsFeedUrl(link);
    connect();
    // A sync may have read the old feed once more.
    retire();
  } catch (error) {
    // The user may have removed the feed meanwhile, or deleted everything.
    const isLeft = !isFeedConnected();
    await restoreIcsFeedUrl(isLeft ? null : before);
    if (retired && !isLeft) {
      restoreCalendarMirror(retired.mirror);
      returnFindings(retired.waiting);
    }
    noteSourceChange('ics');
    throw error;
  }
  // Or after a crash, the settings would name the old feed.
  void saveNow();
}

function isSameFeedLink(stored: string | null, link: string): boolean {
  const known = normalizeIcsFeedUrl(stored ?? '');
  return known.ok && known.value === link;
}

function isFeedConnected(): boolean {
  return hasSource(useStore.getState().calendar, 'ics');
}

/** Never rejects: the user hears why the new link failed. */
async function restoreIcsFeedUrl(link: string | null): Promise<void> {
  const detail = { provider: 'ics', event: 'settings', operation: 'restoreFeedLink' };
  await (link === null ? deleteIcsFeedUrl() : writeIcsFeedUrl(link)).catch(
    reportHandledAs('calendarSync', { detail }),
  );
}
