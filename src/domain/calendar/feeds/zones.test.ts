/*
 * Checks three helpers for reading calendar files: the naming of zones, the turning of wall-clock
 * times into instants, and the recognition and hashing of file text. The first two run through
 * tables of input and expected result, the last through single assertions.
 */
import { expect, test } from 'vitest';
import { wallClockToInstant, zoneOffsetMs } from '../../dates/zone-instants';
import { icsContentHash, looksLikeICalendar } from './feed-text';
import { ianaZoneFor } from './zone-names';

// The offset in front is dropped only for display names, so "(UTC-05:00) Eastern Standard Time"
// finds nothing. Three trailing path pieces are tried before two, which keeps
// "America/Argentina/Buenos_Aires" whole.
test.each([
  ['America/Chicago', 'America/Chicago'],
  ['"Central Standard Time"', 'America/Chicago'],
  ['central standard time', 'America/Chicago'],
  ['(UTC-06:00) Central Time (US & Canada)', 'America/Chicago'],
  ['(GMT-06:00) central time (us & canada)', 'America/Chicago'],
  ['(GMT-06.00) Central Time (US & Canada)', 'America/Chicago'],
  ['/example.org/20240101/America/Argentina/Buenos_Aires', 'America/Argentina/Buenos_Aires'],
  ['/example.org/America/New_York', 'America/New_York'],
  ['(UTC-05:00) Eastern Standard Time', undefined],
  ['Chicago', undefined],
  ['constructor', undefined],
  [' ', undefined],
  [undefined, undefined],
])('the zone "%s" is %s', (name, zone) => {
  expect(ianaZoneFor(name)).toBe(zone);
});

// Skipped and doubled times both take the offset from before the change: 02:30 in New York on 9
// March counts as UTC-5 and gives 07:30.
test.each([
  ['2025-03-09T02:30', 'America/New_York', '2025-03-09T07:30', 'skipped'],
  ['2025-11-02T01:30', 'America/New_York', '2025-11-02T05:30', 'there twice'],
  ['2025-03-30T02:30', 'Europe/Berlin', '2025-03-30T01:30', 'skipped'],
  ['2025-10-26T02:30', 'Europe/Berlin', '2025-10-26T00:30', 'there twice'],
  // 13 hours ahead of UTC before the change, and 12 after it.
  ['2025-04-06T02:30', 'Pacific/Auckland', '2025-04-05T13:30', 'there twice'],
  ['2025-04-06T03:30', 'Pacific/Auckland', '2025-04-05T15:30', 'there once'],
  ['2025-09-28T02:30', 'Pacific/Auckland', '2025-09-27T14:30', 'skipped'],
  ['2025-07-01T00:00', 'America/Chicago', '2025-07-01T05:00', 'there once'],
])('%s in %s is %s UTC (%s)', (wall, zone, instant) => {
  // The Z only turns the wall clock into a number, as if it were UTC; the zone's offset comes in
  // through the callback.
  const found = wallClockToInstant(Date.parse(`${wall}Z`), (at) => zoneOffsetMs(at, zone));
  expect(new Date(found).toISOString().slice(0, 16)).toBe(instant);
});

test('tells a calendar file from others, and gives each text a lasting hash', () => {
  expect(looksLikeICalendar('\uFEFF\r\n\n begin:vcalendar\r\n')).toBe(true);
  expect(looksLikeICalendar('BEGIN:VCALENDARX')).toBe(false);
  // A fixed value, so that a change to the hash shows up here.
  expect(icsContentHash('abc')).toBe('11f9f91ac18c8d');
  expect(icsContentHash('')).toMatch(/^[0-9a-f]{14}$/);
});
