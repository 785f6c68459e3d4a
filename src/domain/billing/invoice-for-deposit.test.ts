/*
 * Checks how a bank deposit is matched to a payer's assignments and how much of it an invoice for
 * one of them asks for. Both tests build small record sets in which shifts last twelve hours, so
 * open pay is a plain multiple of the hourly rate. Deposits are then varied around those sums by a
 * fee, an expense claim or another stay's pay.
 */
import { expect, test } from 'vitest';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { assignmentsByLikelyPayer, centsForDeposit } from './invoice-for-deposit';

/** Of twelve hours each. */
const shiftsOf = (assignmentId: string, days: string[]) =>
  days.map((day) => shiftOf(day, `2026-${day} 07:00`, `2026-${day} 19:00`, { assignmentId }));

test('a deposit is offered first to the stay whose open pay it is, also when the next one has begun', () => {
  const stayOf = (id: string, payer: string, startDate: string, endDate: string) =>
    assignmentOf(id, { startDate, endDate, pay: { rateCents: 10_000, unit: 'hour', payer } });
  const records = {
    assignments: [
      stayOf('now', 'Harbor Staffing LLC', '2026-03-18', '2026-03-24'),
      stayOf('last', 'Harbor Staffing LLC', '2026-03-04', '2026-03-10'),
      stayOf('earlier', 'Harbor Staffing LLC', '2026-02-18', '2026-02-24'),
      stayOf('elsewhere', 'Mercy General', '2026-03-11', '2026-03-17'),
    ],
    hospitals: [],
    shifts: [
      ...shiftsOf('now', ['03-18', '03-19', '03-20']),
      ...shiftsOf('last', ['03-04', '03-05', '03-06']),
      ...shiftsOf('earlier', ['02-18', '02-19', '02-20', '02-21']),
      ...shiftsOf('elsewhere', ['03-11', '03-12']),
    ],
    timesheets: [],
  };
  // By March 19, at 120,000 cents a shift, "now" has 240,000 open, "last" 360,000 and "earlier"
  // 480,000. So 357,000 is "last" less a fee of 3,000, and 372,345 is "last" plus the claim of
  // 12,345. The shift of March 20 must stay out, or "now" would tie with "last".
  const first = (amountCents: number) => {
    const deposit = { date: '2026-03-19', description: 'HARBOR STAFFING PAYROLL', amountCents };
    return assignmentsByLikelyPayer(deposit, records, new Set([12_345])).map(({ id }) => id);
  };
  expect(first(360_000)).toEqual(['last', 'now', 'earlier', 'elsewhere']);
  expect(first(357_000)).toEqual(['last', 'now', 'earlier', 'elsewhere']);
  expect(first(372_345)).toEqual(['last', 'now', 'earlier', 'elsewhere']);
  expect(first(240_000)).toEqual(['now', 'last', 'earlier', 'elsewhere']);
  expect(first(480_000)).toEqual(['earlier', 'now', 'last', 'elsewhere']);
  // A part is for the stay that was over last.
  expect(first(200_000)).toEqual(['last', 'now', 'earlier', 'elsewhere']);
});

test.each([
  ['for both stays', 720_000, 540_000],
  ['for both, less a fee', 718_500, 540_000],
  ['for less than a shift of the other', 600_000, 600_000],
  ['for this one, less a fee', 538_500, 540_000],
  ['for a part of this one', 400_000, 400_000],
  ['for this one and its expenses', 552_345, 540_000],
])('an invoice for a deposit asks for its assignment’s part of it: %s', (_, cents, asked) => {
  const stayOf = (id: string, payer: string) =>
    assignmentOf(id, { pay: { rateCents: 15_000, unit: 'hour', payer } });
  const records = {
    assignments: [stayOf('first', 'Harbor'), stayOf('second', 'Harbor'), stayOf('mercy', 'Mercy')],
    hospitals: [],
    shifts: [
      ...shiftsOf('first', ['03-02', '03-03', '03-04']),
      // The last one is yet to come.
      ...shiftsOf('second', ['03-09', '03-20']),
      ...shiftsOf('mercy', ['03-10']),
    ],
    timesheets: [],
  };
  const deposit = { date: '2026-03-15', amountCents: cents };
  const claims = new Set([12_345]);
  // By March 15 "first" has 540,000 open and "second" 180,000. Of 720,000, the 180,000 beyond
  // "first" pays a whole shift of "second" and is left to it; of 600,000, the 60,000 beyond pays
  // none, so the invoice asks for everything.
  expect(centsForDeposit(records, 'first', deposit, claims)).toBe(asked);
  // Nobody else's work is paid with it.
  expect(centsForDeposit(records, 'mercy', deposit, claims)).toBe(cents);
});
