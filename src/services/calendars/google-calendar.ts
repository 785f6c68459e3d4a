/*
 * Connects a Google account and reads its calendars over the Calendar API, in full or from a
 * cursor. Requests go through one authorized client, which takes its token from the system's
 * sign-in and can have a refused one forgotten. A sync runs for each calendar on its own and
 * throws its failure, so the results can be gathered per calendar. Push channels are opened and
 * stopped here too. The configured flag and the token under way are shared by all calls of the
 * process.
 */
import { fetchCalendarsIsolated } from '@/domain/calendar/providers/calendar-fetch';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import {
  GoogleCalendarListSchema,
  GoogleWatchChannelSchema,
} from '@/domain/calendar/providers/google-events';
import { syncGoogleCalendar } from '@/domain/calendar/providers/google-sync';
import { SourceFailure, toSourceError } from '@/domain/calendar/providers/source-failures';
import { toTimestamp } from '@/domain/values/timestamp';
import { clock, nowIso } from '@/platform/clock';
import { googleSignIn } from '@/platform/google-sign-in';
import { inTime } from '@/store/time-limits';
import { config } from '../config';
import { reportHandledAs } from '../error-reports/reporter';
import { assertNetworkAllowed } from '../session/demo-guard';
import { createAuthorizedFetch } from './authorized-fetch';
import { noteCalendar } from './calendar-debug';
import type { CalendarProvider } from './calendar-provider';

const LABEL = CALENDAR_KINDS.google.label;

/** To read, and nothing else. */
export const GOOGLE_CALENDAR_SCOPES = [
  'https://www.googleapis.com/auth/calendar.calendarlist.readonly',
  'https://www.googleapis.com/auth/calendar.events.readonly',
] as const;

/** Long, since the system may ask the user for something first. */
const TOKEN_TIMEOUT_MS = 120_000;
/**
 * Seven days, as 7 × 86,400 seconds; sent as text in the ttl of a watch.
 */
const WATCH_SECONDS = '604800';

let isConfigured = false;

/** Also before the first token after a restart, when nobody has signed in yet. */
function configure(): void {
  if (isConfigured) return;
  isConfigured = true;
  const { webClientId, iosClientId } = config.google;
  googleSignIn.configure({ scopes: GOOGLE_CALENDAR_SCOPES, webClientId, iosClientId });
}

/**
 * Rejects after two minutes without an answer, so that requests waiting for a token don't hang for
 * good.
 */
async function accessToken(): Promise<string> {
  configure();
  const late = new Error('Google gave no token in time');
  return inTime(googleSignIn.accessToken(), TOKEN_TIMEOUT_MS, clock, late);
}

/** All calendars ask at the same time, and the system answers only one of them. */
let tokenUnderWay: Promise<string> | null = null;

const google = createAuthorizedFetch('https://www.googleapis.com/calendar/v3', LABEL, {
  get() {
    // The first caller starts the request and the others get the same promise. It is cleared on
    // success and on failure alike, so a failed attempt isn't handed to later callers; they ask
    // anew.
    tokenUnderWay ??= accessToken().finally(() => {
      tokenUnderWay = null;
    });
    return tokenUnderWay;
  },
  // A token that can't be forgotten is refused again, and the calendar then fails.
  invalidate: (token) => googleSignIn.forgetAccessToken(token).catch(() => undefined),
});

const note = (message: string) => noteCalendar('google', message);

export const googleCalendarProvider: CalendarProvider = {
  id: 'google',
  label: LABEL,
  isAvailable: () => config.google.calendarAvailable && googleSignIn.available,

  async connect() {
    // Stands before the sign-in, so that a refusal comes before the user is shown anything.
    assertNetworkAllowed();
    configure();
    const accountLabel = await googleSignIn.signIn();
    if (accountLabel === null) throw new Error('Google sign-in was cancelled');
    // A token that is still on its way is the former account's.
    await tokenUnderWay?.catch(() => undefined);
    return { accountLabel };
  },

  // A failed revocation is reported and passed over, so the sign-out still runs. Should the
  // sign-out fail, the caller hears of it.
  async disconnect() {
    configure();
    const detail = { provider: 'google', event: 'connect', operation: 'revoke' };
    await googleSignIn
      .revokeAccess()
      .catch(reportHandledAs('calendarSync', { level: 'warning', detail }));
    await googleSignIn.signOut();
  },

  async listCalendars() {
    const path = '/users/me/calendarList?minAccessRole=reader';
    const { items } = await google.json(path, GoogleCalendarListSchema);
    // An empty name falls back to the id, so each calendar can be told apart in a list. The
    // primary flag is left out when Google doesn't give it.
    return items.map(({ id, summary, primary }) => ({
      id,
      name: summary || id,
      ...(primary != null && { primary }),
    }));
  },

  async listEvents(calendarIds, { from, to }, { cursors, known } = {}) {
    const window = { from: toTimestamp(from), to: toTimestamp(to) };
    // A calendar without a cursor gets null, for instance at its first sync. The window goes along
    // in either case.
    const fetchCalendar = async (calendarId: string) => {
      const result = await syncGoogleCalendar({
        calendarId,
        cursor: cursors?.get(calendarId) ?? null,
        window,
        http: google.reply,
        // Ids of events are looked up together with their calendar, so the sync itself needs to
        // pass only the event's id.
        known: (externalId) => known?.(calendarId, externalId),
        now: nowIso(),
      });
      // The sync returns its errors as values; thrown, they reach toSourceError like a failure of
      // the network.
      if (!result.ok) throw new SourceFailure(result.error, LABEL);

      // These values are for the debug notes. The result is handed on whole below, so a cut or a
      // reset isn't lost to the caller.
      const { mode, calls, events, reset, skipped, truncated } = result.value;
      const expired = reset ? ' (sync token expired)' : '';
      const count = events.length;
      note(`calendar ${calendarId}: ${mode} list, ${calls} requests, ${count} events${expired}`);
      if (skipped > 0) {
        note(`calendar ${calendarId}: left out ${skipped} events with unreadable times`);
      }
      if (truncated) {
        note(`calendar ${calendarId} cut short after ${calls} pages (${count} events)`);
      }
      return result.value;
    };
    return fetchCalendarsIsolated(calendarIds, fetchCalendar, toSourceError);
  },

  async watchEvents(calendarId, { id, token, address }) {
    // The id is escaped since it becomes part of the path: a # in it would otherwise end the path
    // there, and is sent as %23.
    const { resourceId, expiration } = await google.json(
      `/calendars/${encodeURIComponent(calendarId)}/events/watch`,
      GoogleWatchChannelSchema,
      {
        method: 'POST',
        body: JSON.stringify({
          id,
          token,
          address,
          type: 'web_hook',
          params: { ttl: WATCH_SECONDS },
        }),
      },
    );
    // The expiry is converted with Number first, since Date would try to parse text as a written
    // date. It counts milliseconds: 86400000 is midnight UTC on 2 January 1970.
    return { resourceId, expiresAt: toTimestamp(new Date(Number(expiration))) };
  },

  // Stopping takes the id that watchEvents was given and the resourceId that it returned, so both
  // must be kept as long as the channel runs.
  async stopWatch({ id, resourceId }) {
    const body = JSON.stringify({ id, resourceId });
    await google.send('/channels/stop', { method: 'POST', body });
  },
};
