/*
 * Checks the summary of work by state, from the records that go in to the spreadsheet and the page
 * that come out. Some tests start from a shared sample year and swap lists in it, the others bring
 * a few shifts of their own. One draws shifts at random and compares the summary with a plain
 * count of days kept beside it. The moment of the report is passed in, so no result hangs on the
 * real clock.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { invoiceOf } from '../billing/test-records';
import { addDays, isWithin } from '../dates/calendar-days';
import { rangePeriod, yearPeriod } from '../dates/periods';
import { parseCsv } from '../printing/csv';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '../reports/test-year';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { buildStateSummary, stateSummaryYears, type StateRecords } from './state-summary';
import {
  showsAwayDays,
  STATE_DISCLAIMER,
  stateSummaryNotes,
  stateSummaryToCsv,
  stateSummaryToHtml,
} from './state-summary-report';

/**
 * A test spreads this and fills in only the lists it is about.
 */
const NOTHING: StateRecords = {
  shifts: [],
  timesheets: [],
  assignments: [],
  hospitals: [],
  receipts: [],
  allocations: [],
};

/**
 * A change replaces a whole list, so a test that adds an assignment must spread those of the year
 * as well.
 */
const year = (changes: Partial<StateRecords> = {}) =>
  buildStateSummary(YEAR, { ...YEAR_RECORDS, rates: YEAR_OPTIONS, ...changes }, AFTER_THE_YEAR);

test('the work of a year by state, reckoned by hand', () => {
  // The text is parsed again, so the commas in the address and the disclaimer don't matter here.
  // Minnesota leads with 3 days against 2. The total adds up the rows: 5475 + 3600 = 9075 of
  // income and 810 + 100 = 910 of expenses. Wisconsin's shift has days and pay but no hours, which
  // the note on all-day shifts explains.
  expect(parseCsv(stateSummaryToCsv(year()))).toEqual([
    ['2026 work by state'],
    ['Tax home', '9 Pecan St, Austin, TX · TX'],
    [
      'State',
      'Code',
      'Work days',
      'Away days',
      'Shifts',
      'Hours',
      'Income',
      'Receipts',
      'Expenses',
    ],
    // 36.5 hours at 150. 750 for the hotel, 60 for dinner; the car and the lunch were paid back.
    ['Minnesota', 'MN', '3', '3', '3', '36.5', '5475.00', '2', '810.00'],
    // Two days at 1800, and what is left of the car.
    ['Wisconsin', 'WI', '2', '2', '1', '0', '3600.00', '1', '100.00'],
    ['Total', '', '5', '5', '4', '36.5', '9075.00', '3', '910.00'],
    ['1 shift waiting for your confirmation not included.'],
    ['Hours leave out 1 all-day shift.'],
    ['Converted to USD at your rates: CAD 2026 at 0.75.'],
    [STATE_DISCLAIMER],
  ]);
  expect(stateSummaryToHtml(year())).toContain(
    '2 states · Tax home: 9 Pecan St, Austin, TX · TX</p>',
  );
});

test('a year that has begun says how many of its shifts are still ahead', () => {
  const inMarch = buildStateSummary(YEAR, YEAR_RECORDS, local('2026-03-04 12:00'));
  // Shifts still ahead count in the totals like the others; only the note tells of them. One of
  // the four is over by now, which leaves 3.
  expect(inMarch.totals.shifts).toBe(4);
  // That of the day isn't over.
  expect(stateSummaryNotes(inMarch)[0]).toBe('Includes 3 shifts still ahead.');
});

test('work that was billed and has no shifts is known to be missing, in the years of its days', () => {
  const billed = (id: string, startDate: string, endDate: string) =>
    assignmentOf(id, { startDate, endDate, invoices: [invoiceOf(id)] });
  // Only the first of the three added here counts: it ends on January 4, within the year. The
  // second was over in March 2025, and the third has no invoice.
  const missing = year({
    assignments: [
      ...YEAR_RECORDS.assignments,
      billed('over new year', '2025-12-29', '2026-01-04'),
      billed('before', '2025-03-02', '2025-03-06'),
      assignmentOf('not billed', { startDate: '2026-03-02', endDate: '2026-03-06' }),
    ],
  });
  expect(stateSummaryNotes(missing)).toContain(
    'Leaves out 1 assignment with invoices and no shifts.',
  );
});

test('the user’s word on an assignment outranks the states', () => {
  // By default the tax home has no state, so nothing but the mark can decide.
  const marked = (awayFromTaxHome: boolean, taxHome = {}) =>
    year({
      assignments: YEAR_RECORDS.assignments.map((each) => ({ ...each, awayFromTaxHome })),
      taxHome,
    });
  // Both states differ from the home in Texas, so without the mark all 5 days would be away.
  expect(marked(false, YEAR_RECORDS.taxHome).totals.awayDays).toBe(0);
  expect(marked(true).totals.awayDays).toBe(5);
  expect(showsAwayDays(marked(true))).toBe(true);
  expect(showsAwayDays(marked(false))).toBe(false);
  // Without marks the states decide again: work in the home state is not away, and the label names
  // it as home.
  expect(year({ taxHome: { state: 'MN' } }).rows[0]).toMatchObject({
    label: 'Minnesota (tax home)',
    awayDays: 0,
  });
});

test('a receipt counts once in each state that shares it, and work without a state comes last', () => {
  // Without a location the field is left out altogether, and no state can be told from it.
  const shiftIn = (id: string, day: string, location?: string) =>
    shiftOf(id, `${day} 07:00`, `${day} 19:00`, { ...(location && { location }) });
  // One receipt is split over three shifts, two of them in Texas on the same day. The other is in
  // euros, for which no rate is given.
  const summary = year({
    shifts: [
      shiftIn('nowhere', '2026-05-01'),
      shiftIn('nowhere 2', '2026-05-02'),
      shiftIn('texas', '2026-05-03', 'Austin, TX'),
      shiftIn('texas 2', '2026-05-03', 'Austin, TX'),
      shiftIn('iowa', '2026-05-04', 'Ames, IA'),
    ],
    receipts: [receiptOf({ date: '2026-05-01' }), receiptOf({ id: 'abroad', currency: 'EUR' })],
    allocations: [
      allocationOf({ shiftId: 'texas', amountCents: 300 }),
      allocationOf({ id: 'a2', shiftId: 'texas 2', amountCents: 200 }),
      allocationOf({ id: 'a3', shiftId: 'iowa', amountCents: 100 }),
      allocationOf({ id: 'a4', receiptId: 'abroad', shiftId: 'iowa' }),
    ],
  });
  // Texas has 300 + 200 = 500 from one receipt, counted once, and one day for its two shifts. Iowa
  // has as many days, so the name puts it first. The unknown location has more days than either
  // and still comes last.
  expect(summary.rows).toMatchObject([
    { state: 'IA', days: 1, receipts: 1, expensesCents: 100 },
    { state: 'TX', days: 1, shifts: 2, receipts: 1, expensesCents: 500 },
    { label: 'Unknown location', days: 2, receipts: 0 },
  ]);
  // The rows show the shared receipt twice, the totals once. The one in euros adds neither to the
  // receipts nor to the expenses; it only asks for a rate.
  expect(summary).toMatchObject({
    totals: { days: 4, receipts: 1, expensesCents: 600 },
    unpricedShifts: 5,
    ratesNeeded: [{ currency: 'EUR', year: 2025 }],
  });
});

test('a shift counts on its hospital’s date, and cancelled ones nowhere', () => {
  // 11 PM in Honolulu is already January 1 in Chicago.
  const late = shiftOf('late', '2027-01-01 03:00', '2027-01-01 11:00', { assignmentId: 'block' });
  const records: StateRecords = {
    shifts: [late, { ...late, id: 'cancelled', deletedAt: AFTER_THE_YEAR }],
    timesheets: [],
    assignments: [assignmentOf('block', { hospitalId: 'queens' })],
    hospitals: [hospitalOf('queens', { state: 'HI' })],
    receipts: [receiptOf()],
    allocations: [allocationOf({ shiftId: 'cancelled' })],
  };
  const of = (inYear: number) => buildStateSummary(yearPeriod(inYear), records, AFTER_THE_YEAR);
  // The only receipt is matched to the cancelled shift, so it drops out together with it.
  expect(of(2026).rows).toMatchObject([{ state: 'HI', shifts: 1, receipts: 0 }]);
  // The shift ends on January 1 in Honolulu too, but a night counts only on the day it starts, so
  // 2027 gets nothing.
  expect(of(2027)).toMatchObject({ rows: [], totals: { days: 0, incomeCents: 0 } });
  expect(stateSummaryToHtml(of(2027))).toContain('0 states</p>');
  // The current year is listed even without work, while 2027 is passed over.
  expect(stateSummaryYears(records, 2028)).toEqual([2028, 2026]);
});

test('a shift counts on each of its days, in the period that holds the day', () => {
  const random = randomNumbers(7);
  /** From a time of the first day to one some days later, and how many days of work that is. */
  const kinds = [
    { from: '07:00', to: '19:00', later: 0, days: 1 },
    { from: '19:00', to: '07:00', later: 1, days: 1 },
    { from: '07:00', to: '07:00', later: 1, days: 1 },
    // A weekend on call.
    { from: '17:00', to: '08:00', later: 3, days: 3 },
    { from: '07:00', to: '07:00', later: 7, days: 7 },
  ];
  for (let round = 0; round < 60; round += 1) {
    const taxHome = { state: 'TX' as const };
    // What the summary should find: one entry for each day of each shift. Shifts may overlap and
    // add the same day twice.
    const worked: { state: string; day: string }[] = [];
    const shifts = Array.from({ length: 12 }, (_, i) => {
      // Around New Year and both changes of the clocks.
      const first = ['2025-12-20', '2026-03-01', '2026-10-25', '2026-12-22'][random(4)]!;
      const start = addDays(first, random(14));
      const state = ['TX', 'IA'][random(2)]!;
      const location = { TX: 'Austin, TX', IA: 'Ames, IA' }[state];
      const isAllDay = random(3) === 0;
      const kind = kinds[random(kinds.length)]!;
      const days = isAllDay ? 1 + random(9) : kind.days;
      for (let n = 0; n < days; n += 1) worked.push({ state, day: addDays(start, n) });
      // An all-day shift is given the day after its last as its end: three days from March 1 end
      // on March 4.
      return isAllDay
        ? allDayShiftOf(String(i), [start, addDays(start, days)], '-06:00', { location })
        : shiftOf(String(i), `${start} ${kind.from}`, `${addDays(start, kind.later)} ${kind.to}`, {
            location,
          });
    });
    // The cut splits the whole span into two periods that meet without sharing a day. It falls on
    // January 8, 2027 at the latest, and the last possible day of work is January 12, so the two
    // periods together hold every shift.
    const cut = addDays('2025-12-15', random(390));
    for (const [from, to] of [
      ['2025-12-01', cut],
      [addDays(cut, 1), '2027-01-31'],
    ] as const) {
      const records = { ...NOTHING, shifts };
      const { rows } = buildStateSummary(
        rangePeriod(from, to),
        { ...records, taxHome },
        AFTER_THE_YEAR,
      );
      for (const state of ['TX', 'IA']) {
        // A set, because a day with several shifts in one state is still one day.
        const days = new Set(
          worked
            .filter((each) => each.state === state && isWithin(each.day, from, to))
            .map(({ day }) => day),
        ).size;
        // A state without a day in the period has no row, which stands for zeros.
        const row = rows.find((each) => each.state === state) ?? { days: 0, awayDays: 0 };
        // Texas is the tax home, so none of its days are away, and all of Iowa's are.
        expect([row.days, row.awayDays]).toEqual([days, state === 'TX' ? 0 : days]);
      }
    }
  }
});

test('a shift counts on as many days as it is paid for by the clock on the hospital’s wall', () => {
  // From 7 PM to 7:30 PM in New York, in the night in which its clocks go forward.
  const shift = { ...shiftOf('s', '2026-03-07 18:00', '2026-03-08 18:30'), assignmentId: 'block' };
  // The shift stays the same; only the hospital's time zone changes.
  const daysAt = (timeZone: string) =>
    buildStateSummary(
      YEAR,
      {
        shifts: [shift],
        timesheets: [],
        assignments: [assignmentOf('block', { hospitalId: 'h' })],
        hospitals: [hospitalOf('h', { timeZone })],
        receipts: [],
        allocations: [],
      },
      AFTER_THE_YEAR,
    ).totals.days;
  // The shift lasts 23.5 hours, but the clock on the wall goes from 19:00 to 19:30 the next day.
  // That reads as 24.5 hours, more than one day.
  expect(daysAt('America/New_York')).toBe(2);
  // There they never do.
  expect(daysAt('America/Phoenix')).toBe(1);
});

test('a year that only ends a shift has its days, and nothing else of it', () => {
  const shifts = [
    shiftOf('long', '2026-12-30 07:00', '2027-01-03 07:00', { location: 'Ames, IA' }),
  ];
  const records = { ...NOTHING, shifts };
  const { rows, totals } = buildStateSummary(yearPeriod(2027), records, AFTER_THE_YEAR);
  // The shift counts on four days, December 30 to January 2, as it ends at the hour it began. Two
  // of them lie in 2027; the shift itself and its hours belong to 2026.
  expect(rows).toMatchObject([{ state: 'IA', days: 2, shifts: 0, hours: 0 }]);
  expect(totals).toMatchObject({ days: 2, shifts: 0, hours: 0 });
  // Unlike a night that ends on New Year's Day, this shift puts 2027 on the list, since it has
  // days of work in it.
  expect(stateSummaryYears(records, 2028)).toEqual([2028, 2027, 2026]);
});
