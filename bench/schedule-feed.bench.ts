/*
 * Times the reading of calendar feeds of several shapes: many single shifts, daily series, long
 * lists of dates and rules with over a million entries. All of them are variations of the one
 * event text that `event` writes, wrapped by `feed` before anything is measured. Three of the four
 * steps have a budget, and the run fails if one is missed.
 */
import { parseIcsFeed } from '../src/domain/calendar/feeds/parse-feed';
import { atMost, printRatios } from './ratios';

const HOUR_MS = 3_600_000;
const FIRST_SHIFT = Date.parse('2021-01-01T13:00:00.000Z');

/**
 * Turns `2021-01-01T13:00:00.000Z` into `20210101T130000`. Without the Z it counts as local time
 * in the zone that the property names.
 */
function basicTime(time: number): string {
  return new Date(time).toISOString().replace(/[-:]|\.\d+Z/g, '');
}

/** A shift as scheduling systems write it, in some 400 characters. */
function event(n: number): string {
  // Shifts of 12 hours start 18 hours apart, so they never overlap. The last of 2,500 starts on 18
  // February 2026, so only a few reach into the window of `options`.
  const start = FIRST_SHIFT + n * 18 * HOUR_MS;
  return [
    'BEGIN:VEVENT',
    `UID:shift-${n}@schedule.example.com`,
    'DTSTAMP:20260301T120000Z',
    `DTSTART;TZID=America/Chicago:${basicTime(start)}`,
    `DTEND;TZID=America/Chicago:${basicTime(start + 12 * HOUR_MS)}`,
    'SUMMARY:ED Day Shift - Larkspur Regional',
    ' Medical Center',
    'LOCATION:400 Harbour Road\\, Duluth\\, MN',
    'DESCRIPTION:Bring your badge and the parking permit.\\nCall 555-0100 for help.',
    'STATUS:CONFIRMED',
    'TRANSP:OPAQUE',
    'END:VEVENT',
  ].join('\r\n');
}

function feed(events: readonly string[]): string {
  return ['BEGIN:VCALENDAR', 'VERSION:2.0', ...events, 'END:VCALENDAR'].join('\r\n');
}

const shifts = Array.from({ length: 2_500 }, (_, n) => event(n));
const daily = Array.from({ length: 20 }, (_, n) =>
  event(n).replace('STATUS', 'RRULE:FREQ=DAILY\r\nSTATUS'),
);

/** As much as a feed may hold: 2,300 series that list 100 dates each. */
const listed = Array.from({ length: 2_300 }, (_, n) => {
  // Series `n` takes the hours from 100 × n to 100 × n + 99, so no date occurs twice among all
  // 230,000.
  const dates = Array.from({ length: 100 }, (_date, day) =>
    basicTime(FIRST_SHIFT + (100 * n + day) * HOUR_MS),
  );
  return event(n).replace('STATUS', `RDATE:${dates.join(',')}\r\nSTATUS`);
});

/** A hostile feed: one rule that names the same day or month over and over. */
const ruleOf = (list: string, entry: string) =>
  event(0).replace(
    'STATUS',
    `RRULE:FREQ=YEARLY;${list}=${`${entry},`.repeat(1_600_000)}${entry}\r\nSTATUS`,
  );
/**
 * At 1,600,001 entries each, `MO,` makes about 4.8 MB and `1,` about 3.2 MB.
 */
const hostile = [ruleOf('BYDAY', 'MO'), ruleOf('BYMONTH', '1'), ruleOf('BYMONTHDAY', '1')];

const options = {
  calendarId: 'feed',
  window: { from: '2026-02-01T12:00:00.000Z', to: '2026-07-01T12:00:00.000Z' },
  timeZone: 'America/Chicago',
  fetchedAt: '2026-03-03T12:00:00.000Z',
};
const parse = (text: string) => {
  // Without this check, a feed that is turned down early would count as a fast one.
  if (!parseIcsFeed(text, options).ok) throw new Error('The feed was not read');
};

const shiftFeed = feed(shifts);
const dailyFeed = feed(daily);
const listedFeed = feed(listed);
const hostileFeeds = hostile.map((text) => feed([text]));
const json = JSON.stringify(shifts);

printRatios('A schedule feed of 1 MB, against JSON.parse of its text', () => JSON.parse(json), {
  'five years of single shifts': atMost(100, 'about 300 ms', () => parse(shiftFeed)),
  '20 daily series of five years': () => parse(dailyFeed),
  '5 MB of listed dates': atMost(300, 'about a second', () => parse(listedFeed)),
  'three rules of 3 to 5 MB': atMost(900, 'about three seconds', () => hostileFeeds.forEach(parse)),
});
