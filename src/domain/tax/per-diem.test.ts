/*
 * Checks how a place and a date lead to a daily meal allowance and how an assignment's days add up
 * to a total. The place finds a locality, the date finds the fiscal year's rates, and the summary
 * turns both into cents and a label. Amounts are whole cents, and the last tests cover the choice
 * between overlapping assignments and the caption.
 */
import { expect, test } from 'vitest';
import type { PerDiemSettings } from '../records/assignment';
import { assignmentOf, hospitalOf } from '../shifts/test-records';
import { findGsaLocality, mieBreakdown, perDiemRate } from './gsa-rates';
import { gsaRatesCaption, perDiemDaysLabel, perDiemForDate, perDiemSummary } from './per-diem';

const on: PerDiemSettings = { enabled: true };
const seattle = { location: 'Seattle, WA' };

// A city counts only in its own place in the address and with its state: "Boston" within a
// clinic's name does not make Lowell match. Two cities in one line, or a state alone, find
// nothing.
test.each([
  [{ location: '1 Main St, Brooklyn, NY' }, 'New York City, NY'],
  [{ location: 'New York, NY 10016, USA' }, 'New York City, NY'],
  [{ location: 'New York City', state: 'NY' }, 'New York City, NY'],
  [{ location: '1 Main St\nNew York, NY 10016\nUnited States' }, 'New York City, NY'],
  [{ location: 'Seattle', state: 'WA' }, 'Seattle, WA'],
  [{ location: 'Seattle, WA, Tower B' }, 'Seattle, WA'],
  [{ location: 'Washington, D.C.' }, 'Washington, DC'],
  [{ location: 'Boston Heights Clinic, Lowell, MA' }, undefined],
  [{ location: 'Aurora, IL' }, undefined],
  [{ location: 'Los Angeles or San Diego, CA' }, undefined],
  [{ state: 'WA' }, undefined],
] as const)('%o is %s', (place, label) => {
  expect(findGsaLocality(place)?.label).toBe(label);
});

// Fiscal years begin on October 1, so 2026-09-30 still belongs to FY2026. 2027-10-01 opens FY2028,
// which has no rates of its own and takes those of FY2027.
test.each([
  ['2026-09-30', 9200, 'GSA · Seattle, WA'],
  ['2027-10-01', 9200, 'GSA · Seattle, WA (FY2027 rates, latest published)'],
  ['2024-05-01', 9200, 'GSA · Seattle, WA (FY2026 rates, latest published)'],
])('on %s a day is %i, by %s', (date, dailyMieCents, label) => {
  expect(perDiemRate(on, seattle, date)).toMatchObject({ dailyMieCents, label, source: 'gsa' });
});

test('a day is split into its meals', () => {
  // Object.values follows the order of the keys, so that order is checked along with the amounts.
  // The parts must add up to the day: 1176 + 1397 + 2059 + 368 = 5000, even after rounding.
  expect(Object.values(mieBreakdown(8000))).toEqual([2000, 2200, 3300, 500]);
  expect(Object.values(mieBreakdown(5000))).toEqual([1176, 1397, 2059, 368]);
});

// Worked out by hand: a full day at the standard rate is $68.00, a travel day $51.00.
test.each<[string, string, string, PerDiemSettings, [string, string] | undefined, number, string]>([
  ['one day', '2026-03-02', '2026-03-02', on, undefined, 5100, '1 travel day at 75%'],
  [
    'two fiscal years',
    '2026-09-28',
    '2026-10-03',
    on,
    undefined,
    37_400,
    '4 full days + 2 travel days at 75%',
  ],
  [
    // 25 days of 31: 24 × 68.00 + 51.00, less 25/31 of ten breakfasts at 16.00.
    'a year that ends within',
    '2026-12-07',
    '2027-01-06',
    { enabled: true, providedMeals: { breakfast: 10 } },
    ['2026-01-01', '2026-12-31'],
    168_300 - 12_903,
    '24 full days + 1 travel day at 75%',
  ],
  [
    'all the days that there are',
    '0001-01-01',
    '9999-12-31',
    { enabled: true, dailyMieCents: 100 },
    undefined,
    3_652_057 * 100 + 2 * 75,
    '3652057 full days + 2 travel days at 75%',
  ],
  [
    'a rate of one’s own',
    '2026-03-02',
    '2026-03-04',
    { enabled: true, dailyMieCents: 5001 },
    undefined,
    // 3750.75 a travel day.
    5001 + 2 * 3751,
    '1 full day + 2 travel days at 75%',
  ],
  [
    'more meals than money',
    '2026-03-02',
    '2026-03-03',
    { enabled: true, providedMeals: { dinner: 9 } },
    undefined,
    0,
    '2 travel days at 75%',
  ],
])('%s', (_name, startDate, endDate, perDiem, cut, totalCents, label) => {
  // Without a cut the whole assignment counts. Six days over October 1 make two segments of 2 ×
  // 6800 + 5100 = 18,700 each, together 37,400. A one-day assignment starts and ends on the same
  // date, which counts as one travel day.
  const period = cut && { from: cut[0], to: cut[1] };
  const summary = perDiemSummary({ perDiem, startDate, endDate }, undefined, period);
  expect(summary?.totalCents).toBe(totalCents);
  expect(summary && perDiemDaysLabel(summary)).toBe(label);
});

test('without an allowance or without days there is none', () => {
  const days = { startDate: '2026-03-02', endDate: '2026-03-04' };
  expect(perDiemSummary({ ...days, perDiem: { enabled: false } })).toBeNull();
  expect(
    perDiemSummary({ perDiem: on, startDate: '2026-03-04', endDate: '2026-03-02' }),
  ).toBeNull();
  // The period begins after the assignment ends, so the clipped range runs backwards and gives
  // null, not a total of 0.
  const year = { from: '2027-01-01', to: '2027-12-31' };
  expect(perDiemSummary({ ...days, perDiem: on }, undefined, year)).toBeNull();
});

// "off" comes first in the list but has no allowance enabled, so the search passes over it. The
// order of the list decides between the other two.
test('on one date the first assignment earns it', () => {
  const assignments = [
    assignmentOf('off'),
    assignmentOf('first', { perDiem: { enabled: true, dailyMieCents: 8000 } }),
    assignmentOf('second', { perDiem: on }),
  ];
  const hospitals = [hospitalOf('alder', seattle)];
  expect(perDiemForDate('2026-03-31', assignments, hospitals)).toMatchObject({
    assignmentId: 'first',
    meals: { dinner: 3300 },
  });
  // Relies on the helper's assignments covering March 31 but not April 1.
  expect(perDiemForDate('2026-04-01', assignments, hospitals)).toBeNull();
});

test('a caption names the years whose rates were used', () => {
  // The later year comes first here, so the caption has to sort. The third day falls in FY2028 and
  // borrows the FY2027 rates, which adds "latest published".
  const rates = ['2026-10-01', '2026-09-30', '2027-11-01'].map((day) => perDiemRate(on, {}, day));
  expect(gsaRatesCaption(rates.slice(0, 2))).toBe('GSA FY2026–FY2027 rates');
  expect(gsaRatesCaption(rates.slice(2))).toBe('GSA FY2027 rates, latest published');
  // An amount of the user's own carries no fiscal year, so nothing is left to name.
  expect(gsaRatesCaption([perDiemRate({ enabled: true, dailyMieCents: 1 })])).toBe('');
});
