/*
 * Pins the exact wording of dates, spans, ages and number frames. The results depend on the zone
 * of the process: the first cases expect Chicago time, and the Seattle group switches to Boston
 * for its own duration. Instants are built from local times with a fixed offset, so each input
 * reads like the clock it stands for. Underscores in the expected texts mark the places where a
 * line must not break.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { dayTime, longDate, relative, time } from './dates';
import { formatNumberFrame } from './number-frame';
import {
  dayTimeThere,
  entrySpan,
  entrySpanUnder,
  eventSpan,
  shiftSpan,
  shiftTimeSpan,
} from './spans';

// Chicago, before its clocks change on March 9.
const at = (local: string) => new Date(`${local}:00-06:00`).toISOString();
/** The no-break spaces that hold times and spans together, made visible. */
const shown = (text: string) => text.replaceAll('\u00a0', '_');

const start = at('2025-03-03T19:00');
const end = at('2025-03-04T07:00');

it('writes dates and times in the phone’s zone', () => {
  // Only the time is held together; between weekday, date and time a line may break.
  expect(shown(dayTime(start))).toBe('Mon, Mar 3, 7:00_PM');
  // The year appears only when the date beside it lies in another one: December 2025 leaves it
  // out, January 2026 brings it in.
  expect(shown(dayTime(start, '2025-12-31'))).toBe('Mon, Mar 3, 7:00_PM');
  expect(shown(dayTime(start, '2026-01-01'))).toBe('Mon, Mar 3, 2025, 7:00_PM');
  expect(longDate(start)).toBe('March 3, 2025');
  expect([at('2025-03-03T00:05'), at('2025-03-03T12:00')].map(time).map(shown)).toEqual([
    '12:05_AM',
    '12:00_PM',
  ]);
});

// The mark counts the days from start to end, but an end at midnight sharp still belongs to the
// day it closes: 12:00 AM has no mark, 12:01 AM has +1.
it.each([
  ['2025-03-04T07:00', 'Mon, Mar 3, 7:00_PM_– 7:00_AM_+1'],
  ['2025-03-04T00:00', 'Mon, Mar 3, 7:00_PM_– 12:00_AM'],
  ['2025-03-04T00:01', 'Mon, Mar 3, 7:00_PM_– 12:01_AM_+1'],
  ['2025-03-05T19:00', 'Mon, Mar 3, 7:00_PM_– 7:00_PM_+2'],
])('writes a shift that ends %s as %s', (ends, text) => {
  expect(shown(shiftSpan(start, at(ends)))).toBe(text);
});

describe('spans of the calendar', () => {
  const event = {
    provider: 'google',
    externalId: 'e1',
    calendarId: 'c1',
    title: 'Night shift',
    start,
    end,
    allDay: false,
    status: 'confirmed',
    updated: start,
  } as const;
  // The end is exclusive, so the last day named is December 31, and the year written is 2024, not
  // that of the end.
  const newYear = { startDate: '2024-12-30', endDateExclusive: '2025-01-01' };

  it('names the days of an all-day event, less the day that only ends it', () => {
    expect(shown(eventSpan(event))).toBe('Mon, Mar 3, 7:00_PM_– 7:00_AM_+1');
    const days = eventSpan({ ...event, allDay: true, dates: newYear });
    expect(shown(days)).toBe('Dec_30_– Dec_31,_2024');
  });

  it('drops the date under the day on which an entry starts', () => {
    const night = { start, end, from: '2025-03-03', to: '2025-03-03' };
    // Here `to` is itself the last day, unlike the exclusive end of an event, so March 5 is named.
    const block = { ...night, to: '2025-03-05', allDay: true };
    expect(entrySpanUnder(night, '2025-03-03')).toBe(shiftTimeSpan(start, end));
    expect(entrySpanUnder(night, '2025-03-04')).toBe(shiftSpan(start, end));
    expect(shown(entrySpanUnder(block, '2025-03-03'))).toBe('All_day_· Mar_3_– Mar_5,_2025');
    expect(shown(entrySpan({ ...block, to: '2025-03-03' }))).toBe('All_day_· Mar_3,_2025');
  });
});

describe('a shift in Seattle, read in Boston', () => {
  // Makes Boston the zone of the phone. It has to be undone afterwards, as other cases count on
  // Chicago.
  beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));
  afterEach(() => void vi.unstubAllEnvs());

  /** In summer time, as the clocks in Seattle show it. */
  const there = (shownThere: string) => new Date(`${shownThere}:00-07:00`).toISOString();
  const zone = 'America/Los_Angeles';

  // Boston is three hours ahead. 23:00 on March 16 in Seattle is 2:00 on March 17 here, so that
  // night gets both dates. Days are counted by the clock there: the evening ending at 23:00 has no
  // +1, though it is 2:00 here.
  it.each([
    [
      'a day',
      ['2026-03-16T07:00', '2026-03-16T17:00', '2026-03-16'],
      '7:00_AM_– 5:00_PM Pacific time (10:00_AM_here)',
    ],
    [
      'a night that begins on the day before there',
      ['2026-03-16T23:00', '2026-03-17T07:00', '2026-03-17'],
      'Mon, Mar 16, 11:00_PM_– 7:00_AM_+1 Pacific time (Tue, Mar 17, 2:00_AM_here)',
    ],
    [
      'an evening that ends after midnight here alone',
      ['2026-03-16T15:00', '2026-03-16T23:00', '2026-03-16'],
      '3:00_PM_– 11:00_PM Pacific time (6:00_PM_here)',
    ],
  ])('names the clock of %s', (_, [starts = '', ends = '', day = ''], text) => {
    const entry = { start: there(starts), end: there(ends), from: day, to: day, zone };
    expect(shown(entrySpanUnder(entry, day))).toBe(text);
    const { start: from, end: to } = entry;
    // The clocks of the two agree, or nobody knows those of the hospital.
    const alike = entrySpanUnder({ ...entry, zone: 'America/Detroit' }, day);
    expect(alike).toBe(shiftTimeSpan(from, to));
    expect(entrySpanUnder({ ...entry, zone: undefined }, day)).toBe(alike);
  });

  it('names it with a single time, and with the year of another one', () => {
    const time = there('2026-03-16T07:00');
    expect(shown(dayTimeThere(time, zone))).toBe('Mon, Mar 16, 7:00_AM Pacific time');
    const entry = { start: time, end: there('2026-03-16T17:00'), from: '', to: '', zone };
    expect(shown(entrySpan(entry, '2027-01-01'))).toMatch(
      /^Mon, Mar 16, 2026, 7:00_AM_– 5:00_PM P/,
    );
  });
});

describe('relative', () => {
  const now = Date.parse(start);
  // Holds the present still at `start`, so that the ages come out exact to the second.
  beforeEach(() => void vi.useFakeTimers({ now }));
  afterEach(() => void vi.useRealTimers());

  // Each unit is rounded from the one before: 29 seconds give 0 minutes and 30 give 1; 89 minutes
  // give 1 hour and 90 give 2; 23.5 hours become 24 and so 1 day. A time still to come counts as
  // "just now".
  it.each([
    [-3_600, 'just now'],
    [29, 'just now'],
    [30, '1m ago'],
    [59 * 60 + 29, '59m ago'],
    [59 * 60 + 30, '1h ago'],
    [89 * 60, '1h ago'],
    [90 * 60, '2h ago'],
    [23.5 * 3_600, '1d ago'],
    [36 * 3_600, '2d ago'],
  ])('writes %s seconds ago as %s', (seconds, text) => {
    expect(relative(new Date(now - seconds * 1000).toISOString())).toBe(text);
  });

  it('knows what never was', () => {
    expect(relative(null)).toBe('never');
  });
});

// Counts are rounded to whole numbers, and money comes in cents. An amount that rounds to zero,
// such as −0.4 cents, must lose its minus sign.
it.each([
  ['count', 1234.4, '1,234'],
  ['count', 1234567, '1,234,567'],
  ['count', -1000, '-1,000'],
  ['money', 123456, '$1,234.56'],
  ['money', -5, '-$0.05'],
  ['money', -0.4, '$0.00'],
] as const)('writes the %s %s as %s', (format, value, text) => {
  expect(formatNumberFrame(format, value)).toBe(text);
});
