/*
 * Offers the schedule feed behind a link as a provider with a single calendar. Listing calendars
 * and listing events both go through `load`, which fetches the text, parses it for a window and
 * keeps the outcome in `cached`. That reply supplies the headers for the next request and stands
 * in when the server reports no change. Listing events then fills in entries that could not be
 * read from what was last seen, and restores earlier change times where nothing else differs.
 */
import { NO_CALENDAR, type SourceError } from '@/domain/calendar/connection/source-errors';
import { familiarEvents } from '@/domain/calendar/feeds/familiar-events';
import { icsFeedHost, normalizeIcsFeedUrl } from '@/domain/calendar/feeds/feed-link';
import {
  classifyIcsResponse,
  FEED_TOO_LARGE,
  icsDeclaredLengthError,
  icsFeedRequestHeaders,
  type IcsFeedCursor,
} from '@/domain/calendar/feeds/feed-reply';
import { icsContentHash } from '@/domain/calendar/feeds/feed-text';
import { parseIcsFeed, type IcsFeed, type IcsParseError } from '@/domain/calendar/feeds/parse-feed';
import { eventsSeenBefore } from '@/domain/calendar/feeds/unreadable-entries';
import { CALENDAR_POLICY } from '@/domain/calendar/policy';
import {
  fetchCalendarsIsolated,
  type KnownEvent,
} from '@/domain/calendar/providers/calendar-fetch';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import { SourceFailure, toSourceError } from '@/domain/calendar/providers/source-failures';
import { DAY_MS } from '@/domain/dates/durations';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import { storedEvent } from '@/domain/records/stored-event';
import { isNetworkPage } from '@/domain/server/network-failure';
import { isSame } from '@/domain/values/is-same';
import { toTimestamp } from '@/domain/values/timestamp';
import { clock, nowIso } from '@/platform/clock';
import { http } from '@/platform/http';
import type { HttpLimits } from '@/platform/http.types';
import { assertNetworkAllowed } from '../session/demo-guard';
import { noteCalendar } from './calendar-debug';
import type { CalendarProvider, EventWindow } from './calendar-provider';
import { deleteIcsFeedUrl, readIcsFeedUrl } from './stored-feed-link';

const LABEL = CALENDAR_KINDS.ics.label;
/** A feed is one calendar. */
const CALENDAR_ID = 'feed';

const { maxBytes, fetchTimeoutMs } = CALENDAR_POLICY.sync.ics;
/** A server that sends a byte a minute must not hold up the sync. */
const LIMITS: HttpLimits = { silence: fetchTimeoutMs, total: 120_000 };

/** The last good reply, for as long as the app runs. */
type CachedFeed = {
  readonly urlHash: string;
  /**
   * Goes into the headers of the next request, and its hash tells whether a full reply brought the
   * same text.
   */
  readonly cursor: IcsFeedCursor;
  readonly body: string;
  /**
   * `feed` holds for this key only, while `body` can be parsed again for another window or time
   * zone.
   */
  readonly windowKey: string;
  readonly feed: IcsFeed;
};
/**
 * There is room for one link: loading another replaces it. A load that fails leaves it as it was.
 */
let cached: CachedFeed | null = null;

const PARSE_ERRORS: Readonly<Record<IcsParseError, SourceError>> = {
  too_large: FEED_TOO_LARGE,
  not_calendar: NO_CALENDAR,
  malformed: { kind: 'bad_response', detail: 'The calendar feed could not be read' },
};

function failure(error: SourceError, status?: number): SourceFailure {
  return new SourceFailure(error, LABEL, status);
}

/**
 * A stored link that can't be normalized counts as no link.
 */
async function feedUrl(): Promise<string | null> {
  const link = normalizeIcsFeedUrl((await readIcsFeedUrl()) ?? '');
  return link.ok ? link.value : null;
}

/** Loads the feed's text, or takes the last one again when the server says that nothing changed. */
async function fetchBody(
  url: string,
  previous: CachedFeed | null,
  note: (message: string) => void,
): Promise<Pick<CachedFeed, 'cursor' | 'body'>> {
  assertNetworkAllowed();
  // Serves both for a request that gets no reply and for a reply that breaks off while its text is
  // read.
  const unreachable = () => {
    throw failure({ kind: 'network' });
  };
  const headers = icsFeedRequestHeaders(previous?.cursor);
  const reply = await http.send({ url, headers }, LIMITS).catch(unreachable);
  const { status } = reply;
  // The declared length spares reading a body that is too large. A server may declare none, so
  // `textUpTo` is given the same limit.
  const tooLarge = icsDeclaredLengthError(reply.header('content-length'), maxBytes);
  const hasText = !tooLarge && status >= 200 && status < 300;
  // A body that nobody will read is closed here, before any of the errors below can leave the
  // function.
  if (!hasText) reply.close();
  if (tooLarge) throw failure(tooLarge, status);
  // The web filter of a hospital refuses with a page, and so may the scheduling app.
  if (status === 403 && isNetworkPage(reply)) throw failure(NO_CALENDAR, status);

  // Without a 2xx status the text stays empty, and the reply is judged by its status.
  const text = hasText ? await reply.textUpTo(maxBytes).catch(unreachable) : '';
  const retryAfter = reply.header('retry-after');
  const result = classifyIcsResponse({ status, body: text, maxBytes, retryAfter });
  if (!result.ok) throw failure(result.error, status);
  if (result.value.kind === 'unchanged') {
    if (!previous) {
      const detail = 'The feed answered "not modified" to a first request';
      throw failure({ kind: 'bad_response', detail });
    }
    note('not modified');
    // Returns the earlier cursor too, so the next request sends the same headers again.
    return previous;
  }

  const { body } = result.value;
  const etag = reply.header('etag');
  const lastModified = reply.header('last-modified');
  const bodyHash = icsContentHash(body);
  // Some servers send the whole text each time. That is only noted here: it is the window key in
  // `load` that spares the parsing.
  if (previous?.cursor.bodyHash === bodyHash) note('body unchanged');
  const cursor = { bodyHash, ...(etag && { etag }), ...(lastModified && { lastModified }) };
  return { cursor, body };
}

async function load(url: string | null, { from, to }: EventWindow): Promise<IcsFeed> {
  // A missing link is reported as lost access and not as an empty calendar, which would look as if
  // all shifts were gone.
  if (!url) throw failure({ kind: 'auth_revoked' });

  const urlHash = icsContentHash(url);
  const note = (message: string) => noteCalendar('ics', `feed ${urlHash.slice(0, 8)} ${message}`);
  // "Not modified" means something only for the link that the kept reply came from.
  const previous = cached?.urlHash === urlHash ? cached : null;
  const { cursor, body } = await fetchBody(url, previous, note);

  const window = { from: toTimestamp(from), to: toTimestamp(to) };
  const timeZone = clock.timeZone();
  // After a flight, times without a zone are other ones.
  const windowKey = [cursor.bodyHash, window.from, window.to, timeZone].join('|');
  // Nothing that the parsing depends on has changed, so the parsed feed is used again, with the
  // newer cursor. If the window has moved on by a day, even an unchanged text is parsed anew.
  if (previous?.windowKey === windowKey) {
    cached = { ...previous, cursor, body };
    return previous.feed;
  }

  const parsed = parseIcsFeed(body, {
    calendarId: CALENDAR_ID,
    window,
    timeZone,
    fetchedAt: nowIso(),
  });
  // Thrown before `cached` is set, so the next request still refers to the last reply that could
  // be parsed.
  if (!parsed.ok) throw failure(PARSE_ERRORS[parsed.error]);
  const feed = parsed.value;
  if (feed.skipped > 0) note(`skipped ${feed.skipped} unreadable events`);
  if (feed.truncated) note('cut short at the series cap');
  cached = { urlHash, cursor, body, windowKey, feed };
  return feed;
}

/**
 * Many feeds give each event the time of the download as that of its last change. Taken for one, it
 * would have every event reviewed anew at each sync. So would a flight, if the feed names no zone.
 */
function withKnownStamp(event: CalendarEvent, known: KnownEvent | undefined): CalendarEvent {
  if (known?.updated === undefined) return event;
  const { updated, start, end, clock: shown } = known;
  // If the feed shows the same clock times as before, the known start and end are compared in
  // place of the new ones, so a change of the phone's zone makes no difference.
  const times = event.clock && isSame(event.clock, shown) ? { start, end } : {};
  // The known stamp is put in before comparing, so that it can't be the difference itself. An
  // event known from 1 March and stamped 2 March gets 1 March back if all else is equal. Only the
  // stamp is restored: the new start and end stay.
  const isUnchanged = isSame(storedEvent({ ...event, ...times, updated }), known);
  return isUnchanged ? { ...event, updated } : event;
}

const accountOf = (url: string) => ({ accountLabel: `${LABEL} · ${icsFeedHost(url)}` });

async function calendarsOf(url: string | null) {
  // Only the name is wanted, but a load needs a window, so one day will do. The feed parsed for it
  // replaces the one kept for the sync, which is then parsed again.
  const now = clock.now();
  const { calendarName } = await load(url, { from: now, to: new Date(now.getTime() + DAY_MS) });
  return [{ id: CALENDAR_ID, name: calendarName ?? LABEL, primary: true }];
}

/** A link that a scheduling system hands out. There is no account: the link is all it takes. */
export const icsCalendarProvider: CalendarProvider = {
  id: 'ics',
  label: LABEL,
  isAvailable: () => true,
  // Tells only that a usable link is stored. The server is not asked.
  isReady: async () => (await feedUrl()) !== null,

  async connect() {
    // Makes no request either, and a link that can't be read from storage counts as missing.
    const url = await feedUrl().catch(() => null);
    if (!url) throw new Error('Add your schedule feed link first.');
    return accountOf(url);
  },

  async disconnect() {
    // Without this, connecting the same link again would start from the old reply.
    cached = null;
    await deleteIcsFeedUrl();
  },

  listCalendars: async () => calendarsOf(await feedUrl()),

  async listEvents(calendarIds, window, { known, lastSeen } = {}) {
    const fetchCalendar = async (calendarId: string) => {
      // The link is read in here so that a failure to read it counts as this calendar's failure,
      // like one of the load.
      const feed = await load(await feedUrl(), window);
      const now = nowIso();
      const seen = lastSeen?.(calendarId) ?? [];
      const place = { provider: 'ics', calendarId, updated: now } as const;
      const kept = eventsSeenBefore(feed, seen, place);
      const keptIds = new Set(kept.map(({ externalId }) => externalId));
      // An event that already stands in for an unreadable entry is not matched a second time.
      const others = seen.filter(({ externalId }) => !keptIds.has(externalId));
      return {
        events: [...familiarEvents(feed.events, others), ...kept].map((event) =>
          withKnownStamp(event, known?.(calendarId, event.externalId)),
        ),
        truncated: feed.truncated,
        hasGaps: feed.unreadable.some(({ isNear }) => isNear),
      };
    };
    // Other ids are dropped without a failure.
    const ids = calendarIds.filter((id) => id === CALENDAR_ID);
    return fetchCalendarsIsolated(ids, fetchCalendar, toSourceError);
  },
};

/** The feed as it would connect with this link, which is not stored for that. */
export const icsFeedBehind = (link: string): CalendarProvider => ({
  ...icsCalendarProvider,
  // Takes the link as given, without the normalizing that the stored one gets.
  connect: async () => accountOf(link),
  /** The stored link is another one. */
  async disconnect() {},
  // Loads into the same `cached`, in place of the stored link's reply. `isReady` and `listEvents`
  // are taken over unchanged and still read the stored link.
  listCalendars: () => calendarsOf(link),
});
