/*
 * Checks the limits on a source's own fields, and how all-day events of Google and Outlook become
 * date ranges without shifting by a day.
 */
import { expect, test } from 'vitest';
import { boundedRaw, googleAllDayRange, graphAllDayRange } from './event-fields';

test('keeps little of a source’s own fields', () => {
  expect(
    boundedRaw({
      accessLevel: ' '.repeat(3),
      attendeeCount: 0,
      categories: [7, '', 'Work', 'w'.repeat(100)],
      color: ` ${'c'.repeat(100)}`,
      organizerSelf: false,
      sequence: Number.NaN,
      patient: 'Ann',
    }),
  ).toEqual({
    attendeeCount: 0,
    categories: ['Work', 'w'.repeat(64)],
    color: ` ${'c'.repeat(63)}`,
    organizerSelf: false,
  });
  // Eight long texts don't fit; what comes after them does.
  const categories = Array.from({ length: 10 }, () => 'w'.repeat(64));
  // A value that makes the JSON too long is dropped whole, and the keys after it are still tried.
  expect(boundedRaw({ categories, timeZone: 'UTC' })).toEqual({ timeZone: 'UTC' });
  expect(boundedRaw({ color: '', patient: 'Ann' })).toBeUndefined();
});

const MAY_DAY = { startDate: '2024-05-01', endDateExclusive: '2024-05-02' };

test('a whole day of Google has no hours', () => {
  const date = '2024-05-01';
  expect(googleAllDayRange({ date }, { date })).toEqual(MAY_DAY);
  expect(googleAllDayRange({ date }, null)).toEqual(MAY_DAY);
  expect(googleAllDayRange({ date, dateTime: '2024-05-01T00:00:00Z' }, { date })).toBeUndefined();
});

// A time of 00:00:00 keeps its written date, as Honolulu would turn it into 30 April. 22:00 UTC is
// midnight in Berlin, and 10:00 UTC is midnight in Honolulu. With no zone, twelve hours are added:
// 05:00 becomes 17:00, still 1 May.
test.each([
  ['2024-05-01T00:00:00.0000000', 'UTC', 'Pacific/Honolulu'],
  ['2024-04-30T22:00:00.0000000', 'UTC', 'Europe/Berlin'],
  ['2024-04-30T22:00:00.0000000', 'UTC', 'W. Europe Standard Time'],
  ['2024-05-01T10:00:00.0000000', 'UTC', 'Pacific/Honolulu'],
  ['2024-05-01T05:00:00.0000000', 'UTC', undefined],
])('a whole day of Outlook, %s %s, is that of its calendar in %s', (dateTime, timeZone, zone) => {
  const start = { dateTime, timeZone };
  const event = { start, end: start, originalStartTimeZone: zone };
  expect(graphAllDayRange({ ...event, isAllDay: true })).toEqual(MAY_DAY);
  expect(graphAllDayRange(event)).toBeUndefined();
});
