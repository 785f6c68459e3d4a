/*
 * Runs the feed provider against a stubbed global fetch, so that its request headers, size and
 * time limits, parsing and reuse of the last reply are tested together. A test queues its replies
 * in the order in which the provider will ask for them. The provider keeps its last good reply
 * between calls, and several tests build on that, so disconnecting after each test clears both the
 * reply and the stored link.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { knownCalendarEvents } from '@/domain/calendar/providers/calendar-fetch';
import { storedEvent } from '@/domain/records/stored-event';
import { useCalendarDebug } from './calendar-debug';
import type { ListEventsOptions } from './calendar-provider';
import { icsCalendarProvider as feed } from './schedule-feed';
import { readIcsFeedUrl, writeIcsFeedUrl } from './stored-feed-link';

const WINDOW = { from: new Date('2026-03-01T00:00:00Z'), to: new Date('2026-06-01T00:00:00Z') };
const EVENT = ['BEGIN:VEVENT', 'UID:a', 'DTSTART:20260310T130000Z', 'SUMMARY:ED', 'END:VEVENT'];
const calendar = (...lines: string[]) =>
  ['BEGIN:VCALENDAR', 'X-WR-CALNAME:Locums', ...lines, 'END:VCALENDAR'].join('\r\n');

const answer = vi.fn<(url: string, init: RequestInit) => Promise<Response>>();
/**
 * Serves one request only, so a test that loads twice must queue two replies.
 */
const answerWith = (body: BodyInit | null, init?: ResponseInit) =>
  answer.mockResolvedValueOnce(new Response(body, init));
const sentHeaders = () => new Headers(answer.mock.lastCall?.[1].headers);

beforeEach(async () => {
  vi.stubGlobal('fetch', answer);
  // The capital letter shows that the link is normalized: the first test expects the host in lower
  // case, and nothing of the path or key in the label.
  await writeIcsFeedUrl('https://Schedule.example.com/feed.ics?key=secret');
});
afterEach(async () => {
  vi.useRealTimers();
  await feed.disconnect();
  answer.mockReset();
  useCalendarDebug.getState().clear();
});

/**
 * The provider drops 'other' before it loads anything, so one queued reply is enough for both ids.
 */
const listEvents = (options?: ListEventsOptions) =>
  feed.listEvents(['feed', 'other'], WINDOW, options);
/**
 * A load that fails does not reject listEvents. It comes back as an entry in `failed`, and a good
 * load gives undefined here.
 */
const failureOf = async () => (await listEvents()).failed[0]?.error;

test('the link alone connects the feed, and disconnecting forgets it', async () => {
  expect(await feed.connect()).toEqual({ accountLabel: 'Schedule feed · schedule.example.com' });
  answerWith(calendar());
  expect(await feed.listCalendars()).toEqual([{ id: 'feed', name: 'Locums', primary: true }]);
  expect(answer.mock.lastCall?.[1].credentials).toBe('omit');

  await feed.disconnect();
  expect(await readIcsFeedUrl()).toBeNull();
  await expect(feed.connect()).rejects.toThrow('Add your schedule feed link first.');
  // No reply is queued for this: without a link, the load fails before any request.
  expect(await failureOf()).toEqual({ kind: 'auth_revoked' });
});

test('a feed that has not changed is not loaded again', async () => {
  const stamps = { etag: '"1"', 'last-modified': 'Mon, 02 Mar 2026 10:00:00 GMT' };
  answerWith(calendar(...EVENT), { headers: stamps });
  const first = await listEvents();
  expect(first).toMatchObject({ events: [{ title: 'ED', calendarId: 'feed' }], failed: [] });
  expect(first.partial).toBeUndefined();

  // A 304 has no text, so the events can only come from the reply kept by the first load.
  answerWith(null, { status: 304 });
  expect(await listEvents()).toEqual(first);
  expect(sentHeaders().get('if-none-match')).toBe('"1"');
  expect(sentHeaders().get('if-modified-since')).toBe(stamps['last-modified']);
  // The first load notes nothing, so exactly one note is expected. It names the feed by eight
  // digits of a hash and not by its link.
  const notes = useCalendarDebug.getState().notes.map(({ message }) => message);
  expect(notes).toEqual([expect.stringMatching(/^ics: feed [0-9a-f]{8} not modified$/)]);

  // Of another link, nothing is known.
  await writeIcsFeedUrl('https://other.example.com/');
  answerWith(null, { status: 304 });
  expect(await failureOf()).toMatchObject({ detail: expect.stringContaining('first request') });
  expect(sentHeaders().has('if-none-match')).toBe(false);
});

test('an entry that can’t be read hides no event that is gone', async () => {
  const unreadable = ['BEGIN:VEVENT', 'UID:b', 'DTSTART:soon', 'END:VEVENT'];
  const seen = (externalId: string) => ({
    externalId,
    title: externalId,
    start: '2026-03-12T13:00:00.000Z',
    end: '2026-03-12T13:00:00.000Z',
  });
  answerWith(calendar(...EVENT, ...unreadable));
  // Three fates of an event seen before: 'a' is read anew, 'b' is in the feed but unreadable and
  // stays as last seen, and 'c' is no longer in the feed and must not come back.
  const report = await listEvents({ lastSeen: () => ['a', 'b', 'c'].map(seen) });
  expect(report).toMatchObject({
    events: [{ externalId: 'a', title: 'ED' }, seen('b')],
    truncated: [],
    withGaps: ['feed'],
  });
  // Were the calendar reported as partial, the absence of 'c' could not be taken as its removal.
  expect(report.partial).toBeUndefined();
});

test('an event that only the download has stamped counts as unchanged', async () => {
  const stamped = (stamp: string, title = 'ED') =>
    calendar(
      'BEGIN:VEVENT',
      'UID:a',
      `DTSTAMP:${stamp}`,
      'DTSTART:20260310T130000Z',
      `SUMMARY:${title}`,
      'DESCRIPTION:x',
      'END:VEVENT',
    );
  answerWith(stamped('20260301T100000Z'));
  const [event] = (await listEvents()).events;
  // What is known stays the event of 1 March for both loads below.
  const known = knownCalendarEvents('ics', [], [{ event: storedEvent(event!) }]);
  const updatedAfter = async (body: string) => {
    answerWith(body);
    return (await listEvents({ known })).events[0]?.updated;
  };
  // Only the stamp moved from 1 to 2 March, so the earlier time is kept. With the title changed to
  // ICU, the new stamp of 3 March stands.
  expect(await updatedAfter(stamped('20260302T100000Z'))).toBe('2026-03-01T10:00:00.000Z');
  expect(await updatedAfter(stamped('20260303T100000Z', 'ICU'))).toBe('2026-03-03T10:00:00.000Z');
});

test('a lost connection is no wrong link, and a wrong link no lost connection', async () => {
  answer.mockRejectedValueOnce(new TypeError('fetch failed'));
  expect(await failureOf()).toEqual({ kind: 'network' });

  // The reply starts well, with status 200 and the first line of a calendar, and fails only while
  // its text is read.
  const breaksOff = new ReadableStream({
    start(controller) {
      controller.enqueue(new TextEncoder().encode('BEGIN:VCALENDAR\r\n'));
    },
    pull: (controller) => controller.error(new Error('reset')),
  });
  answerWith(breaksOff);
  expect(await failureOf()).toEqual({ kind: 'network' });

  answerWith('<html>Sign in</html>');
  expect(await failureOf()).toMatchObject({ detail: 'The link did not return a calendar' });
  // Cuts off the calendar's last line and part of the event's, so the text ends in "END:V" with
  // both still open.
  answerWith(calendar(...EVENT).slice(0, -20));
  expect(await failureOf()).toMatchObject({ detail: 'The calendar feed could not be read' });
});

test('a body without end is given up, and so is one that trickles', async () => {
  const piece = new TextEncoder().encode(`BEGIN:VCALENDAR\n${'x'.repeat(100_000)}`);
  // A real connection ends when it is given up. This one would go on to fill the memory.
  let left = 100;
  // At 100,016 bytes a piece, the hundred pieces come to about 10 MB. After them the stream just
  // waits, so a reader without a limit would hang here.
  const pull = (controller: ReadableStreamDefaultController) => {
    left -= 1;
    if (left < 0) return new Promise<void>(() => {});
    return controller.enqueue(piece);
  };
  answerWith(new ReadableStream({ pull }));
  expect(await failureOf()).toMatchObject({ detail: 'The calendar feed is too large' });
  // The declared length alone is enough to refuse the reply: its body is empty.
  answerWith('', { headers: { 'content-length': '5000001' } });
  expect(await failureOf()).toMatchObject({ detail: 'The calendar feed is too large' });

  vi.useFakeTimers();
  // Sends one byte every 20 seconds, so the connection is never silent for longer than that and
  // yet never done.
  const trickle = new ReadableStream({
    async pull(controller) {
      await new Promise((resolve) => setTimeout(resolve, 20_000));
      controller.enqueue(new TextEncoder().encode('B'));
    },
  });
  answerWith(trickle);
  // Not awaited yet, because the load can't end until the fake time below has moved on.
  const failure = failureOf();
  // One second past the 120 that a whole request may take.
  await vi.advanceTimersByTimeAsync(121_000);
  expect(await failure).toEqual({ kind: 'network' });
});
