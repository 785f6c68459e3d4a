/*
 * Checks how workLocationTimes groups assignments by place, joins them into stays and counts the
 * days so far and those scheduled, and which warnings follow. Most tests go through block and
 * timeOf, which keep all work at one hospital and pass the current day explicitly, so results
 * don't hang on the clock. The last two call workLocationTimes directly, as they need several
 * hospitals or a tax home.
 */
import { expect, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { assignmentOf, hospitalOf } from '../shifts/test-records';
import {
  isLocationOverOneYear,
  levelForDays,
  locationTimeDetail,
  monthsText,
  workLocationTimes,
} from './one-year-rule';

const mercy = hospitalOf('mercy', { name: 'Mercy', location: 'Duluth, MN' });

/**
 * The start date doubles as the assignment's id, which is why the expected assignmentIds are
 * dates. Blocks in one test therefore need different start dates.
 */
const block = (startDate: string, endDate: string, fields: Partial<Assignment> = {}) =>
  assignmentOf(startDate, { hospitalId: 'mercy', startDate, endDate, ...fields });

/** The only location of the assignments. */
const timeOf = (assignments: Assignment[], today: string) => {
  // Holds one entry, or none when no stay counts on that day; timeOf then returns undefined.
  const times = workLocationTimes({ assignments, hospitals: [mercy] }, today);
  expect(times.length).toBeLessThan(2);
  return times[0];
};

test.each([
  [30, '0.9 months', 'ok'],
  [273, '8.9 months', 'ok'],
  [274, '9.0 months', 'nine_months'],
  [335, '11.0 months', 'eleven_months'],
  [364, '11.9 months', 'eleven_months'],
  [365, '12.0 months', 'one_year'],
])('%i days are %s', (days, text, level) => {
  // Months are cut to a tenth, never rounded up: 273 × 120 / 365 is 89.75, so 8.9, while 274 gives
  // 90.08, so 9.0. Text and level thus change on the same day.
  expect(monthsText(days)).toBe(text);
  expect(levelForDays(days)).toBe(level);
});

test('blocks that follow each other or overlap are one stay, and breaks don’t count', () => {
  // The blocks are out of order on purpose. January 15 to 20 lies within the first block and adds
  // no days, and February 1 follows January 31 directly, so these three make one stay of 41 days.
  // The block that ends before it starts is dropped. Of June only 10 days have passed by the 10th,
  // but all 30 are scheduled.
  const time = timeOf(
    [
      block('2026-06-01', '2026-06-30'),
      block('2026-01-01', '2026-01-31'),
      block('2026-02-01', '2026-02-10'),
      block('2026-01-15', '2026-01-20'),
      block('2026-05-05', '2026-05-01'),
    ],
    '2026-06-10',
  );
  expect(time).toMatchObject({
    key: 'place:duluth mn',
    label: 'Mercy (Duluth, MN)',
    assignmentIds: ['2026-01-01', '2026-01-15', '2026-02-01', '2026-06-01'],
    firstDay: '2026-01-01',
    expectedLastDay: '2026-06-30',
    elapsedDays: 31 + 10 + 10,
    expectedDays: 31 + 10 + 30,
    level: 'ok',
    warnings: [],
  });
  expect(locationTimeDetail(time!)).toBe(
    '1.6 months so far · 2.3 months scheduled · 4 assignments',
  );
});

test('a year between two stays begins the count afresh, once the next one is the latest', () => {
  const first = block('2025-03-01', '2026-07-31');
  const next = (daysOff: number) => {
    // The count is of full days between the stays, so the next one starts a day later than that:
    // 364 days off after July 31, 2026, lead to July 31, 2027, and 365 to August 1.
    const from = addDays('2026-07-31', daysOff + 1);
    return block(from, addDays(from, 13));
  };
  const counted = (later: Assignment, today: string) => timeOf([first, later], today)?.firstDay;
  expect(counted(next(364), '2027-08-10')).toBe('2025-03-01');
  expect(counted(next(365), '2027-08-10')).toBe('2027-08-01');
  // A booking ahead doesn't hide the stay under way, nor the one that has just ended.
  expect(counted(next(400), '2026-01-01')).toBe('2025-03-01');
  expect(counted(next(400), '2027-07-31')).toBe('2025-03-01');
  // By now 365 full days have passed since July 31, 2026, so the old stay gives way to the booked
  // one, though that hasn't begun. A day earlier it was 364.
  expect(counted(next(400), '2027-08-01')).toBe('2027-09-05');
  expect(timeOf([first], '2027-07-31')?.expectedDays).toBe(518);
  // With no later stay to take over, the place drops out altogether.
  expect(timeOf([first], '2027-08-01')).toBeUndefined();
});

test('warnings follow the days so far and those scheduled', () => {
  const begins = (startDate: string, endDate: string, today: string) =>
    timeOf([block(startDate, endDate)], today)!;
  // October 10 is day 283, which is 9.3 months and brings the nine-month advice. All 455 scheduled
  // days are over a year, which adds the second warning.
  const [nine, scheduled] = begins('2026-01-01', '2027-03-31', '2026-10-10').warnings;
  expect(nine).toMatch(/^Mercy \(Duluth, MN\): 9\.3 months so far\. Plan when this stay ends/);
  expect(scheduled).toMatch(/scheduled assignments through Mar 31, 2027 .* to 14\.9 months\./);

  // Only more than a year is too long, also in one with February 29.
  for (const year of [2026, 2028]) {
    // 365 days, or 366 in 2028, reach the level one_year without being over a year, so the advice
    // is still that of eleven months.
    const whole = begins(`${year}-01-01`, `${year}-12-31`, `${year}-12-31`);
    expect(whole.level).toBe('one_year');
    expect(whole.warnings).toEqual([expect.stringContaining('You are close to one year')]);
    expect(isLocationOverOneYear(whole)).toBe(false);

    // One day more, 366 or 367 days, is over the limit. The level is one_year already, so no
    // separate warning about scheduled days is added.
    const longer = begins(`${year}-01-01`, `${year + 1}-01-01`, `${year + 1}-01-01`);
    expect(longer.warnings).toEqual([expect.stringContaining('has reached one year')]);
    expect(isLocationOverOneYear(longer)).toBe(true);
  }
});

test('short stays that go on for over a year may count as one job', () => {
  /** Stays of so many days, one every few months from January 5, 2025. */
  const every = (months: number, count: number, days: number) =>
    Array.from({ length: count }, (_, i) => {
      // Months are counted from zero and carried into the next year: with one a month, i = 13
      // gives 2026-02-05.
      const from = `${2025 + Math.floor((i * months) / 12)}-${String(((i * months) % 12) + 1).padStart(2, '0')}-05`;
      return block(from, addDays(from, days - 1));
    });
  const warningsOf = (assignments: Assignment[]) => timeOf(assignments, '2026-06-30')!.warnings;
  // Twelve monthly weeks span January 5 to December 11, 2025, less than a year. With 24 the span
  // passes a year, and each year has 84 days, over the 35 that make a place regular.
  expect(warningsOf(every(1, 12, 7))).toEqual([]);
  expect(warningsOf(every(1, 24, 7))).toEqual([
    'Mercy (Duluth, MN): your assignments here run from Jan 5, 2025 to Dec 11, 2026. Together they may count as one indefinite job, and travel costs here may then not be deductible. Talk to a tax professional.',
  ]);
  // Two weeks twice a year are no regular workplace, and seven months off end what was before.
  expect(warningsOf(every(6, 4, 14))).toEqual([]);
  // Between these stays lie 233 days off, more than the 213 that part one series from the next, so
  // no series spans a year.
  expect(warningsOf(every(9, 3, 40))).toEqual([]);
});

test('a stay still ahead takes nothing off the months so far', () => {
  // On April 10 the July stay hasn't begun. It has to be left out of the elapsed days, since
  // cutting it off at today would make it end before it starts.
  const stays = [block('2026-01-01', '2026-03-31'), block('2026-07-01', '2026-07-31')];
  expect(timeOf(stays, '2026-04-10')).toMatchObject({ elapsedDays: 90, expectedDays: 121 });
});

test.each<[string, Partial<Hospital>, Partial<Hospital>, boolean]>([
  [
    'the state in the text or beside it',
    { location: 'Austin, TX' },
    { location: 'Austin', state: 'TX' },
    true,
  ],
  ['accents and signs', { location: 'Cañon City - CO' }, { location: 'canon city, co' }, true],
  [
    'two towns of one name',
    { location: 'Springfield', state: 'IL' },
    { location: 'Springfield', state: 'MO' },
    false,
  ],
  ['two hospitals without a town', { state: 'TX' }, { state: 'TX' }, false],
])('%s: one place or two', (_case, one, other, isOnePlace) => {
  // Places are compared by their folded words, with the state added if the location lacks it:
  // "Austin" with TX becomes "austin tx", as does "Austin, TX". Without a town the hospital's own
  // id is the key, so a shared state alone joins nothing.
  const hospitals = [hospitalOf('a', one), hospitalOf('b', other)];
  const assignments = ['a', 'b'].map((id) => assignmentOf(id, { hospitalId: id }));
  const times = workLocationTimes({ assignments, hospitals }, '2026-03-10');
  expect(times.map(({ hospitalIds }) => hospitalIds)).toEqual(
    isOnePlace ? [['a', 'b']] : [['a'], ['b']],
  );
});

test('only work away from home counts, or that may be', () => {
  const hospitals = [hospitalOf('near', { state: 'TX' }), hospitalOf('unknown')];
  // Two assignments share the hospital in the home state, and just the one marked as away counts,
  // so the choice is made for each assignment, not for each hospital. A hospital without a state,
  // or one that isn't in the records, can't be shown to be at home and stays in.
  const assignments = [
    assignmentOf('near', { hospitalId: 'near' }),
    assignmentOf('marked', { hospitalId: 'near', awayFromTaxHome: true }),
    assignmentOf('unknown', { hospitalId: 'unknown' }),
    assignmentOf('gone', { hospitalId: 'gone' }),
  ];
  const records = { assignments, hospitals, taxHome: { state: 'TX' as const } };
  const times = workLocationTimes(records, '2026-03-10');
  expect(times.map(({ assignmentIds }) => assignmentIds)).toEqual([
    ['marked'],
    ['unknown'],
    ['gone'],
  ]);
  expect(times.at(-1)).toMatchObject({ key: 'hospital:gone', label: 'Unknown hospital' });
});
