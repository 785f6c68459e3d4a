/*
 * Checks what remains of events whose times a feed no longer gives in readable form. The first
 * table parses an earlier and a later feed, mirrors the events of the earlier one and lets
 * eventsSeenBefore fill in what the later one lost. The second parses one entry and looks only at
 * whether it is unreadable and near the fixed window of February to May 2025.
 */
import { expect, test } from 'vitest';
import { mirroredEventOf } from '../calendar-mirror';
import { parseIcsFeed } from './parse-feed';
import { eventsSeenBefore } from './unreadable-entries';

const NOW = '2025-03-01T12:00:00.000Z';

function feedOf(...entries: readonly string[][]) {
  const lines = entries.flatMap((entry) => ['BEGIN:VEVENT', ...entry, 'END:VEVENT']);
  const feed = parseIcsFeed(['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR'].join('\n'), {
    calendarId: 'feed',
    window: { from: '2025-02-01T00:00:00.000Z', to: '2025-06-01T00:00:00.000Z' },
    fetchedAt: NOW,
  });
  // Without this, a feed that fails as a whole would pass for one without events.
  if (!feed.ok) throw new Error(feed.error);
  return feed.value;
}

/** The ids and starts that the app knows after a feed, read once before as it was then. */
function known(before: readonly string[][], after: readonly string[][]): string[] {
  const feed = feedOf(...after);
  const lastSeen = feedOf(...before).events.map(mirroredEventOf);
  const place = { provider: 'ics', calendarId: 'feed', updated: NOW } as const;
  // Twelve characters hold a one-letter id with its day, "s#2025-03-10"; sorting makes the order
  // of the two sources irrelevant.
  return [...feed.events, ...eventsSeenBefore(feed, lastSeen, place)]
    .map(({ externalId, start }) => `${externalId.slice(0, 12)} at ${start.slice(5, 13)}`)
    .sort();
}

/**
 * The day goes straight into the date, so it needs two digits.
 */
const single = (uid: string, day: number, ...more: string[]) => [
  `UID:${uid}`,
  `DTSTART:202503${day}T070000Z`,
  ...more,
];
const series = single('s', 10, 'RRULE:FREQ=DAILY;COUNT=3');
const moved = (start: string) => ['UID:s', 'RECURRENCE-ID:20250311T070000Z', `DTSTART:${start}`];

// In the last case the 12th stays away: EXDATE removes it, and the unreadable entry stands only
// for the occurrence of the 11th, last seen at 19:00.
test.each<[string, string[][], string[][], string[]]>([
  [
    'of a single event stands for that one alone',
    [single('a', 10), single('b', 11), single('c', 12)],
    [single('a', 10), ['UID:b', 'DTSTART:soon']],
    ['a at 03-10T07', 'b at 03-11T07'],
  ],
  [
    'of several with one id stands for those that are not there',
    [single('a', 10), single('a', 11)],
    [single('a', 10), ['UID:a']],
    ['a#2025-03-10 at 03-10T07', 'a#2025-03-11 at 03-11T07'],
  ],
  [
    'of a series stands for all of it',
    [series],
    [single('s', 10, 'RRULE:FREQ=DAILY;BYEASTER=1')],
    ['s#2025-03-10 at 03-10T07', 's#2025-03-11 at 03-11T07', 's#2025-03-12 at 03-12T07'],
  ],
  [
    'of an occurrence leaves that where it was moved to',
    [series, moved('20250311T190000Z')],
    [[...series, 'EXDATE:20250312T070000Z'], moved('soon')],
    ['s#2025-03-10 at 03-10T07', 's#2025-03-11 at 03-11T19'],
  ],
])('an entry that can’t be read any more %s', (_what, before, after, expected) => {
  expect(known(before, after)).toEqual(expected);
});

// A single event of 2014 is too old to matter, but a series from then with an unreadable rule may
// still reach the window; one that starts in 2026 can't. Empty DTEND and DURATION leave the entry
// readable.
test.each([
  [['SUMMARY:Ask the office'], [true]],
  [single('a', 10, 'DTEND:soon'), [true]],
  [['UID:a', 'DTSTART:20140310T070000Z', 'DTEND:soon'], [false]],
  [['UID:a', 'DTSTART:20140310T070000Z', 'RRULE:FREQ=SECONDLY'], [true]],
  [['UID:a', 'DTSTART:20260310T070000Z', 'RRULE:FREQ=SECONDLY'], [false]],
  [['UID:a', 'DTSTART:20140310T070000Z', 'DTEND:', 'DURATION:'], []],
])('whether %j is missed in the window', (entry, expected) => {
  expect(feedOf(entry).unreadable.map(({ isNear }) => isNear)).toEqual(expected);
});
