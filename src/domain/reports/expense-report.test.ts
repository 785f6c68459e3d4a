/*
 * Checks expense reports from the stored records through to the CSV text and the HTML page. One
 * shared set of records, with deleted, dangling and foreign-currency entries, feeds most tests,
 * and variants are made by spreading it with some lists replaced. Nothing may change that set in
 * place, since later tests read it again. The last test covers which range and assignment a new
 * report offers.
 */
import { describe, expect, test } from 'vitest';
import { parseCsv } from '../printing/csv';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { Trip } from '../records/trip';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { buildReport, isNothingDue } from './expense-report';
import { reportToCsv } from './expense-report-csv';
import { reportToHtml } from './expense-report-page';
import { defaultReportAssignment, defaultReportRange, type ReportContext } from './report-scope';

/**
 * A fixed moment keeps the output repeatable. The page test expects it as 11:05 AM, so the suite
 * relies on a local time zone five hours behind UTC on that date.
 */
const NOW = '2026-03-20T16:05:00.000Z';
const block = { kind: 'assignment', assignmentId: 'block' } as const;

/**
 * A round trip of 12.3 miles each way, which counts as 24.6. Given fields come last and so replace
 * the defaults.
 */
const trip = (id: string, date: string, fields: Partial<Trip> = {}): Trip => ({
  id,
  createdAt: NOW,
  updatedAt: NOW,
  date,
  from: 'Home',
  to: 'Alder',
  miles: 12.3,
  roundTrip: true,
  purpose: 'Work',
  ...fields,
});

/**
 * The id joins receipt and shift, so one receipt can be split over several shifts without two
 * shares having the same id.
 */
const share = (receiptId: string, shiftId: string, amountCents: number) =>
  allocationOf({ id: `${receiptId}-${shiftId}`, receiptId, shiftId, amountCents });

const deletedAt = NOW;

/**
 * Each odd entry tests a rule. The shift "gone" is deleted, and two shares point at a receipt or a
 * shift that does not exist. Euros have a rate for 2026, yen have none. The flight and the early
 * meal have no share at all, and the hotel is split between both assignments, with a merchant's
 * name that looks like a formula and holds quotes.
 */
const context: ReportContext = {
  assignments: [
    assignmentOf('block', {
      startDate: '2026-03-02',
      endDate: '2026-03-04',
      perDiem: { enabled: true },
      spendingCaps: { meals: 6000 },
    }),
    assignmentOf('other', { hospitalId: 'birch', startDate: '2026-03-03' }),
  ],
  hospitals: [hospitalOf('alder', { name: 'Alder <Bay>' }), hospitalOf('birch')],
  shifts: [
    shiftOf('one', '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId: 'block' }),
    shiftOf('two', '2026-03-03 19:00', '2026-03-04 07:00', { assignmentId: 'block' }),
    shiftOf('gone', '2026-03-04 07:00', '2026-03-04 19:00', { assignmentId: 'block', deletedAt }),
    shiftOf('birch', '2026-03-03 07:00', '2026-03-03 19:00', { assignmentId: 'other' }),
  ],
  receipts: [
    receiptOf({ id: 'hotel', date: '2026-03-04', amountCents: 20_000, merchant: '=Inn "A"' }),
    receiptOf({ id: 'dinner', date: '2026-03-02', amountCents: 7000, category: 'meals' }),
    receiptOf({
      id: 'ramen',
      date: '2026-03-02',
      amountCents: 1_200_000,
      category: 'meals',
      currency: 'JPY',
    }),
    receiptOf({ id: 'taxi', date: '2026-03-03', amountCents: 10_000, currency: 'EUR' }),
    receiptOf({ id: 'own', date: '2026-03-03', amountCents: 900, classification: 'personal' }),
    receiptOf({ id: 'flight', date: '2026-02-27', category: 'airfare' }),
    receiptOf({ id: 'early', date: '2026-03-01', category: 'meals' }),
  ],
  allocations: [
    share('hotel', 'two', 5000),
    share('hotel', 'one', 5000),
    share('hotel', 'birch', 10_000),
    share('dinner', 'one', 7000),
    share('ramen', 'one', 1_200_000),
    share('taxi', 'two', 10_000),
    share('own', 'two', 900),
    share('nowhere', 'two', 900),
    share('hotel', 'missing', 900),
  ],
  trips: [
    trip('with-shift', '2026-03-09', { shiftId: 'two' }),
    trip('loose', '2026-03-04'),
    trip('shift-gone', '2026-03-02', { shiftId: 'gone' }),
    trip('of-other', '2026-03-03', { shiftId: 'birch' }),
    trip('deleted', '2026-03-03', { deletedAt }),
    trip('late', '2026-03-05'),
  ],
  rates: { usdRatesByYear: { 2026: { EUR: 1.1 } } },
};

/**
 * Built once and shared by the tests that need no variant.
 */
const report = buildReport(block, context, NOW);

describe('the report of an assignment', () => {
  test('holds its shares by date, and adds only what counts in dollars', () => {
    // The hotel appears twice, for its shares on shifts one and two. Its third share belongs to
    // the other assignment, and the shares that lack a receipt or a shift yield no row.
    const rows = report.rows.map((row) => [row.receiptId, row.amountCents, row.currency]);
    expect(rows).toEqual([
      ['dinner', 7000, undefined],
      // ¥12,000 has no rate: it stays as it is, and out of every sum.
      ['ramen', 1_200_000, 'JPY'],
      ['taxi', 11_000, undefined],
      ['own', 900, undefined],
      ['hotel', 5000, undefined],
      ['hotel', 5000, undefined],
    ]);
    expect(report.rows.at(-1)?.receiptTotalCents).toBe(20_000);
    // 7,000 + 11,000 + 900 + 5,000 + 5,000 make 28,900 cents; without the personal 900, 28,000 are
    // reimbursable. Taxi and own name no category, so they fall under lodging with the hotel:
    // 11,000 + 900 + 10,000 = 21,900.
    expect(report.totals).toMatchObject({
      allCents: 28_900,
      reimbursableCents: 28_000,
      dueCents: 28_000,
      byCategory: { meals: 7000, lodging: 21_900 },
    });
    expect(report.currencyNotes).toEqual([
      'Converted to USD at your rates: EUR 2026 at 1.1.',
      'Receipts in JPY 2026 are left out of these totals until you enter a USD rate for that year.',
    ]);
  });

  test('holds what lies around it: loose receipts, drives, the allowance and the caps', () => {
    // The flight of February 27 is listed although the assignment starts on March 2, while the
    // meal of March 1 is not.
    expect(report.unmatched.map(({ id }) => id)).toEqual(['flight']);
    // A trip tied to a shift follows that shift, even on March 9, after the assignment has ended.
    // The trip whose shift was deleted is judged by its own date, like the loose one. Left out are
    // the deleted trip, the one for the other assignment's shift and the one on March 5.
    expect(report.mileage.map(({ tripId }) => tripId)).toEqual([
      'shift-gone',
      'loose',
      'with-shift',
    ]);
    // 3 × 24.6 miles, each 17.84 dollars.
    expect(report.totals.mileage).toMatchObject({ trips: 3, miles: 73.8, deductionCents: 5352 });
    // 51 + 68 + 51 dollars.
    expect(report.perDiem).toMatchObject({ totalCents: 17_000, actualMealsCents: 7000 });
    // Dinner's 7,000 cents pass the cap of 6,000 by 1,000. The ramen of the same day has no rate,
    // so it does not count towards the cap.
    expect(report.capWarnings).toMatchObject([{ date: '2026-03-02', overCents: 1000 }]);
  });
});

test('a claim for the rest warns of a cap that it passes only with what was sent before', () => {
  const meal = (id: string, date: string, amountCents: number) =>
    receiptOf({ id, date, category: 'meals', amountCents });
  const receipts = [
    meal('lunch', '2026-03-02', 4500),
    meal('dinner', '2026-03-02', 3500),
    meal('feast', '2026-03-03', 9000),
  ];
  // All but dinner are marked as submitted, which leaves dinner as the only share still to claim.
  const allocations = receipts.map(({ id, amountCents }) => ({
    ...share(id, 'one', amountCents),
    ...(id !== 'dinner' && { reimbursement: 'submitted' as const }),
  }));
  const rest = buildReport(block, { ...context, receipts, allocations }, NOW, 'notYetSubmitted');
  expect(rest.rows.map(({ receiptId }) => receiptId)).toEqual(['dinner']);
  // Lunch and dinner make 8,000 cents on March 2, which is 2,000 over the cap, though dinner alone
  // stays below it. The feast passes the cap on March 3, but it was already sent and this claim
  // has nothing of that day, so no warning appears for it.
  expect(rest.capWarnings).toMatchObject([{ date: '2026-03-02', overCents: 2000 }]);
});

test('a payer owes nothing for what was refunded in full', () => {
  // The refund is a receipt of its own with a negative amount, on another shift than the purchase.
  // The currency applies to both, so an unknown one leaves neither with a value in dollars.
  const withRefund = (amountCents: number, currency = 'USD') => {
    const paid = { id: 'paid', category: 'airfare', amountCents: 64_000, currency } as const;
    const receipts = [receiptOf(paid), receiptOf({ ...paid, id: 'refund', amountCents })];
    const allocations = [share('paid', 'one', 64_000), share('refund', 'two', amountCents)];
    return buildReport(block, { ...context, receipts, allocations }, NOW);
  };
  expect(withRefund(-64_000).totals).toMatchObject({ dueCents: 0, byCategory: { airfare: 0 } });
  // One cent either way matters: at -63,999 the payer still owes a cent, and at -64,001 a cent is
  // owed to the payer. Neither counts as nothing due.
  expect([-64_000, -63_999, -64_001].map((cents) => isNothingDue(withRefund(cents)))).toEqual([
    true,
    false,
    false,
  ]);
  expect(reportToHtml(withRefund(-64_001))).toContain('Credit to payer: $0.01</p>');
  // Without a rate, nobody knows.
  expect(isNothingDue(withRefund(-60_000, 'XYZ'))).toBe(false);
});

test('a hospital’s report holds its shifts and no loose receipt or trip', () => {
  const birch = buildReport({ kind: 'hospital', hospitalId: 'birch' }, context, NOW);
  // Only the share on the hospital's own shift is taken, though the hotel is also split over
  // shifts elsewhere.
  expect(birch.rows.map(({ receiptId }) => receiptId)).toEqual(['hotel']);
  expect(birch.mileage.map(({ tripId }) => tripId)).toEqual(['of-other']);
  expect([birch.unmatched, birch.perDiem]).toEqual([[], null]);
});

test('a report of some days takes shifts, receipts and trips by their dates', () => {
  const day = '2026-03-03';
  const range = buildReport({ kind: 'range', from: day, to: day }, context, NOW);
  expect(range.title).toBe('Mar 3, 2026');
  // A share goes by the day of its shift, not of its receipt: the hotel is dated March 4, but
  // shift two began on the evening of March 3. It is listed twice, for shift two and for the shift
  // at the other hospital.
  expect(range.rows.map(({ shiftTitle, receiptId }) => `${shiftTitle} ${receiptId}`)).toEqual([
    'ED shift taxi',
    'ED shift own',
    'ED shift hotel',
    'ED shift hotel',
  ]);
  const march = { kind: 'range', from: '2026-03-01', to: '2026-03-31' } as const;
  const unmatched = (records: typeof context) =>
    buildReport(march, records, NOW).unmatched.map(({ id }) => id);
  // The flight is missing here because it is dated in February, and the other receipts have shares
  // on shifts.
  expect(unmatched(context)).toEqual(['early']);
  // Given out of order and without shares, so all three are loose and must come back sorted by
  // date.
  const receipts = ['03', '02', '04'].map((id) => receiptOf({ id, date: `2026-03-${id}` }));
  expect(unmatched({ ...context, receipts })).toEqual(['02', '03', '04']);
});

test('a shift counts on its day at the hospital, also once the phone has flown home', () => {
  // Shift times in these tests are written in the local zone, which is five hours ahead of
  // Honolulu on this date. Midnight on April 1 is therefore still March 31 at the hospital.
  const hospitals = [hospitalOf('alder', { timeZone: 'Pacific/Honolulu' })];
  // It began at 7 PM on the last day of March there.
  const shifts = [
    shiftOf('one', '2026-04-01 00:00', '2026-04-01 12:00', { assignmentId: 'block' }),
  ];
  const march = { kind: 'range', from: '2026-03-01', to: '2026-03-31' } as const;
  // The three rows are the shares of shift one: dinner, ramen and hotel. Those on the replaced
  // shifts find no shift and drop out.
  const { rows } = buildReport(march, { ...context, hospitals, shifts }, NOW);
  expect(rows.map(({ shiftDate }) => shiftDate)).toEqual([
    '2026-03-31',
    '2026-03-31',
    '2026-03-31',
  ]);
});

test('the report of a missing assignment is empty', () => {
  const scope = { kind: 'assignment', assignmentId: 'gone' } as const;
  // An unknown id does not throw; the title falls back to a general word and every list is empty.
  expect(buildReport(scope, context, NOW)).toMatchObject({
    title: 'Assignment',
    rows: [],
    unmatched: [],
    mileage: [],
    perDiem: null,
  });
});

test('a spreadsheet has the totals below the amounts, and no formula of others', () => {
  const rows = parseCsv(reportToCsv(report));
  // Keeps the rows that reach the Allocated column, at index 7. The first nine are the header, six
  // shares and two totals. The totals have no merchant, so their text begins with a space. The
  // mileage table is as wide, which is why the list is cut.
  const amounts = rows.filter((row) => row.length > 7).map((row) => `${row[1]} ${row[7]}`);
  expect(amounts.slice(0, 9)).toEqual([
    'Merchant Allocated',
    'Harbor Hotel 70.00',
    'Harbor Hotel 12000.00 JPY',
    'Harbor Hotel 110.00',
    'Harbor Hotel 9.00',
    `'=Inn "A" 50.00`,
    `'=Inn "A" 50.00`,
    ' 289.00',
    ' 280.00',
  ]);
  // What follows the totals is told apart by length: notes and titles have one cell, allowance
  // lines two. The currency notes are worded for the payer and do not ask for a rate. A travel day
  // is 75% of 68.00, or 51.00, so 51 + 68 + 51 give 170.00.
  expect(rows.slice(9).filter((row) => row.length < 3)).toEqual([
    ['Converted to USD: EUR 2026 at 1.1.'],
    ['Receipts in JPY 2026 are not part of the totals.'],
    ['Mileage (IRS standard rate)'],
    ['Policy warnings'],
    ['2026-03-02 · meals: $10.00 over the $60.00 daily cap ($70.00 spent)'],
    ['Per diem (GSA M&IE)'],
    ['Daily M&IE (GSA · Standard CONUS)', '68.00'],
    ['Per diem · 1 full day + 2 travel days at 75%', '170.00'],
    ['Per diem total', '170.00'],
    ['Actual meal receipts', '70.00'],
  ]);
});

test('what was paid back explains the amount due, on paper and in a spreadsheet', () => {
  // Copies the one share that changes, so the shared records stay as they are for later tests.
  const allocations = context.allocations.map((each) =>
    each.receiptId === 'dinner' ? { ...each, reimbursement: 'reimbursed' as const } : each,
  );
  const later = buildReport(block, { ...context, allocations }, NOW);
  // Repayment leaves the reimbursable sum alone and lowers only what is due: 28,000 - 7,000 =
  // 21,000.
  expect(later.totals).toMatchObject({
    reimbursableCents: 28_000,
    paidBackCents: 7_000,
    dueCents: 21_000,
  });
  // The label stands in the Date column and the amount in the Allocated column, so index 0 and 7
  // read a total line.
  const sums = parseCsv(reportToCsv(later)).map((row) => `${row[0]}: ${row[7]}`);
  expect(sums).toEqual(
    expect.arrayContaining(['Paid back: 70.00', 'Amount due (reimbursable): 210.00']),
  );
  const page = reportToHtml(later);
  // The line break in the expected text proves that the repayment stands directly below the amount
  // due.
  expect(page).toContain('Amount due: $210.00</p>\n<p class="muted">Paid back: $70.00</p>');
  expect(page).toContain('Reimbursable: $280.00');
  expect(page).toContain('<span class="muted">paid back · no photo</span>');

  // Once the user deducts it, an invoice has brought its money.
  const receipts = context.receipts.map((each) =>
    each.id === 'dinner' ? { ...each, classification: 'tax_deductible' as const } : each,
  );
  // The share is still marked as reimbursed, but its receipt is no longer reimbursable, so neither
  // the sums nor the row may speak of a repayment.
  const invoiced = buildReport(block, { ...context, allocations, receipts }, NOW);
  expect(invoiced.totals.paidBackCents).toBe(0);
  expect(reportToHtml(invoiced)).not.toContain('paid back');
});

test('a page shows each receipt once, with its image and its history when wanted', () => {
  // Only dinner has an image, so the other five of the six rows must say "no photo".
  const images = new Map([['dinner', 'data:image/png;base64,AA==']]);
  const page = reportToHtml(report, images, [context.receipts[0]!]);
  expect(page).toContain('<p class="due">Amount due: $280.00</p>');
  expect(page).toContain('Generated Mar 20, 2026, 11:05 AM · 6 lines');
  expect(page).toContain('Not included: 1 receipt in this period with no matching shift.');
  expect(page).toContain('<td class="n">¥12,000</td>');
  // The hotel has no image and so no photo section; this heading, with the full total instead of a
  // share, comes from its history.
  expect(page).toContain('Mar 4, 2026 · =Inn &quot;A&quot; · $200.00');
  // A receipt without a photo gets no page of its own.
  expect(page.match(/class="att"/g)).toHaveLength(1);
  expect(page.match(/<img /g)).toHaveLength(1);
  expect(page.match(/no photo/g)).toHaveLength(5);
  // Advice about entering rates is meant for the user, not for the payer who gets the page.
  expect(page).not.toContain('enter a USD rate');
  expect(page).toContain('No changes since capture.');
  expect(reportToHtml(report)).not.toContain('Receipt history');
});

test('a new report covers the assignment under way, else the last one', () => {
  const days = (startDate: string, endDate: string) => ({ startDate, endDate });
  const ended = assignmentOf('ended', days('2026-01-01', '2026-01-31'));
  const running = assignmentOf('running', days('2026-02-01', '2026-03-31'));
  const begun = assignmentOf('begun', days('2026-03-01', '2026-03-10'));
  const coming = assignmentOf('coming', days('2026-04-01', '2026-04-10'));
  // Asks for both defaults on the same day, March 5, so that range and assignment can be compared
  // side by side.
  const offered = (...assignments: (typeof ended)[]) => [
    defaultReportRange(assignments, '2026-03-05').from,
    defaultReportAssignment(assignments, '2026-03-05')?.id,
  ];
  // Two assignments cover March 5; the one that began later wins.
  expect(offered(ended, running, begun, coming)).toEqual(['2026-03-01', 'begun']);
  // With none under way, the one that has ended is preferred to the one still to come.
  expect(offered(ended, coming)).toEqual(['2026-01-01', 'ended']);
  // A closed assignment is passed over although its dates cover the day. The coming one is offered
  // as the assignment, but it gives no range: that starts 30 days before March 5 instead.
  expect(offered({ ...running, status: 'closed' }, coming)).toEqual(['2026-02-03', 'coming']);
  // Without assignments the same 30 days remain as the range, and no assignment is offered.
  expect(offered()).toEqual(['2026-02-03', undefined]);
});
