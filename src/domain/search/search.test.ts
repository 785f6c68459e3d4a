/*
 * Checks what a search finds, how each hit scores and in which order hits come, by running small
 * sets of records through the index builder and then a query. One helper fills in the kinds of
 * record a test leaves out and builds a fresh index for every search, so nothing carries over from
 * one query to the next; another reduces the outcome to the best score. The tables compare exact
 * sums, so a changed weight in the scoring means working out their numbers again. The last tests
 * cover the texts shown for each kind, the recent searches and the ranking of actions.
 */
import { expect, test } from 'vitest';
import { formatCents } from '../money/format-cents';
import { receiptOf } from '../receipts/test-records';
import type { Offer } from '../records/offer';
import type { Trip } from '../records/trip';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { resolveRecentSearches } from './recent-results';
import { rankSearchActions } from './search-actions';
import { buildSearchIndex, type SearchRecords } from './search-index';
import { searchRecords } from './search-records';

const CREATED = { createdAt: '2024-01-01T12:00:00.000Z', updatedAt: '2024-01-01T12:00:00.000Z' };

const NOTHING: SearchRecords = {
  hospitals: [],
  assignments: [],
  shifts: [],
  receipts: [],
  trips: [],
  credentials: [],
  offers: [],
};

/**
 * The index builder works in steps, and the index is the value it returns at the end, so the loop
 * must run until `done` before `step.value` can be searched. What it yields on the way is ignored.
 */
function search(records: Partial<SearchRecords>, query: string, cap?: number) {
  const steps = buildSearchIndex({ ...NOTHING, ...records });
  let step = steps.next();
  while (!step.done) step = steps.next();
  return searchRecords(step.value, query, cap);
}

/**
 * Reads the first hit of the first group, so it suits records of which one kind can match. No
 * group at all gives 0, which no real hit can have, since a document that scores 0 is left out.
 */
function scoreOf(records: Partial<SearchRecords>, query: string): number {
  return search(records, query)[0]?.hits[0]?.score ?? 0;
}

const DINER = receiptOf({
  id: 'diner',
  merchant: 'Bayside Diner',
  amountCents: 5_612,
  date: '2024-09-27',
  category: 'meals',
});

// Each part of the query adds its best score, and one part without a match makes the whole 0.
// "bayside diner" is two whole title words, 2 × 100, plus 2,000,000 because the title is exactly
// that; "Bayside!" merely begins it and gets 1,000,000. "bay" is a prefix worth 60, too little for
// either bonus. "bayside 9/27 $56" adds 100 for the word, 80 for the day and 50 for the dollars.
// "$56.1" means 5,610 cents, not 5,612, and "-56" is no amount, because a minus counts only before
// a currency sign.
test.each([
  ['bayside diner', 2_000_200],
  ['Bayside!', 1_000_100],
  ['bay', 60],
  ['$56', 50],
  ['56', 50],
  ['56.12', 80],
  ['$56.1', 0],
  ['-56', 0],
  ['9999999999999999', 0],
  ['sep 27', 80],
  ['27 September 2024', 80],
  ['Sept. 27, 2024', 80],
  ['9/27', 80],
  ['2024-9-27', 80],
  ['9/27/24', 80],
  ['9/27/2023', 0],
  ['9/27/23', 0],
  ['13/05', 0],
  ['2024-13-01', 0],
  ['september', 40],
  ['Sept. 2024', 40],
  ['sep, 2024', 40],
  ['9/2024', 40],
  ['2024-09', 40],
  ['bayside diner september', 240],
  ['september $56', 90],
  ['october', 0],
  ['sep 2023', 0],
  ['13/2024', 0],
  ['room 2024', 0],
  ['bayside meals', 140],
  ['meals bayside', 140],
  ['bayside 9/27 $56', 230],
  ['bayside_2024-09-27_meals', 220],
  ['bayside hotel', 0],
  ['$', 0],
  [' ’ … ', 0],
])('"%s" scores a dinner: %i', (query, score) => {
  expect(scoreOf({ receipts: [DINER] }, query)).toBe(score);
});

// Amounts are compared without their sign, so the negative ones must be found as well.
test.each([
  ['USD', -125_000],
  ['EUR', 8_500],
  ['CAD', -8_500],
  ['CHF', 8_500],
  ['JPY', 123_500],
])('an amount in %s is found as it is shown', (currency, amountCents) => {
  const receipts = [receiptOf({ amountCents, currency })];
  expect(scoreOf({ receipts }, formatCents(amountCents, currency))).toBeGreaterThan(0);
  // The step is a whole unit, because a query without decimals matches every amount within that
  // unit, and a smaller difference could still be found.
  expect(scoreOf({ receipts }, formatCents(amountCents + 100, currency))).toBe(0);
});

// "ed lakeside" has both title words and so 200, but no bonus, as the title doesn't begin that way
// round. "sep 15" falls inside the assignment without starting it, hence 60 instead of 80, while
// "9/15/25" asks for another year and finds nothing. "north valley" earns 40 a word, since the
// hospital's name stands outside the title. "minnesota" has to be found although the record says
// "MN".
test.each([
  ['lakeside ed', 2_000_200],
  ['lakeside', 1_000_100],
  ['ed lakeside', 200],
  ['sep 1', 80],
  ['sep 15', 60],
  ['9/15/24', 60],
  ['9/15/25', 0],
  ['oct 3', 80],
  ['feb 30', 0],
  ['october', 40],
  ['9/2024', 40],
  ['august', 0],
  ['november 2024', 0],
  ['north valley', 80],
  ['minnesota', 40],
])('"%s" scores an assignment: %i', (query, score) => {
  const hospitals = [hospitalOf('h', { name: 'North Valley Hospital', location: 'Duluth, MN' })];
  const dates = { startDate: '2024-09-01', endDate: '2024-10-03' };
  const assignments = [assignmentOf('a', { title: 'Lakeside ED', hospitalId: 'h', ...dates })];
  expect(scoreOf({ hospitals, assignments }, query)).toBe(score);
});

// "march" is the better of two readings for each record: a title word for the clinic, dated in
// September, and the month, worth 40, for the cafeteria.
test('a month is also a word, and is found within the days of a record', () => {
  const receipts = [
    receiptOf({ id: 'march', merchant: 'March Clinic', date: '2024-09-27' }),
    receiptOf({ id: 'mayo', merchant: 'Mayo Cafeteria', date: '2024-03-27' }),
  ];
  const found = (query: string) =>
    search({ receipts }, query)[0]?.hits.map(({ document, score }) => [document.id, score]);
  expect(found('march')).toEqual([
    ['march', 1_000_100],
    ['mayo', 40],
  ]);
  expect(found('march clinic')).toEqual([['march', 2_000_200]]);
  expect(found('may')).toEqual([['mayo', 60]]);
  const rent = receiptOf({ merchant: 'Rent', date: '2024-05-01', amountCents: 150_000 });
  // A year after a month must begin with 19 or 20, so 1500 stays an amount: 40 for the month and
  // 50 for the dollars.
  expect(scoreOf({ receipts: [rent] }, 'may 1500')).toBe(90);

  // The assignment runs over the turn of the year. "jan" matches by the month alone, but "1/2024"
  // also needs a day from January 2024 within the range, and there is none.
  const assignments = [assignmentOf('a', { startDate: '2024-11-20', endDate: '2025-02-03' })];
  const months = [
    'october',
    'nov',
    'december',
    'jan',
    '1/2025',
    '1/2024',
    '12/2025',
    'feb',
    'march',
  ];
  expect(months.filter((month) => scoreOf({ assignments }, month) > 0)).toEqual([
    'nov',
    'december',
    'jan',
    '1/2025',
    'feb',
  ]);
});

// The spelling that the title itself has ranks first, the other still matches. "jan's" must not be
// read as January, or the receipt from "JANS" would have to match that month.
test('a name with an apostrophe is found without it, and the other way round', () => {
  const receipts = ['McDonald’s', "St. Mary's Café", 'MCDONALDS F1234', 'JANS'].map((merchant, i) =>
    receiptOf({ id: `r${i}`, merchant }),
  );
  const found = (query: string) =>
    search({ receipts }, query)[0]?.hits.map((hit) => hit.document.id);
  expect(found('mcdonalds')).toEqual(['r2', 'r0']);
  expect(found("McDonald's")).toEqual(['r0', 'r2']);
  expect(found('st marys cafe')).toEqual(['r1']);
  expect(found("jan's")).toEqual(['r3']);
});

// The days are given out of order to show that the index sorts them. Five hits are kept by
// default, yet the total counts all eight.
test('of equally good hits the latest come first, and the others are counted', () => {
  const receipts = [3, 7, 1, 5, 2, 6, 4].map((day) =>
    receiptOf({ id: `r${day}`, merchant: 'Hotel', date: `2024-03-0${day}` }),
  );
  // February 31 doesn't exist, so this receipt comes after the dated ones, and its subtitle names
  // the category without a day.
  const undated = receiptOf({ id: 'r0', merchant: 'Hotel', date: '2024-02-31' });
  const shifts = [shiftOf('s', '2024-03-01 07:00', '2024-03-01 19:00', { location: 'Hotel Road' })];
  const groups = search({ receipts: [undated, ...receipts], shifts }, 'hotel');
  expect(groups).toMatchObject([
    { label: 'Shifts', total: 1 },
    { label: 'Receipts', total: 8 },
  ]);
  expect(groups[1]?.hits.map(({ document }) => document.id)).toEqual([
    'r7',
    'r6',
    'r5',
    'r4',
    'r3',
  ]);
  // With a cap below one no score can get into the hits, but matches are still counted and the
  // group stays.
  expect(search({ receipts }, 'hotel', -1)).toMatchObject([{ hits: [], total: 7 }]);
  expect(search({ receipts: [undated] }, 'hotel', 9)[0]?.hits[0]?.document.subtitle).toBe(
    'Lodging',
  );
});

test('each kind of record says what it is and when it was', () => {
  // Nothing in the shift itself says "Alder"; it is found through its assignment and the hospital
  // of that one.
  const shift = shiftOf('s1', '2026-03-05 19:00', '2026-03-06 07:00', { assignmentId: 'a' });
  const invoices = [
    { id: 'i1', reference: 'HG-1', amountCents: 5_600, sentOn: '2026-04-01', dueOn: '2026-05-01' },
  ];
  const offer = {
    id: 'o',
    ...CREATED,
    facility: 'Bayfront',
    rateCents: 20_000,
    unit: 'hour',
    startDate: '2026-05-01',
    endDate: '2026-05-03',
    notes: 'Alder',
  } as Offer;
  const trip: Trip = {
    id: 't',
    ...CREATED,
    date: '2025-03-05',
    from: 'Home',
    to: 'Alder',
    miles: 9,
    purpose: 'Shift',
    roundTrip: true,
  };
  // The deleted copy of the shift must not appear in the results.
  const records = {
    hospitals: [hospitalOf('alder', { name: 'Alder General', agency: 'Northstar' })],
    assignments: [assignmentOf('a', { title: 'Alder March', invoices })],
    shifts: [shift, { ...shift, id: 's2', deletedAt: CREATED.createdAt }],
    receipts: [receiptOf({ ...DINER, currency: 'EUR', notes: 'alder' })],
    trips: [trip],
    credentials: [{ id: 'c', ...CREATED, type: 'acls', notes: 'Alder', expiresOn: '2027-01-02' }],
    offers: [offer],
  } satisfies SearchRecords;
  // Special blanks and word joiners in the shown texts become plain blanks, so that the expected
  // strings can be typed normally.
  const shown = search(records, 'alder').flatMap(({ hits }) =>
    hits.map(({ document: { title, subtitle, day = '' } }) =>
      [title, subtitle, day].map((text) => text?.replace(/[\s\u2060]+/g, ' ')),
    ),
  );
  expect(shown).toEqual([
    ['ED shift', 'Alder General', 'Mar 5, 2026'],
    ['Alder March', 'Alder General · Mar 1 – Mar 31, 2026', ''],
    ['Bayside Diner', 'Sep 27, 2024 · Meals', ''],
    ['Home → Alder', 'Mar 5, 2025 · Shift', ''],
    ['Invoice HG-1', 'Alder March · Sent Apr 1, 2026', ''],
    ['ACLS', 'Expires Jan 2, 2027', ''],
    ['Bayfront', '$200.00/hour · May 1 – May 3, 2026', ''],
  ]);
  expect(search(records, '56.12')[0]?.hits[0]?.document).toMatchObject({ currency: 'EUR' });

  const result = (type: 'invoice' | 'receipt', id: string) =>
    ({ kind: 'result', type, id }) as const;
  const query = { kind: 'query', query: 'Alder' } as const;
  // A recent result is looked up by its type and id together: "i1" is an invoice, so the receipt
  // "i1" is dropped like the unknown "x". The typed query passes through unchanged.
  const recents = [result('invoice', 'i1'), query, result('receipt', 'i1'), result('receipt', 'x')];
  expect(resolveRecentSearches(recents, records)).toEqual([
    { kind: 'result', document: expect.objectContaining({ title: 'Invoice HG-1', parentId: 'a' }) },
    query,
  ]);
});

// An action can match by words that its title lacks, as "report" does for the tax summary, but
// "add r" still leaves just one. An amount or a lone sign names no action.
test.each([
  ['add', ['Add receipt', 'Add shift', 'Add mileage']],
  ['miles', ['Add mileage', 'Open mileage log']],
  ['report', ['Open reports', 'Tax summary']],
  ['log', ['Open mileage log', 'Add mileage']],
  ['add r', ['Add receipt']],
  ['56', []],
  ['$', []],
])('"%s" names the actions %j', (query, titles) => {
  expect(rankSearchActions(query).map(({ title }) => title)).toEqual(titles);
});
