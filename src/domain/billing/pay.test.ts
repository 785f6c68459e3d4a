/*
 * These tests pin down what a shift and the work of an assignment are paid, from single pure
 * functions up to the figures that screens and invoices show. The first ones price one shift by
 * given terms; the next check how terms fall back to the hospital's and how raises keep earlier
 * rates. After that, the same records go through estimates, invoice lines and several yearly sums,
 * which have to agree to the cent. Builders such as `twelveHours` and `signedLine` make the shifts
 * and signed lines, with lengths chosen so that the sum tells which of the two was counted. The
 * last tests compare what a shift's page, its editor and the period's list say of the same work.
 */
import { expect, test } from 'vitest';
import { yearPeriod } from '../dates/periods';
import { buildEarningsSummary } from '../earnings/earnings-summary';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { DefaultPayTerms, PayTerms, PayUnit } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import type { TimesheetLine } from '../records/timesheet';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { buildStateSummary } from '../tax/state-summary';
import { callFields } from '../timesheets/hours';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import type { AssignmentWork } from './assignment-work';
import { buildIncomeSummary } from './income-summary';
import { proposedInvoiceCents } from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { assignmentIncome } from './invoices';
import {
  callPayCents,
  effectivePay,
  payOfShift,
  pricedBy,
  ratesUntil,
  shiftPayBasis,
  termsOn,
  type PaidSubject,
} from './pay';
import { editedPayEstimate, expectedShiftPay, periodShifts } from './priced-shifts';

/**
 * Without a hospital, `effectivePay` hands back the given terms as they are, so the result rests
 * on these terms and the shift alone. No hospital zone is given either, so days are counted
 * without a hospital's clock.
 */
const payByTerms = (shift: PaidSubject, pay: PayTerms) =>
  payOfShift(shift, { assignment: { pay } });

// Each figure is worked out by hand. In Chicago the clocks went forward on 8 March 2026 at 2 AM and
// go back on 1 November 2026.
test.each<[string, string, number, PayUnit, number, string]>([
  ['2026-03-02 07:00', '2026-03-02 19:30', 15_000, 'hour', 187_500, '12.5 h × $150.00/hr'],
  ['2026-03-02 07:00', '2026-03-02 14:15', 12_345, 'hour', 89_501, '7.25 h × $123.45/hr'],
  // 8.7 × 12,345 is 107,401.5.
  ['2026-03-02 07:00', '2026-03-02 15:42', 12_345, 'hour', 107_402, '8.7 h × $123.45/hr'],
  ['2026-03-02 07:00', '2026-03-02 06:00', 15_000, 'hour', 0, '0 h × $150.00/hr'],
  ['2026-03-07 19:00', '2026-03-08 07:00', 15_000, 'hour', 165_000, '11 h × $150.00/hr'],
  ['2026-10-31 19:00', '2026-11-01 07:00', 15_000, 'hour', 195_000, '13 h × $150.00/hr'],
  ['2026-03-02 07:00', '2026-03-02 20:00', 150_000, 'shift', 150_000, '1 shift × $1,500.00/shift'],
  ['2026-03-02 07:00', '2026-03-02 07:00', 120_000, 'day', 120_000, '1 day × $1,200.00/day'],
  ['2026-03-02 07:00', '2026-03-03 07:00', 120_000, 'day', 120_000, '1 day × $1,200.00/day'],
  ['2026-03-02 07:00', '2026-03-03 07:01', 120_000, 'day', 240_000, '2 days × $1,200.00/day'],
  ['2026-10-31 07:00', '2026-11-01 07:00', 120_000, 'day', 120_000, '1 day × $1,200.00/day'],
  ['2026-03-07 07:00', '2026-03-08 07:01', 120_000, 'day', 240_000, '2 days × $1,200.00/day'],
  // Calendars write such an end where there is none.
  ['2026-03-02 07:00', '9998-12-31 07:00', 100, 'day', 36_600, '366 days × $1.00/day'],
  ['2026-03-02 07:00', '9998-12-31 07:00', 100, 'hour', 878_400, '8784 h × $1.00/hr'],
])('from %s to %s at %i per %s is %i', (start, end, rateCents, unit, cents, basis) => {
  // The rows reach each limit of `payUnitsForHours`. An end before the start is raised to 0 hours.
  // A day is each started 24 hours, at least one: equal times give 1, and 24 hours and a minute
  // give 2. On 7 March that holds though only 23 hours and a minute pass, since days go by the
  // wall clock while hours go by elapsed time. The far end is cut to 24 × 366 = 8,784 hours.
  const pay = payByTerms(shiftOf('s', start, end), { rateCents, unit });
  // Cents are whole even where the product is not: 7.25 × 12,345 is 89,501.25 and comes out as
  // 89,501.
  expect(pay.cents).toBe(cents);
  expect(shiftPayBasis(pay)).toBe(basis);
});

test('an all-day shift is paid by its dates, wherever it was synced, and not by hours', () => {
  // The second date is the first day that no longer belongs to the shift, so 31 October to 2
  // November is two days: 2 × 120,000 = 240,000.
  const shift = allDayShiftOf('s', ['2026-10-31', '2026-11-02'], '-07:00');
  expect(payByTerms(shift, { rateCents: 120_000, unit: 'day' }).cents).toBe(240_000);
  expect(payByTerms(shift, { rateCents: 150_000, unit: 'shift' }).cents).toBe(150_000);
  // Whole days have a cap of their own in `payUnits`, since they never reach `payUnitsForHours`.
  // Without it, this end would be priced at thousands of years of days rather than at 366 × 100.
  const endless = allDayShiftOf('s', ['2026-10-31', '9998-12-31'], '-07:00');
  expect(payByTerms(endless, { rateCents: 100, unit: 'day' }).cents).toBe(36_600);

  const hourly = { rateCents: 15_000, unit: 'hour' } as const;
  // `payUnits` gives undefined here and not 0, and `payOfShift` then keeps the rate beside `lacks:
  // 'hours'`. That is how the basis below can still name the rate while there is no price.
  expect(payByTerms(shift, hourly).cents).toBeUndefined();
  expect(shiftPayBasis(payByTerms(shift, hourly))).toBe('$150.00/hr');
  // Once the user has said from when to when it was, it has hours.
  const worked = shiftOf('s', '2026-10-31 07:00', '2026-10-31 19:00', {
    sourceDates: shift.sourceDates,
    userEditedFields: ['start', 'end'],
  });
  expect(payByTerms(worked, hourly).cents).toBe(180_000);
});

test('the pay of a shift on call says so', () => {
  const terms = { rateCents: 20_000, unit: 'day', callRateCents: 5_000 } as const;
  // The call rate is by the hour whatever the unit for work is: `callRate` sets `hour`, so these
  // 24 hours are not one day at the daily rate.
  const call = shiftOf('s', '2026-03-02 07:00', '2026-03-03 07:00', { type: 'call' });
  const basis = (...by: Parameters<typeof payByTerms>) => shiftPayBasis(payByTerms(...by));
  expect(basis(call, terms)).toBe('24 h on call × $50.00/hr');
  // A long shift is no call, and call without a rate of its own is work.
  expect(basis({ ...call, type: '24h' }, terms)).toBe('1 day × $200.00/day');
  // `isPaidAsCall` needs both the type and a call rate other than 0. Where either is lacking, the
  // shift falls back to the rate and the unit for work.
  expect(basis(call, { ...terms, callRateCents: 0 })).toBe('1 day × $200.00/day');
});

test('terms that an assignment leaves open are the hospital’s', () => {
  const hospital = { rateCents: 150_000, unit: 'day', callRateCents: 2_500, netDays: 45 } as const;
  const payer = 'Harbor Staffing';
  const unrated = { rateCents: 0, unit: 'hour', payer } as const;
  // Rate and unit are taken as a pair from whichever side has a rate, here 150,000 by the day,
  // although the assignment's unit says hour. Mixing the two would give 150,000 an hour. The payer
  // is the assignment's own and stays.
  expect(effectivePay(unrated, hospital)).toEqual({ ...hospital, payer });
  expect(effectivePay(undefined, hospital)).toEqual(hospital);
  // With no hospital to fall back on, the very same object comes back, hence `toBe`. The open rate
  // stays at 0, which later counts as no rate.
  expect(effectivePay(unrated)).toBe(unrated);

  // 0 days and no pay on call are answers, and a rate of its own brings its unit.
  const own = { rateCents: 15_000, unit: 'hour', callRateCents: 0, netDays: 0 } as const;
  expect(effectivePay(own, hospital)).toEqual(own);
  // The 0 has overridden the hospital's 2,500, and `callPayCents` reads it as no rate: it gives
  // undefined, not 0 cents for ten hours.
  expect(callPayCents(10, effectivePay(own, hospital))).toBeUndefined();
  expect(callPayCents(10.5, hospital)).toBe(26_250);
});

test('a raise holds from its day on, and a later or corrected one leaves the work before it alone', () => {
  const start = { rateCents: 20_000, unit: 'hour', callRateCents: 4_000, payer: 'Harbor' } as const;
  // `ratesUntil` keeps the entries that end before the given day and adds one with the rate in
  // force on the day before it. So `first` holds 20,000 before 1 July, and `second` holds that and
  // 25,000 before 1 September. `termsOn` takes the first entry whose day lies ahead, so the list
  // has to stay in ascending order.
  const first = { ...start, rateCents: 25_000, earlier: ratesUntil('2026-07-01', start) };
  const second = {
    ...start,
    rateCents: 200_000,
    unit: 'day',
    callRateCents: undefined,
    earlier: ratesUntil('2026-09-01', first),
  } as const;
  // The dates are the last day before each raise and the raise's first day, since `before`
  // excludes its own day. A call rate that isn't there joins as an empty text, hence the two
  // spaces in the last expected line.
  const paidOn = (terms: PayTerms) =>
    ['2026-06-30', '2026-07-01', '2026-08-31', '2026-09-01'].map((date) => {
      const { rateCents, unit, callRateCents, payer } = termsOn(terms, date);
      return [rateCents, unit, callRateCents, payer].join(' ');
    });
  const [before, then] = ['20000 hour 4000 Harbor', '25000 hour 4000 Harbor'];
  expect(paidOn(second)).toEqual([before, then, then, '200000 day  Harbor']);

  // The rate from July on was mistyped.
  const corrected = { ...start, rateCents: 26_000, earlier: ratesUntil('2026-07-01', first) };
  // Correcting from the same day leaves no trace of the mistyped 25,000: the entry for 1 July
  // isn't earlier than 1 July, so it is dropped and built anew from the 20,000 that held on 30
  // June.
  const since = '26000 hour 4000 Harbor';
  expect(paidOn(corrected)).toEqual([before, since, since, since]);
});

test('a shift without a rate has no price', () => {
  const alder = hospitalOf('alder', { pay: { rateCents: 15_000, unit: 'hour' } });
  const assignments = [assignmentOf('rated'), assignmentOf('free', { hospitalId: 'birch' })];
  const shift = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:00');
  // `free` is found but has no rate, neither of its own nor from its hospital; `gone` and a
  // missing id find no assignment. Each path ends in no cents at all, so that missing pay is not
  // taken for work worth nothing.
  const payOf = (assignmentId?: string) =>
    payOfShift(shift, pricedBy({ assignmentId }, assignments, [alder, hospitalOf('birch')])).cents;
  expect(['rated', 'free', 'gone', undefined].map(payOf)).toEqual([
    180_000,
    undefined,
    undefined,
    undefined,
  ]);
});

/** What the editor of a shift says that isn't saved yet. */
const estimateOf = (shift: Shift, assignments: Assignment[], hospitals: Hospital[]) =>
  editedPayEstimate(shift, { assignments, hospitals, shifts: [], timesheets: [] });

test('an estimate says what it is made of, or what it lacks', () => {
  const shift = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:30');
  const hospitals = [hospitalOf('alder', { pay: { rateCents: 15_000, unit: 'hour' } })];
  const free = { rateCents: 0, unit: 'hour' } as const;
  const assignments = [
    assignmentOf('rated', { pay: free }),
    assignmentOf('unrated', { pay: free, hospitalId: 'birch' }),
  ];
  const estimate = (assignmentId?: string) =>
    estimateOf({ ...shift, assignmentId }, assignments, hospitals);
  // An assignment with a rate of 0 is still priced when its hospital has one: 12.5 × 15,000 =
  // 187,500. Where neither has, the estimate names the assignment that needs a rate. An id that
  // matches nothing counts the same as having none.
  expect(['rated', 'unrated', 'gone', undefined].map(estimate)).toEqual([
    { kind: 'priced', cents: 187_500, basis: '12.5 h × $150.00/hr' },
    { kind: 'unpriced', assignmentId: 'unrated' },
    { kind: 'unassigned' },
    { kind: 'unassigned' },
  ]);
  const allDay = allDayShiftOf('s', ['2026-03-02', '2026-03-03'], '-06:00');
  const hourly = { ...allDay, assignmentId: 'rated' };
  expect(estimateOf(hourly, assignments, hospitals)).toEqual({ kind: 'no_hours' });
  const weekend = {
    ...allDayShiftOf('s', ['2026-03-06', '2026-03-09'], '-06:00'),
    assignmentId: 'rated',
  };
  // The number of days is told only when there is more than one; the single day above has none.
  // The end date is again left out, so the 6th to the 9th is 3 days.
  expect(estimateOf(weekend, assignments, hospitals)).toEqual({ kind: 'no_hours', days: 3 });
});

test('one price for several days says so to the user, and not to the payer', () => {
  const pay = { rateCents: 240_000, unit: 'shift' } as const;
  const [assignment, hospital] = [assignmentOf('block', { pay }), hospitalOf('alder')];
  const shifts = [
    // With its handover it is still one.
    ['2026-03-02 07:00', '2026-03-03 09:00'],
    ['2026-03-06 19:00', '2026-03-08 07:00'],
    ['2026-03-13 19:00', '2026-03-16 07:00'],
  ].map(([start, end], i) => shiftOf(`${i}`, start!, end!, { assignmentId: 'block' }));
  const basis = '1 shift × $2,400.00/shift';
  // The note goes by more than started days: 26 hours reach into a second day and get none, while
  // 36 hours read as both days and 60 hours as all 3. The price is one shift in each case.
  expect(shifts.map((shift) => estimateOf(shift, [assignment], [hospital]))).toMatchObject([
    { basis },
    { basis: `${basis}, for both days` },
    { basis: `${basis}, for all 3 days` },
  ]);
  const invoice = { sentOn: '2026-03-31', amountCents: 3 * 240_000 };
  const lines = invoiceDocumentLines({ assignment, hospital, shifts, timesheets: [] }, invoice);
  expect(lines.map((line) => line.basis)).toEqual([basis, basis, basis]);
});

test('a shift on call that is paid as work says so', () => {
  const perHour = { rateCents: 15_000, unit: 'hour' } as const;
  const withCall = { ...perHour, callRateCents: 5_000 };
  const assignments = [
    assignmentOf('work', { pay: perHour }),
    assignmentOf('call', { pay: withCall }),
    assignmentOf('since', {
      pay: { ...withCall, earlier: [{ before: '2026-03-10', ...perHour }] },
    }),
    assignmentOf('unrated', { pay: { ...perHour, rateCents: 0 } }),
  ];
  const call = { ...shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:00'), type: 'call' } as const;
  const asWork = (assignmentId: string, type?: 'call') => {
    const estimate = estimateOf({ ...call, type, assignmentId }, assignments, []);
    return 'callAsWork' in estimate && estimate.callAsWork;
  };
  // The two reasons differ by date. `work` has no call rate at all, while that of `since` starts
  // on 10 March, after this call on the 2nd.
  expect([asWork('work', 'call'), asWork('since', 'call')]).toEqual(['no_rate', 'rate_since']);
  // Nothing is flagged for ordinary work, for call that has its own rate, or where there is no
  // price in the first place. `asWork` turns a missing `callAsWork` into false, so the three kinds
  // compare alike.
  const others = [asWork('work'), asWork('call', 'call'), asWork('unrated', 'call')];
  expect(others).toEqual([false, false, false]);
});

test('a day is paid as one by the hospital’s clock, also where the phone’s changes otherwise', () => {
  // In Chicago it lasts from 8 AM to 9 AM.
  const hospitals = [hospitalOf('alder', { location: 'Phoenix, AZ' })];
  const pay = { rateCents: 240_000, unit: 'day' } as const;
  const assignments = [assignmentOf('daily', { pay })];
  // Both ends fall at 7 AM in Phoenix, exactly 24 hours on its clock, so one day. Counted by the
  // clock in Chicago it would be 25 hours, which starts a second day and doubles the price.
  const day = shiftOf('s', '2026-03-07 08:00', '2026-03-08 09:00', { assignmentId: 'daily' });
  const estimate = estimateOf(day, assignments, hospitals);
  expect(estimate).toMatchObject({ cents: 240_000, basis: '1 day × $2,400.00/day' });
});

const perHour = { rateCents: 15_000, unit: 'hour' } as const;
const perShift = { rateCents: 150_000, unit: 'shift' } as const;
const perDay = { rateCents: 100_000, unit: 'day' } as const;
const unrated = { rateCents: 0, unit: 'hour' } as const;

const day = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:30');
const weekend = allDayShiftOf('s', ['2026-03-07', '2026-03-09'], '-05:00');
// In Chicago, where the phone is, this lasts from 8 AM to 9 AM.
const dayInPhoenix = shiftOf('s', '2026-03-07 08:00', '2026-03-08 09:00');

test.each<[string, Shift, DefaultPayTerms | undefined, Partial<Hospital>, number | undefined]>([
  ['by the hour', day, perHour, { pay: perDay }, 187_500],
  ['by the hospital’s hour', day, undefined, { pay: perHour }, 187_500],
  ['by the shift', day, perShift, {}, 150_000],
  ['by the hospital’s shift', day, unrated, { pay: perShift }, 150_000],
  ['by the day, for whole days', weekend, perDay, {}, 200_000],
  ['by the hour, for whole days', weekend, perHour, {}, undefined],
  ['without a rate', day, unrated, {}, undefined],
  ['by the day, where the clocks stay', dayInPhoenix, perDay, { location: 'Phoenix, AZ' }, 100_000],
  ['the same at the phone’s place', dayInPhoenix, perDay, { location: 'Chicago, IL' }, 200_000],
])('a shift has one price wherever it shows: %s', (_name, worked, pay, place, cents) => {
  const shift = { ...worked, assignmentId: 'block' };
  const [assignment, hospital] = [assignmentOf('block', { pay }), hospitalOf('alder', place)];
  const work = { assignment, hospital, shifts: [shift], timesheets: [] };
  expect(payOfShift(shift, work).cents).toBe(cents);
  const shown = estimateOf(shift, [assignment], [hospital]);
  // Each way of asking has its own form for work without a price: undefined cents, an estimate of
  // another kind, an invoice line without an amount. Only the sums below turn it into 0.
  expect(shown.kind === 'priced' ? shown.cents : undefined).toBe(cents);
  const invoice = { sentOn: '2026-12-31', amountCents: cents ?? 0 };
  const lines = invoiceDocumentLines(work, invoice);
  expect(lines.map(({ amountCents }) => amountCents)).toEqual([cents]);
  expect(sumsOf(work)).toEqual(sameSums(cents ?? 0));
});

/**
 * The names also type the result of `sumsOf`, so a new sum added here has to be filled in there
 * before the code compiles.
 */
const SUMS = ['income', 'earnings', 'byState', 'ofAssignment', 'invoiced'] as const;

const sameSums = (cents: number) => Object.fromEntries(SUMS.map((name) => [name, cents]));

/** What each screen and paper says that the work of an assignment came to. */
function sumsOf(
  work: AssignmentWork & { hospital: Hospital },
): Record<(typeof SUMS)[number], number> {
  const { assignment, hospital, shifts, timesheets } = work;
  const records = {
    shifts,
    timesheets,
    assignments: [assignment],
    hospitals: [hospital],
    receipts: [],
    allocations: [],
  };
  // The moment lies at the end of the year, so that the shifts, all in March, are over by then and
  // count as earned.
  const [year, now] = [yearPeriod(2026), '2026-12-31T12:00:00.000Z'];
  return {
    income: buildIncomeSummary(year, records, now).earnedCents,
    earnings: buildEarningsSummary(year, 'hospital', records, now).totals.grossCents,
    byState: buildStateSummary(year, records, now).totals.incomeCents,
    ofAssignment: assignmentIncome(work, '2026-12-31').expectedCents,
    invoiced: proposedInvoiceCents(work, '2026-12-31') ?? 0,
  };
}

const contract = { rateCents: 20_000, unit: 'hour', callRateCents: 4_000 } as const;
/**
 * The old 20,000 holds through 2 March and 25,000 from the 3rd. A shift on each day therefore
 * falls on either side of the raise: 12 × 20,000 + 12 × 25,000.
 */
const raised = { ...contract, rateCents: 25_000, earlier: ratesUntil('2026-03-03', contract) };
const twelveHours = (id: string, date: string, fields: Partial<Shift> = {}) =>
  shiftOf(id, `${date} 07:00`, `${date} 19:00`, { assignmentId: 'block', ...fields });
const homeCall = shiftOf('a', '2026-03-02 07:00', '2026-03-03 07:00', {
  assignmentId: 'block',
  type: 'call',
});
/**
 * The signed hours worked are taken out of the 24 on call. With 3 worked, 21 are left: 3 × 20,000
 * + 21 × 4,000.
 */
const callLine = (hoursWorked: number) =>
  lineOf('a', '2026-03-02 07:00', '2026-03-03 07:00', callFields(homeCall, hoursWorked));
/**
 * It runs to 8 PM, an hour longer than `twelveHours`. A sum with 13 × 20,000 = 260,000 thus shows
 * that the signed line was counted, and 240,000 that the shift was.
 */
const signedLine = (id: string, date: string, callHours: number) =>
  lineOf(id, `${date} 07:00`, `${date} 20:00`, { callHours });
/**
 * Without a call rate, call is paid as work by the day, and a day that is already paid brings no
 * second one. So a clinic and the call after it come to 180,000 together, and so do two jobs that
 * begin at once.
 */
const daily = { rateCents: 180_000, unit: 'day' } as const;
const clinic = (id: string, date: string) =>
  shiftOf(id, `${date} 08:00`, `${date} 17:00`, { assignmentId: 'block' });
const callAfter = (date: string, end: string) =>
  shiftOf(`call ${date}`, `${date} 17:00`, end, { assignmentId: 'block', type: 'call' });
/**
 * The first call stands before its clinic on purpose: which shift brings the day must not depend
 * on the order in the list. Each call lasts 15 hours, which makes the 45 hours of the row with a
 * call rate. A later test takes the first two entries by position.
 */
const daysWithCall = [
  callAfter('2026-03-02', '2026-03-03 08:00'),
  clinic('a', '2026-03-02'),
  clinic('b', '2026-03-03'),
  callAfter('2026-03-03', '2026-03-04 08:00'),
  clinic('c', '2026-03-04'),
  callAfter('2026-03-04', '2026-03-05 08:00'),
];
/**
 * A signed line that points to no shift still counts, here with 13 hours.
 */
const { shiftId: _none, ...withoutShift } = signedLine('c', '2026-03-04', 0);

// Expected sums are written as their parts. In the second row, the 4 call hours of 2 March are
// paid at the earlier 4,000 and the one of 3 March at 5,000. Where an earlier rate names no call
// rate, today's is not carried back: that call is paid as work, 24 × 10,000. Signed lines win over
// what became of their shifts later, so cancelled and deleted ones still count, while a day left
// out of the signed week brings nothing.
test.each<[string, PayTerms, Shift[], TimesheetLine[], number]>([
  [
    'a raise between two shifts',
    raised,
    [twelveHours('a', '2026-03-02'), twelveHours('b', '2026-03-03')],
    [],
    240_000 + 300_000,
  ],
  [
    'overtime and call that were signed, before a raise and after',
    { ...raised, callRateCents: 5_000 },
    [twelveHours('a', '2026-03-02'), twelveHours('b', '2026-03-03')],
    [signedLine('a', '2026-03-02', 4), signedLine('b', '2026-03-03', 1)],
    260_000 + 16_000 + (325_000 + 5_000),
  ],
  [
    'a night that was called off, and one that was kept all the same',
    contract,
    [
      twelveHours('off', '2026-03-02', { sourceState: 'cancelled' }),
      twelveHours('kept', '2026-03-03', {
        sourceState: 'cancelled',
        keptAt: '2026-03-02T12:00:00.000Z',
      }),
    ],
    [],
    240_000,
  ],
  [
    'whole days whose hours were signed',
    contract,
    [allDayShiftOf('a', ['2026-03-02', '2026-03-03'], '-06:00', { assignmentId: 'block' })],
    [signedLine('a', '2026-03-02', 0)],
    260_000,
  ],
  ['on call at home', contract, [homeCall], [], 24 * 4_000],
  ['on call, signed without a call-in', contract, [homeCall], [callLine(0)], 24 * 4_000],
  [
    'on call, signed with 3 hours worked',
    contract,
    [homeCall],
    [callLine(3)],
    3 * 20_000 + 21 * 4_000,
  ],
  [
    'on call before that had a rate of its own',
    { ...contract, earlier: [{ before: '2026-03-03', rateCents: 10_000, unit: 'hour' }] },
    [homeCall, { ...homeCall, id: 'b', start: homeCall.end, end: local('2026-03-04 07:00') }],
    [],
    24 * 10_000 + 24 * 4_000,
  ],
  ['on call without a rate for it', perHour, [homeCall], [], 24 * 15_000],
  [
    'on call, called in by the shift',
    { ...perShift, callRateCents: 4_000 },
    [homeCall],
    [callLine(3)],
    150_000 + 21 * 4_000,
  ],
  [
    'a day that was left out of its signed week',
    contract,
    [twelveHours('a', '2026-03-02'), twelveHours('b', '2026-03-03')],
    [signedLine('a', '2026-03-02', 0)],
    260_000,
  ],
  [
    'signed days that were called off or deleted afterwards',
    contract,
    [
      twelveHours('a', '2026-03-02', { sourceState: 'cancelled' }),
      twelveHours('b', '2026-03-03', { deletedAt: local('2026-03-09 12:00') }),
    ],
    [signedLine('a', '2026-03-02', 0), signedLine('b', '2026-03-03', 1), withoutShift],
    260_000 + 264_000 + 260_000,
  ],
  [
    'a signed day that was deleted and entered anew',
    contract,
    [
      twelveHours('a', '2026-03-02', { deletedAt: local('2026-03-09 12:00') }),
      twelveHours('anew', '2026-03-02'),
    ],
    [signedLine('a', '2026-03-02', 0)],
    260_000,
  ],
  ['on call only, at home', { ...unrated, callRateCents: 4_000 }, [homeCall], [], 24 * 4_000],
  [
    'on call only, signed',
    { ...unrated, callRateCents: 4_000 },
    [twelveHours('a', '2026-03-02')],
    [signedLine('a', '2026-03-02', 9)],
    36_000,
  ],
  ['days whose rate includes call', daily, daysWithCall, [], 3 * 180_000],
  [
    'days beside call that has a rate of its own',
    { ...daily, callRateCents: 5_000 },
    daysWithCall,
    [],
    3 * 180_000 + 45 * 5_000,
  ],
  [
    'days that were signed with their call',
    daily,
    daysWithCall,
    daysWithCall.map(({ id, start, end }) => ({ ...signedLine(id, '2026-03-02', 0), start, end })),
    3 * 180_000,
  ],
  [
    'a day on which 30 hours follow a clinic, and a clinic on their other day',
    daily,
    [
      clinic('a', '2026-03-02'),
      callAfter('2026-03-02', '2026-03-03 23:00'),
      clinic('b', '2026-03-03'),
    ],
    [],
    2 * 180_000,
  ],
  [
    'two jobs that begin at once on a day',
    daily,
    [clinic('a', '2026-03-02'), clinic('b', '2026-03-02')],
    [],
    180_000,
  ],
])(
  'the work of an assignment has one sum wherever it shows: %s',
  (...[, pay, shifts, lines, cents]) => {
    // Rows without lines get no timesheet rather than an empty approved one, so their shifts are
    // counted by their own times.
    const timesheets = lines.length > 0 ? [approvedTimesheetOf('week', lines)] : [];
    const [assignment, hospital] = [assignmentOf('block', { pay }), hospitalOf('alder')];
    const work = { assignment, hospital, shifts, timesheets };
    expect(sumsOf(work)).toEqual(sameSums(cents));
  },
);

test('the page of a shift that begins on a paid day says that it brings no other', () => {
  const unconfirmed = ['2026-03-04', '2026-03-05'].map((date) => ({
    ...clinic(date, date),
    origin: 'calendar_auto' as const,
  }));
  const records = {
    shifts: [...daysWithCall, ...unconfirmed],
    assignments: [assignmentOf('block', { pay: daily })],
    hospitals: [],
    timesheets: [],
  };
  const [call, first] = daysWithCall;
  const shown = [call!, first!, ...unconfirmed].map((shift) => expectedShiftPay(shift, records));
  // The call is listed first but begins at 5 PM, so the clinic of 8 AM brings the day. The added
  // shift on the 4th meets a clinic that already brought it. The one on the 5th gets its own,
  // because the call that runs into that morning belongs to the day it began.
  expect(shown).toEqual([
    { kind: 'priced', cents: 0, basis: '0 days × $1,800.00/day' },
    { kind: 'priced', cents: 180_000, basis: '1 day × $1,800.00/day' },
    { kind: 'priced', cents: 0, basis: '0 days × $1,800.00/day' },
    { kind: 'priced', cents: 180_000, basis: '1 day × $1,800.00/day' },
  ]);
});

test('the editor of a shift says what its page says, also of two that begin at once', () => {
  const shifts = [...daysWithCall, clinic('d', '2026-03-09'), clinic('e', '2026-03-09')];
  const assignments = [assignmentOf('block', { pay: daily })];
  const records = { shifts, assignments, hospitals: [], timesheets: [] };
  // The expected side is computed by the page's own function, so this checks agreement and not
  // amounts. Each shift is already among the stored ones while it is edited, and must not compete
  // with itself for its day.
  const edited = shifts.map((shift) => editedPayEstimate(shift, records));
  expect(edited).toEqual(shifts.map((shift) => expectedShiftPay(shift, records)));
});

test('the page of a shift says what reports count of it', () => {
  const calledOff = { sourceState: 'cancelled' } as const;
  const kept = { ...calledOff, keptAt: '2026-03-09T12:00:00.000Z' };
  const shifts = [
    twelveHours('02', '2026-03-02'),
    twelveHours('03', '2026-03-03'),
    shiftOf('04', '2026-03-04 07:00', '2026-03-04 20:00', { assignmentId: 'block' }),
    { ...twelveHours('10', '2026-03-10'), ...kept },
    { ...twelveHours('11', '2026-03-11'), ...calledOff },
  ];
  const records = {
    shifts,
    assignments: [assignmentOf('block', { pay: contract })],
    hospitals: [hospitalOf('alder')],
    timesheets: [
      approvedTimesheetOf('week', [
        signedLine('02', '2026-03-02', 4),
        signedLine('04', '2026-03-04', 0),
      ]),
    ],
  };
  // The 2nd differs from its signed line: 13 × 20,000 + 4 × 4,000 = 276,000 against 12 planned
  // hours, hence the flag. The shift on the 4th was itself 13 hours long, as signed, and has none.
  // The 3rd lies between signed days without a line and brings 0, while the 10th is past them and
  // goes by its own 12 hours.
  expect(shifts.map((shift) => expectedShiftPay(shift, records))).toEqual([
    {
      kind: 'priced',
      cents: 276_000,
      basis: '13 h × $200.00/hr + 4 h on call × $40.00/hr',
      signedOtherwise: true,
    },
    { kind: 'priced', cents: 0, basis: 'Not on its approved timesheet' },
    { kind: 'priced', cents: 260_000, basis: '13 h × $200.00/hr' },
    { kind: 'priced', cents: 240_000, basis: '12 h × $200.00/hr' },
    { kind: 'priced', cents: 0, basis: 'Cancelled in your calendar' },
  ]);
  const { worked } = periodShifts(yearPeriod(2026), records, Date.parse('2026-12-31'));
  // The list leaves out the two shifts whose page says 0, the one missing from the timesheet and
  // the cancelled one. The cancelled shift that was kept stays in.
  expect(worked.map(({ shift }) => shift.id)).toEqual(['02', '04', '10']);
});
