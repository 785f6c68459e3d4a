/*
 * Checks which suggestions deductionSuggestions makes, in which order, and what silences them. The
 * calls go through suggest or ids, which lay a few records over NOTHING: the year 2025 seen from
 * 30 June, with one assignment and no receipts. That assignment is enough to bring up the five
 * common costs, so many expectations are COMMON_IDS with something put before it or taken out.
 */
import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { CardTransaction } from '../records/card-transaction';
import type { Credential } from '../records/credential';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { deductionSuggestions } from './deduction-suggestions';

const CREATED = { createdAt: '2025-01-01T12:00:00.000Z', updatedAt: '2025-01-01T12:00:00.000Z' };

const MARCH = { hospitalId: 'H', startDate: '2025-03-01', endDate: '2025-03-31' };

const NOTHING = {
  year: 2025,
  today: '2025-06-30',
  credentials: [],
  receipts: [],
  transactions: [],
  trips: [],
  // Near home, so that it asks for no trip.
  assignments: [assignmentOf('A', { ...MARCH, awayFromTaxHome: false })],
  hospitals: [],
  dismissedIds: [],
};

const suggest = (records: Partial<Parameters<typeof deductionSuggestions>[0]>) =>
  deductionSuggestions({ ...NOTHING, ...records });
const ids = (records: Partial<Parameters<typeof deductionSuggestions>[0]>) =>
  suggest(records).map(({ id }) => id);

/**
 * In the order of COMMON_COSTS, which the result keeps: the tests compare whole lists and take
 * slices by position.
 */
const COMMON = ['cme', 'malpractice', 'phone_internet', 'professional_dues', 'health_insurance'];
const COMMON_IDS = COMMON.map((kind) => `${kind}:2025`);

const line = (date: string, description: string, amountCents = 2000): CardTransaction => ({
  id: `txn_${date}`,
  date,
  description,
  amountCents,
  importedAt: CREATED.createdAt,
});

test('a year without work or receipts asks for nothing', () => {
  // Issued within 2024, so its fee would be asked for if that year had any work or receipt.
  const license: Credential = { ...CREATED, id: 'c', type: 'acls', issuedOn: '2024-03-01' };
  expect(ids({ year: 2024, credentials: [license] })).toEqual([]);
  expect(ids({})).toEqual(COMMON_IDS);
});

test('a licence’s fee is looked for among all receipts, also of the year before', () => {
  const license: Credential = {
    ...CREATED,
    id: 'c',
    type: 'state_license',
    state: 'TX',
    issuedOn: '2023-01-10',
    expiresOn: '2025-01-10',
  };
  const feeOn = (date: string) => [receiptOf({ date, category: 'licensing' })];
  // From 11 October to 10 January are 91 days, one more than the window allows; 12 October is
  // exactly 90 days away and still counts. The expiry date is used, as the issue date lies in
  // 2023.
  expect(suggest({ credentials: [license], receipts: feeOn('2024-10-11') })[0]).toEqual({
    id: 'credential_fee:c:2025-01-10',
    kind: 'credential_fee',
    title: 'State license · TX fee',
    detail:
      'State license renewal and registration fees are commonly recorded under taxes and licenses. No licensing receipt was found near 2025-01-10.',
    action: 'receipt',
    category: 'licensing',
    merchant: 'State license · TX',
    date: '2025-01-10',
  });
  expect(ids({ credentials: [license], receipts: feeOn('2024-10-12') })).toEqual(COMMON_IDS);
  // Nobody renews months ahead.
  expect(ids({ credentials: [license], today: '2025-01-09' })).toEqual(COMMON_IDS);
});

test('the way to an away assignment is asked for once it has begun', () => {
  // With a start on 10 March, a flight or trip counts from 3 to 11 March.
  const assignments = [assignmentOf('A', { ...MARCH, startDate: '2025-03-10' })];
  const hospitals = [hospitalOf('H', { state: 'TX', location: 'Austin, TX' })];
  const away = { assignments, hospitals, taxHome: { state: 'WA' as const } };
  expect(suggest(away)[0]).toMatchObject({
    id: 'travel_mileage:A',
    title: 'Travel to Hospital H',
    place: 'Austin, TX',
    action: 'trip',
  });
  const flight = (date: string) => ({ receipts: [receiptOf({ date, category: 'airfare' })] });
  expect(ids({ ...away, ...flight('2025-03-02') })).toContain('travel_mileage:A');
  // Bought more than five weeks before the start, so the date can't count. What can is the link
  // from the receipt through its allocation and shift to the assignment.
  const bookedAhead = (category: 'airfare' | 'meals', assignmentId: string) => ({
    receipts: [receiptOf({ id: 'r', date: '2025-02-01', category })],
    shifts: [shiftOf('s', '2025-03-10 07:00', '2025-03-10 19:00', { assignmentId })],
    allocations: [allocationOf({ receiptId: 'r', shiftId: 's' })],
  });
  // A ticket for a shift of assignment B doesn't speak for A, and a meal is no fare even when it
  // is linked to A.
  expect(ids({ ...away, ...bookedAhead('airfare', 'B') })).toContain('travel_mileage:A');
  expect(ids({ ...away, ...bookedAhead('meals', 'A') })).toContain('travel_mileage:A');
  for (const silent of [
    bookedAhead('airfare', 'A'),
    flight('2025-03-03'),
    flight('2025-03-11'),
    { today: '2025-03-09' },
    { taxHome: { state: 'TX' as const } },
    { taxHome: undefined },
  ]) {
    // Silent are, in turn, a ticket linked to A, a flight on the first and on the last day of the
    // window, the day before the start, a tax home in the hospital's state, and no tax home.
    expect(ids({ ...away, ...silent })).toEqual(COMMON_IDS);
  }
});

const paid = (date: string, amountCents = 2000) =>
  receiptOf({ id: date, merchant: 'Chartpilot', category: 'other', date, amountCents });
/**
 * These are 30 days apart, so the next one is due another 30 days on, on 5 April.
 */
const MONTHS = [paid('2025-01-05'), paid('2025-02-04'), paid('2025-03-06')];

test('a cost that was due is missed after a week, unless it was paid at another price', () => {
  const missing = 'recurring:chartpilot:2025-04-05';
  expect(ids({ receipts: MONTHS, today: '2025-04-12' })).toEqual(COMMON_IDS);
  expect(ids({ receipts: MONTHS, today: '2025-04-13' })).toEqual([missing, ...COMMON_IDS]);
  // The price is 3000 instead of 2000, but the merchant alone tells that the due charge came.
  const raised = { receipts: [...MONTHS, paid('2025-04-06', 3000)] };
  expect(ids({ ...raised, today: '2025-04-13' })).toEqual(COMMON_IDS);
});

test('a repeating charge without a receipt is named once, and never one that has a receipt', () => {
  const lines = ['2025-01-05', '2025-02-04', '2025-03-06'].map((date) => line(date, 'ACEP DUES'));
  // The March line speaks of dues as well. As the recurring suggestion names it already, the one
  // for professional dues is left out, and four common costs remain.
  expect(suggest({ transactions: lines })).toEqual([
    expect.objectContaining({
      id: 'recurring:acep dues:2025-03-06',
      title: 'Acep Dues repeats every month',
      transactionId: 'txn_2025-03-06',
    }),
    ...COMMON.filter((kind) => kind !== 'professional_dues').map((kind) =>
      expect.objectContaining({ kind }),
    ),
  ]);
  // Hiding the recurring suggestion must not bring the same charge back under another heading.
  expect(
    ids({ transactions: lines, dismissedIds: ['recurring:acep dues:2025-03-06'] }),
  ).not.toContain('professional_dues:2025');

  // The receipt bears another name than the bank gives.
  const receipts = [receiptOf({ merchant: 'College', date: '2025-03-06', amountCents: 2000 })];
  // Day and amount pair the receipt with the March line. On 20 March the next charge isn't due
  // yet, so nothing is missing either.
  const suggested = suggest({ transactions: lines, receipts, today: '2025-03-20' });
  expect(suggested.map(({ transactionId }) => transactionId)).not.toContain('txn_2025-03-06');
});

test('common costs are taken from the statement, and left out where a receipt tells of them', () => {
  const transactions = [
    line('2025-02-01', 'VERIZON WIRELESS 800-555-0100', 8000),
    line('2025-02-05', 'AETNA INTERNET PMT', 64_000),
  ];
  // The Aetna line is later and contains "internet", but an insurer's line doesn't count as a
  // phone cost, so Verizon's is taken.
  expect(suggest({ transactions })[2]).toMatchObject({
    id: 'phone_internet:2025',
    detail: expect.stringMatching(/^Verizon Wireless is on your statement without a receipt\. The/),
    amountCents: 8000,
    date: '2025-02-01',
    transactionId: 'txn_2025-02-01',
  });
  const notes = 'Spring conference';
  const certificate: Credential = { ...CREATED, id: 'c', type: 'malpractice_coi', agency: 'Acme' };
  // The note settles CME and the certificate settles malpractice, the first two of the list.
  expect(ids({ receipts: [receiptOf({ notes })], credentials: [certificate] })).toEqual(
    COMMON_IDS.slice(2),
  );

  // Nobody has said that this one is private.
  const premium = receiptOf({ merchant: 'MedPro', category: 'other', classification: 'personal' });
  expect(ids({ receipts: [premium] })).toEqual(COMMON_IDS);
  // Once the user has set the classification, even a personal receipt counts as a record of the
  // cost.
  expect(ids({ receipts: [{ ...premium, classificationSetByUser: true }] })).not.toContain(
    'malpractice:2025',
  );

  // A bill may be paid weeks later, and in parts: to add those would deduct it twice.
  const bill = { ...premium, amountCents: 370_000, classification: 'tax_deductible' } as const;
  const parts = ['2025-04-20', '2025-10-20'].map((date) => line(date, 'MEDPRO GROUP', 185_000));
  // Two halves of 185,000 make up the bill of 370,000, and neither equals it. The receipt settles
  // malpractice by its merchant, before the statement lines are searched for it.
  expect(ids({ receipts: [bill], transactions: parts })).not.toContain('malpractice:2025');
});
