/*
 * Runs the Google sync against scripted replies, without a network. The sync helper hands out one
 * reply per request and records the paths, so a test can check both what was asked for and what
 * came of it. The cases cover full lists, lists of changes, expired tokens, refusals, endless
 * paging and cancelled occurrences that come with few fields.
 */
import { expect, test } from 'vitest';
import type { CalendarSyncCursor } from '../../records/calendar-connection';
import type { KnownEvent } from './calendar-fetch';
import type { GoogleReply } from './google-sync';
import { collectGooglePages, syncGoogleCalendar } from './google-sync';

/**
 * Cursors below share the end of this window and differ at most in its start, so the start alone
 * decides whether a full list is due.
 */
const WINDOW = { from: '2026-02-01T06:00:00.000Z', to: '2026-07-01T05:00:00.000Z' };
const cursor = (from = WINDOW.from): CalendarSyncCursor => ({
  kind: 'google',
  syncToken: 'CPjA/=',
  window: { from, to: WINDOW.to },
});

/**
 * 19:00 at -05:00 is midnight UTC, so the expected start falls on 4 March. Of the two attendees
 * only the one marked self supplies the answer, but both are counted.
 */
const NIGHT = {
  kind: 'calendar#event',
  id: '4tq2',
  status: 'confirmed',
  summary: 'Nights @ Brindle Point',
  location: 'Tampa, FL',
  description: 'Bed 4',
  start: { dateTime: '2026-03-03T19:00:00-05:00', timeZone: 'America/New_York' },
  end: { dateTime: '2026-03-04T07:00:00-05:00', timeZone: 'America/New_York' },
  iCalUID: '4tq2@google.com',
  updated: '2026-02-20T10:00:00.000Z',
  organizer: { email: 'ann@clinic.example', self: true },
  attendees: [{ responseStatus: 'declined' }, { self: true, responseStatus: 'needsAction' }],
};
/** An occurrence that was called off: Google says little more than which one it was. */
const calledOff = (originalStartTime?: object) => ({
  id: '4tq2_20260310',
  status: 'cancelled',
  recurringEventId: '4tq2',
  originalStartTime,
});

/** An occurrence that was moved by a day keeps its name, and says when it was meant to be. */
const MOVED = {
  ...NIGHT,
  id: '4tq2_20260318T230000Z',
  recurringEventId: '4tq2',
  originalStartTime: { dateTime: '2026-03-18T19:00:00-04:00', timeZone: 'America/New_York' },
  start: { dateTime: '2026-03-19T19:00:00-04:00', timeZone: 'America/New_York' },
  end: { dateTime: '2026-03-20T07:00:00-04:00', timeZone: 'America/New_York' },
};

/**
 * The second argument adds the paging or sync token; without one the list ends and leaves no
 * cursor.
 */
const page = (items: object[], more: object = {}): GoogleReply => ({
  status: 200,
  body: { kind: 'calendar#events', items, ...more },
});

async function sync(
  replies: readonly GoogleReply[],
  options: { cursor?: CalendarSyncCursor | null; known?: KnownEvent } = {},
) {
  const paths: string[] = [];
  const result = await syncGoogleCalendar({
    calendarId: 'ann@clinic.example',
    cursor: options.cursor ?? null,
    window: WINDOW,
    // Answers the same for any id, so a test that passes known should list only events meant to be
    // known.
    known: () => options.known,
    now: '2026-03-01T12:00:00.000Z',
    async http(path) {
      paths.push(path);
      // The path was recorded just before, so its count less one is the index of the reply. A
      // request beyond the script gets a 500, which shows up as a failed sync.
      return replies[paths.length - 1] ?? { status: 500, body: null };
    },
  });
  return { result, paths, value: result.ok ? result.value : undefined };
}

test('lists a window page by page, and goes on from there the next time', async () => {
  // The second event has no end and can't be read. It counts as skipped and makes the list
  // incomplete, though the last page was reached and a cursor is issued.
  const first = await sync([
    page([NIGHT], { nextPageToken: 'p 2' }),
    page([{ ...NIGHT, id: 'x', end: null }], { nextSyncToken: 'next' }),
  ]);
  // The calendar id is escaped, as an @ becomes %40. Both pages repeat the same query, and the
  // second adds only the page token.
  const base = '/calendars/ann%40clinic.example/events?singleEvents=true&showDeleted=true';
  const window = 'timeMin=2026-02-01T06%3A00%3A00.000Z&timeMax=2026-07-01T05%3A00%3A00.000Z';
  expect(first.paths).toEqual([
    `${base}&maxResults=2500&${window}`,
    `${base}&maxResults=2500&${window}&pageToken=p%202`,
  ]);
  expect(first.value).toEqual({
    mode: 'full',
    reset: false,
    calls: 2,
    skipped: 1,
    truncated: false,
    complete: false,
    cursor: { kind: 'google', syncToken: 'next', window: WINDOW },
    events: [
      {
        provider: 'google',
        externalId: '4tq2',
        calendarId: 'ann@clinic.example',
        title: 'Nights @ Brindle Point',
        start: '2026-03-04T00:00:00.000Z',
        end: '2026-03-04T12:00:00.000Z',
        allDay: false,
        location: 'Tampa, FL',
        description: 'Bed 4',
        iCalUID: '4tq2@google.com',
        status: 'confirmed',
        availability: 'busy',
        updated: '2026-02-20T10:00:00.000Z',
        raw: {
          responseStatus: 'needsAction',
          attendeeCount: 2,
          organizerSelf: true,
          timeZone: 'America/New_York',
        },
      },
    ],
  });

  // Ends on 1 January, before the window opens on 1 February, so it is left out of the changes
  // despite its start in March.
  const past = { ...NIGHT, id: 'past', start: NIGHT.start, end: { dateTime: '2026-01-01T00:00Z' } };
  // Years before the window, yet the occurrence is kept, because a cancellation counts at any
  // date.
  const old = { dateTime: '2020-01-01T07:00:00Z' };
  // This cursor's window starts 21 hours before the current one, which is still near enough to ask
  // for changes only.
  const changes = await sync([page([past, calledOff(old), MOVED], { nextSyncToken: 'after' })], {
    cursor: cursor('2026-01-31T09:00:00.000Z'),
  });
  expect(changes.paths).toEqual([`${base}&maxResults=2500&syncToken=CPjA%2F%3D`]);
  expect(changes.value).toMatchObject({ mode: 'changes', complete: false, truncated: false });
  expect(changes.value?.events).toMatchObject([
    { externalId: '4tq2_20260310', status: 'cancelled' },
    { externalId: MOVED.id, recurringEventId: '4tq2', start: '2026-03-19T23:00:00.000Z' },
  ]);
  // The window is the old cursor's and not the current one, so the drift goes on being measured
  // from the last full list.
  expect(changes.value?.cursor).toEqual({
    kind: 'google',
    syncToken: 'after',
    window: { from: '2026-01-31T09:00:00.000Z', to: WINDOW.to },
  });
});

test('tells where a known event went, however far away that is', async () => {
  // Two months after the window ends on 1 July, so only being known can keep this event.
  const later = {
    start: { dateTime: '2026-09-03T19:00Z' },
    end: { dateTime: '2026-09-04T07:00Z' },
  };
  const startsOf = async (known?: KnownEvent) => {
    const { value } = await sync([page([{ ...NIGHT, ...later }])], { cursor: cursor(), known });
    return value?.events.map(({ start }) => start);
  };
  expect(await startsOf()).toEqual([]);
  // Its times don't matter here; it is enough that the lookup finds something.
  const known = { title: 'Nights', start: WINDOW.from, end: WINDOW.from };
  expect(await startsOf(known)).toEqual(['2026-09-03T19:00:00.000Z']);
});

test('lists in full again after a day, and when the sync token has expired', async () => {
  const whole = page([NIGHT], { nextSyncToken: 'next' });
  // 22 hours before the current window, one more than in the test of changes, and now a full list
  // is due.
  const daily = await sync([whole], { cursor: cursor('2026-01-31T08:00:00.000Z') });
  expect(daily.value).toMatchObject({ mode: 'full', reset: false, complete: true });

  const message = 'Sync token is no longer valid, a full sync is required.';
  const errors = [{ domain: 'calendar', reason: 'fullSyncRequired', message }];
  const gone = { status: 410, body: { error: { errors, code: 410, message } } };
  // Both requests count: the refused one with the token and the full list that follows it.
  const expired = await sync([gone, whole], { cursor: cursor() });
  expect(expired.value).toMatchObject({ mode: 'full', reset: true, calls: 2, complete: true });
  // With no cursor there is no token to give up, so a 410 is an error and not a reason to list
  // again.
  expect((await sync([gone])).result).toEqual({
    ok: false,
    error: { kind: 'bad_response', detail: 'HTTP 410 during a full list' },
  });
});

test('a refusal ends the list, and pages that never end cut it short', async () => {
  const errors = [{ domain: 'usageLimits', reason: 'rateLimitExceeded' }];
  const busy = { status: 429, body: { error: { errors, code: 429 } }, retryAfter: '120' };
  // The page already read is not returned, and the 120 seconds of the header come back as
  // milliseconds.
  expect((await sync([page([], { nextPageToken: 'a' }), busy])).result).toEqual({
    ok: false,
    error: { kind: 'rate_limited', retryAfterMs: 120_000 },
  });

  // The first reply names page a, and the reply for page a names it again. That repetition ends
  // the list after two calls, so the third reply is never used.
  const repeated = page([NIGHT], { nextPageToken: 'a' });
  const cut = await sync([repeated, repeated, repeated]);
  expect(cut.value).toMatchObject({ calls: 2, truncated: true, complete: false, cursor: null });
  // Each token is new, so the check for repeated ones can't help and only the limit on pages ends
  // the loop.
  let pages = 0;
  const endless = await collectGooglePages({
    fetchPage: async () => page([], { nextPageToken: `p${(pages += 1)}` }),
  });
  expect(endless).toMatchObject({ value: { pages: 20, truncated: true, syncToken: null } });
});

// Each row holds the end of the test's name, the item, the known event and the expected fields.
// They go down the fallbacks in turn: the known event wins over the meant date of 10 March, then
// come a meant day, a meant hour (19:00-04:00 is 23:00Z) and, with nothing else left, the time of
// the sync.
test.each<[string, object, KnownEvent | undefined, object]>([
  [
    'is known',
    calledOff({ date: '2026-03-10' }),
    {
      title: 'Nights',
      start: '2026-03-11T00:00:00.000Z',
      end: '2026-03-11T12:00:00.000Z',
      location: 'Tampa',
    },
    { title: 'Nights', start: '2026-03-11T00:00:00.000Z', allDay: false, location: 'Tampa' },
  ],
  [
    'was a whole day',
    calledOff({ date: '2026-03-10' }),
    undefined,
    { allDay: true, dates: { startDate: '2026-03-10', endDateExclusive: '2026-03-11' } },
  ],
  [
    'had hours',
    calledOff({ dateTime: '2026-03-10T19:00:00-04:00' }),
    undefined,
    { start: '2026-03-10T23:00:00.000Z', end: '2026-03-10T23:00:00.000Z' },
  ],
  [
    'left nothing but its id',
    calledOff(),
    undefined,
    { title: '(no title)', start: '2026-03-01T12:00:00.000Z', end: '2026-03-01T12:00:00.000Z' },
  ],
])('a cancelled occurrence that %s still has a time', async (_name, item, known, fields) => {
  const { value } = await sync([page([item])], known && { known });
  expect(value?.events).toMatchObject([
    { status: 'cancelled', recurringEventId: '4tq2', ...fields },
  ]);
});
