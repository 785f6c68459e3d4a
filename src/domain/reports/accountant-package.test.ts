/*
 * Builds whole packages from one fixed year of records and checks what the summary, the
 * spreadsheets, the file names and the page make of them. `packageOf` starts from the full year
 * and swaps single kinds of records; `NOTHING` is the start for tests that need one thing alone.
 * The sums are worked out by hand from the shared year, so a change to those records moves the
 * expected numbers here.
 */
import { describe, expect, it, test } from 'vitest';
import { invoiceOf } from '../billing/test-records';
import { rangePeriod, yearPeriod } from '../dates/periods';
import { parseCsv } from '../printing/csv';
import { TAX_DISCLAIMER } from '../printing/disclaimers';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { TaxSummaryOptions } from '../records/tax-settings';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import {
  accountantPackageNotes,
  accountantPackageSummaryLines,
  buildAccountantPackage,
  isAccountantPackageEmpty,
  type AccountantPackageOptions,
  type AccountantPackageRecords,
} from './accountant-package';
import {
  accountantPackageCsvFiles,
  accountantPackageImageFiles,
  accountantPackageToCsv,
} from './accountant-package-files';
import { accountantPackageToHtml } from './accountant-package-page';
import { accountantPackageYears } from './accountant-package-years';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from './test-year';

/**
 * `changes` replaces a whole kind of record instead of adding to it. `options` is spread last, so
 * an explicit `tax: undefined` takes the year's tax options away.
 */
const packageOf = (
  changes: Partial<AccountantPackageRecords> = {},
  options: AccountantPackageOptions = {},
) =>
  buildAccountantPackage(YEAR, { ...YEAR_RECORDS, ...changes }, AFTER_THE_YEAR, {
    tax: YEAR_OPTIONS,
    ...options,
  });

const NOTHING: AccountantPackageRecords = {
  shifts: [],
  timesheets: [],
  assignments: [],
  hospitals: [],
  receipts: [],
  allocations: [],
  trips: [],
};

test('the package of a year, reckoned by hand', () => {
  const record = packageOf();
  // The hotel cost 1,000 CAD and counts as 750 at the rate of 0.75. Of the 1,925 in all, the
  // reimbursable part leaves out 300 for the licence and 20 for the lunch, which makes 1,605 on 8
  // of the 10 receipts.
  expect(accountantPackageSummaryLines(record).map(({ label, value }) => [label, value])).toEqual([
    // 640 - 640 + 410 for flights, 750 for the hotel, 300 for the car, 40 for fuel, 125 for meals
    // and 300 for the licence.
    ['Receipts', '10 receipts · $1,925.00'],
    ['Shift income received', '$5,475.00'],
    ['Deductible business expenses (Schedule C)', '$1,748.50'],
    // Without the licence and the lunch at the congress.
    ['Reimbursable expenses', '8 receipts · $1,605.00'],
    ['Business mileage', '200 mi · $148.50'],
    ['Work days', '5 across 2 states'],
    ['Tax home', '9 Pecan St, Austin, TX · TX'],
    ['Work days away from tax home', '5'],
    ['Assignments', '2'],
  ]);
  expect(accountantPackageNotes(record)).toEqual([
    'Personal receipts excluded',
    'Converted to USD at your rates: CAD 2026 at 0.75.',
    TAX_DISCLAIMER,
  ]);

  const csv = parseCsv(accountantPackageToCsv(record, YEAR_RECORDS));
  expect(csv[0]).toEqual(['2026 accountant package', 'Personal receipts excluded']);
  // The reference is built from date, merchant and amount in the receipt's own currency. The slice
  // skips it and takes the columns from "Date" to "Allocated to shifts"; the row shows 1000.00
  // CAD, not the converted 750.
  const hotel = csv.find(([reference]) => reference === '2026-03-03_harbor-hotel_1000.00');
  expect(hotel?.slice(1, 10)).toEqual([
    '2026-03-03',
    'Harbor Hotel',
    '1000.00',
    '',
    'CAD',
    'lodging',
    'reimbursable',
    'none',
    '1000.00',
  ]);
  expect(csv).toContainEqual(['Total', '', '', '1925.00']);
  expect(csv.map(([title]) => title)).toEqual(
    expect.arrayContaining(['2026 tax summary', '2026 income', '2026 work by state']),
  );
  // The summary speaks of the tax home, yet there is no `tax-home.csv`, which is written only when
  // the package has a `taxHome` report.
  expect(accountantPackageCsvFiles(record, YEAR_RECORDS).map(({ path }) => path)).toEqual([
    'receipts.csv',
    'mileage.csv',
    'schedule-c.csv',
    'work-by-state.csv',
    'expense-reports/a-week-at-mercy.csv',
    'expense-reports/a-long-weekend-at-birch-valley.csv',
    'income.csv',
  ]);
});

test('the receipts say what one of their payers has paid back already', () => {
  const receipts = [receiptOf({ id: 'flight', date: '2026-02-15', amountCents: 41_260 })];
  // Half of the flight for each of two shifts: 41,260 / 2 = 20,630 cents. Only the first half has
  // been paid back.
  const share = { receiptId: 'flight', amountCents: 20_630 };
  const allocations = [
    allocationOf({ ...share, id: 'paid', shiftId: 's1', reimbursement: 'reimbursed' }),
    allocationOf({ ...share, id: 'open', shiftId: 's2', reimbursement: 'none' }),
  ];
  // The allocations are passed twice: once to build the package, and again for the ledger, which
  // works out from them what was paid back.
  const csv = accountantPackageToCsv(packageOf({ receipts, allocations }), { allocations });
  expect(csv).toContain('$206.30 was paid back. Only the other $206.30 counts as a cost.');
});

test('personal receipts are in it when wanted, and money without a rate is in no sum', () => {
  const record = packageOf({}, { includePersonal: true, tax: undefined });
  // Eleven receipts are counted, the personal one and the hotel in CAD among them, but the sum
  // leaves the CAD amount out.
  expect(accountantPackageSummaryLines(record)[0]?.value).toBe('11 receipts · $1,274.00');
  expect(accountantPackageNotes(record).slice(0, 2)).toEqual([
    'Personal receipts included',
    'Receipts in CAD 2026 are left out of these totals until you enter a USD rate for that year.',
  ]);
});

describe('what a receipt and a report are called', () => {
  // Date, merchant and amount are the same for every toll, so their references collide and need
  // numbers; `minute` sets the order in which they were created.
  const toll = (id: string, minute: number, fields = {}) =>
    receiptOf({
      id,
      createdAt: `2026-03-01T10:0${minute}:00.000Z`,
      date: '2026-03-01',
      merchant: 'Bæy Bridge™ Tolls',
      amountCents: 275,
      ...fields,
    });
  const pathsOf = (receipts: AccountantPackageRecords['receipts']) =>
    Object.fromEntries(
      accountantPackageImageFiles(packageOf({ receipts })).map((file) => [
        file.receiptId,
        file.path,
      ]),
    );

  it('stays when a receipt is added or turns out to be personal', () => {
    // The later toll is listed first on purpose: the number follows `createdAt`, not the place in
    // the list. The extension is lowercased, and a photo without one gets `jpg`.
    const tolls = [toll('second', 2, { imageUri: 'x/b' }), toll('first', 1, { imageUri: 'a.PNG' })];
    const paths = {
      first: 'receipts/2026-03-01_b-y-bridgetm-tolls_2.75.png',
      second: 'receipts/2026-03-01_b-y-bridgetm-tolls_2.75-2.jpg',
    };
    expect(pathsOf(tolls)).toEqual(paths);
    // The third toll was created last, so it must not move the names of the other two.
    expect(pathsOf([toll('third', 3, { imageUri: 'c' }), ...tolls])).toMatchObject(paths);
    const [second, first] = tolls;
    // The first toll leaves the package once it is personal, yet the second keeps its `-2`.
    // References must therefore be given out before personal receipts are left out, or names
    // already handed over would change.
    const ownFirst = { ...first!, classification: 'personal' as const };
    expect(pathsOf([second!, ownFirst])).toEqual({ second: paths.second });
  });

  it('is never the name of another, nor too long for a link', () => {
    // "Mercy 2" takes `mercy-2` first, so the second "Mercy" has to move on to `mercy-3`. A title
    // without a usable character falls back to `receipt`. The long one has 200 characters and is
    // cut to 79, with no hyphen at its end.
    const titles = ['Mercy 2', 'Mercy', 'Mercy', '日本', `${'Long '.repeat(40)}`];
    const assignments = titles.map((title, i) => assignmentOf(`a${i}`, { title }));
    const trips = assignments.map(({ id }) => ({ ...YEAR_RECORDS.trips[0]!, id, shiftId: id }));
    const shifts = assignments.map(({ id }) =>
      shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId: id }),
    );
    // Only the ledger reads the allocations in the second argument, and it is not looked at here,
    // so `NOTHING` will do.
    const files = accountantPackageCsvFiles(packageOf({ assignments, trips, shifts }), NOTHING);
    const names = files.flatMap(({ path }) => /^expense-reports\/(.*)\.csv$/.exec(path)?.[1] ?? []);
    expect(names.slice(0, 4)).toEqual(['mercy-2', 'mercy', 'mercy-3', 'receipt']);
    expect(names[4]).toMatch(/^(long-){15}long$/);
  });
});

test('a quarter without a trip counts fuel as the year’s trips have it', () => {
  const fuel = receiptOf({ date: '2026-05-05', category: 'fuel', amountCents: 4_000 });
  const quarter = rangePeriod('2026-04-01', '2026-06-30');
  // The quarter itself has no trip in either case. With trips elsewhere in the year the fuel gives
  // no line of its own; with none at all its 4,000 cents are a cost. Judged by the quarter alone,
  // the same fuel would count there and not in the year.
  const linesWith = (trips: AccountantPackageRecords['trips']) => {
    const records = { ...NOTHING, receipts: [fuel], trips };
    return buildAccountantPackage(quarter, records, AFTER_THE_YEAR).tax.lines;
  };
  expect(linesWith(YEAR_RECORDS.trips)).toEqual([]);
  expect(linesWith([])).toMatchObject([{ line: '24a', grossCents: 4_000 }]);
});

test('a package is empty only without work, costs and income', () => {
  // Sent in December 2026 and paid in January 2027, this one invoice gives both years something to
  // show, and the years around them nothing.
  const invoices = [invoiceOf('december', { sentOn: '2026-12-20', paidOn: '2027-01-15' })];
  const records = { ...NOTHING, assignments: [assignmentOf('a', { invoices })] };
  const of = (year: number) => buildAccountantPackage(yearPeriod(year), records, AFTER_THE_YEAR);
  expect([2025, 2026, 2027, 2028].map((year) => isAccountantPackageEmpty(of(year)))).toEqual([
    true,
    false,
    false,
    true,
  ]);
  // The closing `</ol>` proves that no further section follows: a year with income alone has just
  // these two.
  expect(accountantPackageToHtml(of(2027))).toContain(
    '<li>Schedule C summary</li><li>Income</li></ol>',
  );
});

test('an allowance and an adjustment need no receipt to be in a package, nor to offer its year', () => {
  const allowance = assignmentOf('a', { perDiem: { enabled: true } });
  const records = { ...NOTHING, assignments: [allowance] };
  const isEmpty = (stored: AccountantPackageRecords, tax: Partial<TaxSummaryOptions>) =>
    isAccountantPackageEmpty(
      buildAccountantPackage(YEAR, stored, AFTER_THE_YEAR, { tax: { ...YEAR_OPTIONS, ...tax } }),
    );
  // The same allowance counts only under the per diem method for meals; with the year's own
  // options the package stays empty. For an adjustment, a single cent is enough.
  expect(isEmpty(records, { mealMethod: 'per_diem' })).toBe(false);
  expect(isEmpty(records, {})).toBe(true);
  expect(isEmpty(NOTHING, { adjustments: { 2026: { hsaContributionsCents: 1 } } })).toBe(false);
  // The list of years does not know the method for meals, so it offers 2026 because of the
  // allowance alone.
  expect(accountantPackageYears(records, 2027)).toEqual([2027, 2026]);
});

test('the page lists its parts, and has a page for each photo when there are images', () => {
  // The angle brackets in the merchants would break the page if they got into it unescaped; the
  // reference drops them.
  const photographed = ['photo', 'lost photo'].map((id) =>
    receiptOf({ id, date: '2026-03-05', merchant: `<${id}>`, imageUri: id }),
  );
  const record = packageOf({ receipts: [...YEAR_RECORDS.receipts, ...photographed] });
  const plain = accountantPackageToHtml(record);
  expect(plain.match(/<li>.*?<\/li>/g)?.join('')).toBe(
    '<li>Schedule C summary</li><li>Income</li><li>Work by state</li><li>Mileage log</li><li>Expense report — A week at Mercy</li><li>Expense report — A long weekend at Birch Valley</li><li>Receipts</li>',
  );
  expect(plain).toContain('12 receipts for 2026; images aren’t included.');
  expect(plain).not.toContain('image file names');
  expect(plain).not.toContain('class="att"');

  const inZip = accountantPackageToHtml(record, 'beside files');
  expect(inZip).toContain('images are separate files in the receipts folder, named by reference.');
  expect(inZip).toContain('and the receipt image file names.');

  // The map has an image for only one of the two photographed receipts. The other still gets its
  // page, which accounts for the single notice of a missing image.
  const illustrated = accountantPackageToHtml(record, new Map([['photo', 'data:x']]));
  expect(illustrated).toContain(
    '<h3>2026-03-05_photo_10.00 · Mar 5, 2026</h3><img src="data:x"></section>',
  );
  expect(illustrated).toContain('12 receipts for 2026; images follow, one per page.');
  expect(illustrated.match(/No image attached for this receipt/g)).toHaveLength(1);

  // Where no receipt has a photo, nothing speaks of images.
  const without = accountantPackageToHtml(packageOf(), new Map());
  // An empty map would mean photos as pages, but whether any receipt has a photo is asked first,
  // so the title stays the plain one.
  expect(without).toContain('<li>Receipts</li>');
  expect(without).toContain('10 receipts for 2026.');
});
