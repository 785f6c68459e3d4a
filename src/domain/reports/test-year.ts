/*
 * Builds one set of linked records for 2026, with the period and the tax options to report on it.
 * Allocations join receipts to shifts by id, shifts name their assignment, and assignments name
 * their hospital, so an id that is changed in one place has to be changed wherever it is referred
 * to. Amounts are whole cents: 15_000 is $150.00. The records are built once, when the module
 * loads, and every importer gets the same objects, so a test that needs other values should spread
 * them into a copy.
 */
import { yearPeriod } from '../dates/periods';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { TaxSummaryOptions } from '../records/tax-settings';
import type { Trip } from '../records/trip';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';

// A made-up year with what reports easily get wrong: a refund, a hotel abroad, a receipt that two
// assignments share, a shift without hours, a drive, and two assignments with an allowance that
// overlap. Small enough to reckon each report of it by hand.

export const YEAR = yearPeriod(2026);

/** When the year was over. */
export const AFTER_THE_YEAR = local('2027-01-05 09:00');

/**
 * The rate turns the hotel's 100,000 Canadian cents into 75,000, the $750.00 noted beside that
 * receipt. Rates are looked up by year, and 2026 is the one year given here, so a foreign receipt
 * of another year would find no rate in these options.
 */
export const YEAR_OPTIONS: TaxSummaryOptions = {
  mealMethod: 'actual',
  dotHoursOfService: false,
  usdRatesByYear: { 2026: { CAD: 0.75 } },
};

/**
 * Spreads `fields` last, so that a trip can replace any default, as the one to a course does with
 * its destination, purpose and round trip. `miles` is the distance one way: that trip says 50 and
 * counts as 100, which at 76 cents makes $76.00.
 */
function tripOf(id: string, date: string, miles: number, fields: Partial<Trip> = {}): Trip {
  const stamps = { createdAt: AFTER_THE_YEAR, updatedAt: AFTER_THE_YEAR };
  const route = { from: 'Home', to: 'Mercy', purpose: 'Shift', roundTrip: false };
  return { id, ...stamps, date, miles, ...route, ...fields };
}

/**
 * The shifts of the week last 12.25, 12.25 and 12 hours, which makes 36.5 and, at $150.00, the
 * $5,475.00 of its invoice. The unconfirmed shift would add 12 hours if a report counted it. The
 * all-day shift ends before March 11, so it makes two days. The refund cancels the first flight
 * and leaves the $410.00 of the next. The two parts of the car add up to its 30,000 cents, so a
 * change to one amount needs a change to the others.
 */
export const YEAR_RECORDS = {
  taxHome: { address: '9 Pecan St, Austin, TX', state: 'TX' as const },

  hospitals: [
    hospitalOf('mercy', { name: 'Mercy', location: 'Minneapolis, MN', state: 'MN' }),
    hospitalOf('birch', { name: 'Birch Valley', location: 'Madison, WI', state: 'WI' }),
  ],

  // Both cover March 7 and 8.
  timesheets: [],
  assignments: [
    assignmentOf('week', {
      title: 'A week at Mercy',
      hospitalId: 'mercy',
      startDate: '2026-03-02',
      endDate: '2026-03-08',
      perDiem: { enabled: true },
      pay: { rateCents: 15_000, unit: 'hour' },
      invoices: [
        {
          id: 'invoice',
          amountCents: 547_500,
          sentOn: '2026-03-09',
          dueOn: '2026-04-08',
          paidOn: '2026-04-02',
        },
      ],
    }),
    assignmentOf('weekend', {
      title: 'A long weekend at Birch Valley',
      hospitalId: 'birch',
      startDate: '2026-03-07',
      endDate: '2026-03-10',
      perDiem: { enabled: true },
      pay: { rateCents: 180_000, unit: 'day' },
    }),
  ],

  // 36.5 hours at $150.00, and two days at $1,800.00.
  shifts: [
    shiftOf('monday', '2026-03-02 07:00', '2026-03-02 19:15', { assignmentId: 'week' }),
    shiftOf('wednesday', '2026-03-04 07:00', '2026-03-04 19:15', { assignmentId: 'week' }),
    shiftOf('night', '2026-03-05 19:00', '2026-03-06 07:00', { assignmentId: 'week' }),
    allDayShiftOf('all day', ['2026-03-09', '2026-03-11'], '-05:00', { assignmentId: 'weekend' }),
    shiftOf('unconfirmed', '2026-03-07 07:00', '2026-03-07 19:00', {
      assignmentId: 'week',
      origin: 'calendar_auto',
    }),
  ],

  receipts: [
    receiptOf({ id: 'flight', date: '2026-02-20', category: 'airfare', amountCents: 64_000 }),
    receiptOf({ id: 'refund', date: '2026-02-25', category: 'airfare', amountCents: -64_000 }),
    receiptOf({ id: 'next flight', date: '2026-03-01', category: 'airfare', amountCents: 41_000 }),
    // $750.00
    receiptOf({ id: 'hotel', date: '2026-03-03', amountCents: 100_000, currency: 'CAD' }),
    receiptOf({ id: 'car', date: '2026-03-07', category: 'rental_car', amountCents: 30_000 }),
    receiptOf({ id: 'fuel', date: '2026-03-02', category: 'fuel', amountCents: 4_000 }),
    receiptOf({ id: 'dinner', date: '2026-03-04', category: 'meals', amountCents: 6_000 }),
    receiptOf({
      id: 'lunch',
      date: '2026-03-05',
      category: 'meals',
      amountCents: 4_500,
      reimbursement: 'reimbursed',
    }),
    receiptOf({
      id: 'congress lunch',
      date: '2026-05-10',
      category: 'meals',
      amountCents: 2_000,
      classification: 'tax_deductible',
    }),
    receiptOf({
      id: 'licence',
      date: '2026-06-01',
      category: 'licensing',
      amountCents: 30_000,
      classification: 'tax_deductible',
    }),
    receiptOf({
      id: 'own',
      date: '2026-03-04',
      category: 'other',
      amountCents: 9_900,
      classification: 'personal',
    }),
  ],

  allocations: [
    allocationOf({ id: 'a1', receiptId: 'hotel', shiftId: 'monday', amountCents: 100_000 }),
    // Mercy has paid its part of the car back.
    allocationOf({
      id: 'a2',
      receiptId: 'car',
      shiftId: 'night',
      amountCents: 20_000,
      reimbursement: 'reimbursed',
    }),
    allocationOf({
      id: 'a3',
      receiptId: 'car',
      shiftId: 'all day',
      amountCents: 10_000,
      reimbursement: 'submitted',
    }),
    allocationOf({ id: 'a4', receiptId: 'dinner', shiftId: 'wednesday', amountCents: 6_000 }),
    allocationOf({ id: 'a5', receiptId: 'lunch', shiftId: 'night', amountCents: 4_500 }),
  ],

  // 100 miles at 72.5 cents and twice 50 at 76: $72.50 and $76.00.
  trips: [
    tripOf('to work', '2026-03-02', 100, { shiftId: 'monday' }),
    tripOf('to a course', '2026-07-06', 50, { to: 'St. Paul', purpose: 'CME', roundTrip: true }),
  ],
};
