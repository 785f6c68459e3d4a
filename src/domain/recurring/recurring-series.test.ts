/*
 * Builds lists of series by feeding `setRecurringAutoAdd` its own earlier results, then checks the
 * list itself or the rows that `recurringSeriesRows` makes of it. A cost and its series are tied
 * by `merchantKey`, which becomes the series `id`, so a second merchant is a copy of `COST` under
 * another key. The expected `autoAddFrom` dates hold only where local time is more than three
 * hours behind UTC.
 */
import { expect, test } from 'vitest';
import type { RecurringCost } from './recurring-cost';
import { recurringSeriesRows, setRecurringAutoAdd } from './recurring-series';

const COST: RecurringCost = {
  merchantKey: 'uptodate',
  merchant: 'UpToDate',
  cadence: 'yearly',
  category: 'other',
  typicalCents: 55_900,
  count: 2,
  lastDate: '2025-01-31',
  nextDueDate: '2026-01-31',
};

test('switching auto-add off and on again refreshes the series in its place', () => {
  const other = { ...COST, merchantKey: 'acep' };
  const first = '2025-03-01T03:00:00.000Z';
  const on = setRecurringAutoAdd([], COST, true, first);
  expect(on).toEqual([
    {
      id: 'uptodate',
      merchant: 'UpToDate',
      cadence: 'yearly',
      category: 'other',
      typicalCents: 55_900,
      anchorDate: '2025-01-31',
      autoAdd: true,
      // Still the evening before where the user is.
      autoAddFrom: '2025-02-28',
      createdAt: first,
      updatedAt: first,
    },
  ]);

  // `other` comes second, which shows that changing the first series keeps its place and leaves
  // its neighbour alone.
  const both = setRecurringAutoAdd(on, other, true, first);
  const later = '2025-04-01T15:00:00.000Z';
  const off = setRecurringAutoAdd(both, COST, false, later);
  expect(off).toEqual([{ ...both[0], autoAdd: false, updatedAt: later }, both[1]]);

  const raised = { ...COST, typicalCents: 59_900, lastDate: '2026-01-31' };
  expect(setRecurringAutoAdd(off, raised, true, later)[0]).toEqual({
    ...both[0],
    typicalCents: 59_900,
    anchorDate: '2026-01-31',
    autoAddFrom: '2025-04-01',
    updatedAt: later,
  });
});

test('switching off what was never on stores nothing', () => {
  const series = setRecurringAutoAdd([], COST, true, '2025-03-01T15:00:00.000Z');
  // `toBe` asks for the very same array; the time is not read on this path, so any text will do.
  expect(setRecurringAutoAdd(series, { ...COST, merchantKey: 'x' }, false, 'unused')).toBe(series);
});

test('costs are listed by merchant, also those switched on once and no longer found', () => {
  const now = '2025-03-01T15:00:00.000Z';
  const cafe = { ...COST, merchantKey: 'cafe', merchant: 'Éclair Café' };
  const gone = { ...COST, merchantKey: 'acep', merchant: 'acep', lastDate: '2024-05-10' };
  const on = setRecurringAutoAdd(setRecurringAutoAdd([], gone, true, now), COST, true, now);
  const bill = { ...COST, merchantKey: 'card', merchant: 'Wf Credit Card Auto Pay' };
  const series = setRecurringAutoAdd(setRecurringAutoAdd(on, bill, true, now), gone, false, now);

  // The yearly anchor 2025-01-31 has its next date after 2026-06-01 on 2027-01-31, which replaces
  // the detected 2026-01-30. The café has no series and keeps its own date, though it is past.
  const rows = recurringSeriesRows(
    [{ ...COST, nextDueDate: '2026-01-30' }, cafe],
    series,
    '2026-06-01',
  );
  // Three rows, not four: the card bill counts as own money. Plain code order would put `UpToDate`
  // before `acep` and `Éclair` last.
  expect(rows).toEqual([
    expect.objectContaining({ autoAdd: false, nextDueDate: '2027-05-10' }),
    { cost: cafe, autoAdd: false, nextDueDate: cafe.nextDueDate },
    expect.objectContaining({ autoAdd: true, nextDueDate: '2027-01-31' }),
  ]);
  expect(rows[0]?.cost).toMatchObject({ merchantKey: 'acep', count: 0, lastDate: '2024-05-10' });
});
