/*
 * Feeds feeds of extreme size or cost to `parseIcsFeed` and checks that it comes back with a
 * sensible result. `many` makes the repeated parts and `parse` joins them into one calendar with a
 * five-month window. Where the work is more than the parser will do, the result is still `ok` and
 * says `truncated`; `skipped` stays for events that can't be read. Most of the texts stay just
 * under the size that is refused outright, so that the reading itself is put to the test.
 */
import { expect, test } from 'vitest';
import { parseIcsFeed } from './parse-feed';

// Each of these once took minutes or all memory somewhere. Here they end long before the test's
// time limit.

const parse = (...lines: string[]) =>
  parseIcsFeed(['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR'].join('\n'), {
    calendarId: 'feed',
    window: { from: '2025-02-15T12:00:00.000Z', to: '2025-07-15T12:00:00.000Z' },
    timeZone: 'America/Chicago',
    fetchedAt: '2025-03-01T12:00:00.000Z',
  });
const many = (count: number, make: (n: number) => string) =>
  Array.from({ length: count }, (_, n) => make(n));

test('60,000 endless series', () => {
  // The window has 150 days, so one such series has about 3,600 occurrences in it. The second one
  // already goes beyond the 5,000 events expected below.
  const series = (n: number) =>
    `BEGIN:VEVENT\nUID:${n}\nDTSTART:20250101T000000\nRRULE:FREQ=HOURLY\nEND:VEVENT`;
  const result = parse(...many(60_000, series));
  expect(result).toMatchObject({ ok: true, value: { truncated: true, skipped: 0 } });
  expect(result.ok && result.value.events.length).toBe(5_000);
});

test('texts of megabytes', () => {
  // Four texts of 1.2 million make 4.8 million characters, which still must be read and not
  // refused as too large.
  const long = 'x'.repeat(1_200_000);
  const result = parse(
    `X-WR-CALNAME:${long}`,
    'BEGIN:VEVENT\nUID:a\nDTSTART:20250301T070000Z',
    ...['SUMMARY', 'LOCATION', 'DESCRIPTION'].map((name) => `${name}:${long}`),
    'END:VEVENT',
  );
  const cut = 'x'.repeat(1_000);
  expect(result).toMatchObject({
    value: { calendarName: cut, events: [{ title: cut, location: cut, description: cut }] },
  });
});

test('six series of hours whose texts are as long as can be', () => {
  // 990 characters stay below the cut at 1,000, so each event carries 2,970 of text. A limit of
  // 5,000 events alone would let through almost 15 million characters; 2.5 million hold some 840
  // events.
  const text = 'x'.repeat(990);
  const series = (n: number) =>
    `BEGIN:VEVENT\nUID:${n}\nDTSTART:20250101T000000\nRRULE:FREQ=HOURLY
SUMMARY:${text}\nLOCATION:${text}\nDESCRIPTION:${text}\nEND:VEVENT`;
  const result = parse(...many(6, series));
  expect(result).toMatchObject({ ok: true, value: { truncated: true, skipped: 0 } });
  const events = result.ok ? result.value.events : [];
  expect(events.length).toBeGreaterThan(600);
  expect(JSON.stringify(events).length).toBeLessThan(2_500_000);
});

test('40,000 time zones that nobody knows', () => {
  // Each name is new, so no remembered zone helps. After 100 unknown names the zone reader stops
  // asking, and the times count as the phone's, which is why nothing is skipped.
  const result = parse(
    ...many(
      40_000,
      (n) => `BEGIN:VEVENT\nUID:${n}\nDTSTART;TZID=Mars/${n}:20250301T070000\nEND:VEVENT`,
    ),
  );
  expect(result).toMatchObject({ value: { truncated: true, skipped: 0 } });
});

/**
 * Each date takes 16 characters with its comma, 4.3 million in all. Some are no days, such as
 * 20251032.
 */
const dates = many(270_000, (n) => `2025${1001 + (n % 200)}T${100_000 + (n % 50)}`).join(',');

test('a series that lists 270,000 dates', () => {
  // The list costs 50 steps a date, 13.5 million, taken off before any date is read. So the budget
  // ends it, not the impossible days in it.
  const lines = ['BEGIN:VEVENT\nUID:a\nDTSTART:20250301T070000Z', `RDATE:${dates}`, 'END:VEVENT'];
  expect(parse(...lines)).toMatchObject({ value: { truncated: true, skipped: 0 } });
});

test.each([
  ['lists 18,000 changes of its clocks', [`RDATE:${dates.slice(0, 300_000)}`], false],
  ['lists 270,000 changes', [`RDATE:${dates}`], true],
  ['has 20,000 rules', many(20_000, () => 'RRULE:FREQ=YEARLY;BYDAY=MO'), true],
])('5,000 events in a time zone that %s', (_what, rules, truncated) => {
  // The first 300,000 characters hold 18,750 dates, which the budget can bear. When it can't, the
  // zone is given up but not the events: they fall back to the phone's zone, and all 5,000 remain.
  const clocks = 'DTSTART:20200101T000000\nTZOFFSETFROM:-0500\nTZOFFSETTO:-0600';
  const result = parse(
    'BEGIN:VTIMEZONE\nTZID:x',
    ...rules.map((rule) => `BEGIN:STANDARD\n${clocks}\n${rule}\nEND:STANDARD`),
    'END:VTIMEZONE',
    ...many(5_000, (n) => `BEGIN:VEVENT\nUID:${n}\nDTSTART;TZID=x:20250301T070000\nEND:VEVENT`),
  );
  expect(result).toMatchObject({ value: { truncated } });
  expect(result.ok && result.value.events.length).toBe(5_000);
});

test('350,000 components within each other', () => {
  expect(parse('BEGIN:A\n'.repeat(350_000))).toEqual({ ok: false, error: 'malformed' });
  // These are closed properly, so they must be read to the end, 250,000 levels deep.
  const nested = ['BEGIN:A\n'.repeat(250_000), 'END:A\n'.repeat(250_000)].map((text) =>
    text.trim(),
  );
  expect(parse(...nested)).toMatchObject({ value: { events: [] } });
});

test('10,000 copies of a series, and 30,000 events in place of its occurrences', () => {
  const start = 'UID:a\nDTSTART:20250301T070000Z';
  // Comparing each copy with each replacement would take 300 million steps.
  const result = parse(
    ...many(10_000, () => `BEGIN:VEVENT\n${start}\nRRULE:FREQ=DAILY\nEND:VEVENT`),
    ...many(30_000, () => `BEGIN:VEVENT\n${start}\nRECURRENCE-ID:20250301T070000Z\nEND:VEVENT`),
  );
  expect(result).toMatchObject({ value: { truncated: true } });
});

const HOURS = many(24, String).join(',');

test.each([
  ['names one day a million times', 1, `FREQ=YEARLY;BYDAY=${'MO,'.repeat(1_500_000)}MO`, false],
  ['names one month', 1, `FREQ=YEARLY;BYMONTH=${'1,'.repeat(2_000_000)}1`, false],
  ['names one day of the month', 1, `FREQ=YEARLY;BYMONTHDAY=${'1,'.repeat(2_000_000)}1`, false],
  ['is there 170,000 times', 1, many(170_000, () => 'FREQ=YEARLY;BYDAY=MO').join('\nRRULE:'), true],
  ['picks one of 72 times a day', 5_000, `BYHOUR=${HOURS};BYMINUTE=0,20,40;BYSETPOS=1`, true],
  ['has 72 times a day', 5_000, `BYHOUR=${HOURS};BYMINUTE=0,20,40`, true],
])('a rule that %s', (_what, count, rule, truncated) => {
  // Rows without a frequency become daily rules. From 1980 to the window they pass some 16,400
  // days, at 72 times a day about 1.2 million for each series.
  const written = rule.startsWith('FREQ') ? rule : `FREQ=DAILY;${rule}`;
  const result = parse(
    ...many(
      count,
      (n) => `BEGIN:VEVENT\nUID:${n}\nDTSTART:19800301T070000Z\nRRULE:${written}\nEND:VEVENT`,
    ),
  );
  expect(result).toMatchObject({ value: { truncated, skipped: 0 } });
});

test('lines made of quotation marks, colons or blanks', () => {
  for (const piece of ['"', ':', ' ', ';', ';TZID="', '\\']) {
    // Three values of 1.5 million stay below the size limit. A pattern that starts anew at each
    // character would need time that grows with the square of the length.
    const value = piece.repeat(Math.floor(1_500_000 / piece.length));
    const event = `BEGIN:VEVENT\nDTSTART;X=${value}\nSUMMARY:${value}\nCATEGORIES:${value}\nEND:VEVENT`;
    expect(parse(event)).toMatchObject({ value: { events: [], skipped: 1 } });
  }
});
