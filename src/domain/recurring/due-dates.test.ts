/*
 * Pins down how due dates are counted from an anchor date, with short months, leap years and the
 * ends of a span as the edge cases, and that an unknown cadence throws.
 */
import { expect, test } from 'vitest';
import type { RecurringCadence } from '../records/recurring-series';
import {
  autoAddDraftId,
  nextRecurringDueDate,
  recurringDueDate,
  recurringDueDates,
} from './due-dates';

test.each<[string, RecurringCadence, string[]]>([
  ['2024-01-31', 'monthly', ['2024-02-29', '2024-03-31', '2024-04-30', '2024-05-31']],
  ['2023-01-31', 'monthly', ['2023-02-28']],
  ['2024-11-30', 'monthly', ['2024-12-30', '2025-01-30', '2025-02-28']],
  ['2024-02-29', 'yearly', ['2025-02-28', '2026-02-28', '2027-02-28', '2028-02-29']],
])('counted from %s, %s costs return to their day', (anchor, cadence, dates) => {
  // Occurrence 0 would be the anchor, so the expected dates start at 1.
  expect(dates.map((_, i) => recurringDueDate(anchor, cadence, i + 1))).toEqual(dates);
});

test('the anchor itself is never due again', () => {
  const next = (from: string) => nextRecurringDueDate('2025-03-10', 'monthly', from);
  expect(['2025-01-01', '2025-03-10', '2025-04-10', '2025-06-11'].map(next)).toEqual([
    '2025-04-10',
    '2025-04-10',
    '2025-04-10',
    '2025-07-10',
  ]);
  // The start is itself a due date and is included, while the one of 2026 falls a day after the
  // end.
  expect(recurringDueDates('2020-05-31', 'yearly', '2024-05-31', '2026-05-30')).toEqual([
    '2024-05-31',
    '2025-05-31',
  ]);
  expect(recurringDueDates('2025-03-10', 'monthly', '2025-03-10', '2025-04-09')).toEqual([]);
});

test('an unknown cadence is a programming error', () => {
  // The cast gets past the type check to reach the branch that throws.
  const cadence = 'weekly' as RecurringCadence;
  expect(() => autoAddDraftId('acep', '2025-03-10', cadence)).toThrow('Unhandled cadence weekly');
});
