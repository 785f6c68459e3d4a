/*
 * These cases run edits through `withSetTimes` and join the results with `withLaterSet`, to check
 * which version's choice of a part wins. Each version is built from an earlier one, so its `setAt`
 * carries on from there.
 */
import { expect, it } from 'vitest';
import { withLaterSet, withSetTimes, type Edited } from './setting-parts';

/**
 * The stars stand for a year and a name in it, so 2026's `premiums` and `hsa` are timed apart.
 */
const PARTS = ['mealMethod', 'usdRatesByYear.*.*', 'adjustments.*.*'];
const at = (hour: number) => `2026-03-01T${String(hour).padStart(2, '0')}:00:00.000Z`;

/**
 * The change replaces top-level fields whole: what an `adjustments` change leaves out counts as
 * cleared at that hour.
 */
function edited(before: Edited, change: object, hour: number): Edited {
  const value = withSetTimes(PARTS, before, { ...before.value, ...change }, at(hour));
  return { value, stamp: at(hour) };
}

const year = (fields: object) => ({ adjustments: { 2026: fields } });

it('takes choices from a version that knows no times of them, if that edited the setting last', () => {
  const first = edited({ value: { mealMethod: 'actual' } }, { mealMethod: 'per_diem' }, 1);
  const again = edited(first, { mealMethod: 'actual' }, 2);
  // The copied `setAt` still names hour 1 while the stamp says 3, so all parts count as set at 3,
  // later than the choice of hour 2.
  const whole: Edited = { value: { ...first.value, usdRatesByYear: {} }, stamp: at(3) };
  expect(withLaterSet(PARTS, whole, again).value.mealMethod).toBe('per_diem');
  const last = edited(first, { mealMethod: 'actual' }, 4);
  expect(withLaterSet(PARTS, last, whole).value.mealMethod).toBe('actual');
});

it('counts as the newest once it is joined, and takes nothing more from what it was joined of', () => {
  const first = edited({ value: {} }, year({ premiums: 1 }), 1);
  const one = edited(first, year({ premiums: 2 }), 2);
  // `premiums` is repeated unchanged and keeps hour 1, so the 2 set at hour 2 wins.
  const other = edited(first, year({ premiums: 1, hsa: 3 }), 3);
  const joined = withLaterSet(PARTS, other, one);
  expect(joined.value).toMatchObject(year({ premiums: 2, hsa: 3 }));
  expect(Date.parse(joined.stamp!)).toBeGreaterThan(Date.parse(other.stamp!));
  // `toBe` holds as `withLaterSet` returns its own argument when nothing is taken.
  for (const known of [one, other]) expect(withLaterSet(PARTS, joined, known)).toBe(joined);
});

it('is done at once with the rates of thousands of years, and the times of all', () => {
  const years = Array.from({ length: 10_000 }, (_, i) => String(i).padStart(4, '0'));
  // Names in `setAt` join the path with spaces; these have times but no values.
  const times = years.map((name) => [`adjustments ${name} hsa`, at(1)]);
  const usdRatesByYear = Object.fromEntries(years.map((name) => [name, { CAD: 0.7 }]));
  const other = { value: { usdRatesByYear, setAt: Object.fromEntries(times) }, stamp: at(1) };
  const own = edited({ value: {} }, year({ premiums: 1 }), 2);
  const joined = withLaterSet(PARTS, own, other);
  expect(joined.value).toMatchObject({ ...year({ premiums: 1 }), usdRatesByYear });
}, 5000);
