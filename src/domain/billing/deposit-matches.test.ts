/*
 * Checks which invoices a deposit is proposed for, how a chosen set is paid from it, and which
 * invoices are open or paid by hand to begin with. Most cases build assignments from a payer and
 * its invoices, derive from them what can be paid, and read the first proposal as a short text of
 * ids, kind and a number. An invoice given no amount is for 100,000 cents, which the sums in the
 * cases build on. Helpers that start from open invoices alone leave out rival payers and other
 * deposits; cases about those go through `payableInvoices`.
 */
import { expect, test } from 'vitest';
import type { Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { assignmentOf } from '../shifts/test-records';
import {
  allocateDeposit,
  likelyMatches,
  likelyMatchesBesideExpenses,
  likelyMatchesWithExpenses,
  paidAround,
} from './deposit-matches';
import {
  inDepositWindow,
  invoiceBalanceCents,
  invoicesPaidByHand,
  openInvoices,
  payableInvoices,
  type OpenInvoice,
} from './open-invoices';
import { depositOf, invoiceOf } from './test-records';

const HARBOR = 'Harbor Staffing LLC';

/**
 * The rate is zero because only the payer's name and the invoices matter here.
 */
const paidBy = (id: string, payer: string, invoices: Invoice[]) =>
  assignmentOf(id, { pay: { rateCents: 0, unit: 'hour', payer }, invoices });

/**
 * Passes no deposits, so whatever is not marked as paid is open with its whole amount.
 */
const openOf = (...assignments: ReturnType<typeof assignmentOf>[]) =>
  openInvoices({ assignments, hospitals: [] }, []);

/** What a deposit is for when nobody else might have paid it. */
const matchesAmong = (deposit: Deposit, open: readonly OpenInvoice[], limit?: number) =>
  likelyMatches(deposit, { open, paidByHand: [], payers: [], undecided: [] }, limit);

test('a deposit can pay an invoice from a week before it was sent', () => {
  // Both ends belong to the window: 02-23 and 07-30 are inside, the days just before and after
  // them are not.
  const dates = ['2026-02-22', '2026-02-23', '2026-07-30', '2026-07-31'];
  expect(dates.map((date) => inDepositWindow(depositOf('d', { date }), invoiceOf('i')))).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

test('invoices are open as far as no deposit has paid them', () => {
  // The deposit takes the id of the invoice it pays. The assignment must be called 'a', as in the
  // records below.
  const paying = (invoiceId: string, amountCents: number) =>
    depositOf(invoiceId, { applications: [{ assignmentId: 'a', invoiceId, amountCents }] });
  const invoices = [
    invoiceOf('later', { dueOn: '2026-05-01' }),
    invoiceOf('part'),
    invoiceOf('covered'),
    invoiceOf('by hand', { paidOn: '2026-04-01', paidCents: 90_000 }),
    invoiceOf('rest by hand', { paidOn: '2026-04-01' }),
    invoiceOf('written off', { paidOn: '2026-04-01', paidCents: 0 }),
    invoiceOf('less a fee', { paidOn: '2026-04-01', paidCents: 99_000 }),
    invoiceOf('long ago', { paidOn: '2025-04-01', dueOn: '2025-04-01' }),
  ];
  const records = { assignments: [paidBy('a', HARBOR, invoices)], hospitals: [] };
  const deposits = [
    paying('part', 60_000),
    paying('covered', 100_000),
    paying('rest by hand', 70_000),
    paying('less a fee', 99_000),
  ];
  // The order is by due date, not as listed: 'part' comes before 'later'. Of its 100,000, 60,000
  // are paid, which leaves 40,000.
  expect(
    openInvoices(records, deposits).map(({ invoice, balanceCents }) => [invoice.id, balanceCents]),
  ).toEqual([
    ['part', 40_000],
    ['later', 100_000],
  ]);
  // A mark by hand closes an invoice whatever was paid: 'by hand' has no balance although only
  // 90,000 of 100,000 came, and neither has the one written off with 0.
  expect(invoices.map((invoice) => invoiceBalanceCents(invoice, deposits))).toEqual([
    100_000, 40_000, 0, 0, 0, 0, 0, 0,
  ]);

  // Here the balance is the money marked as paid that no deposit accounts for: 100,000 less 70,000
  // leaves 30,000 for 'rest by hand'. 'less a fee' is fully covered by its deposit and 'written
  // off' brought no money, so both are absent.
  expect(invoicesPaidByHand(records, deposits)).toMatchObject([
    { invoice: { id: 'long ago' }, balanceCents: 100_000 },
    { invoice: { id: 'by hand' }, balanceCents: 90_000 },
    { invoice: { id: 'rest by hand' }, balanceCents: 30_000 },
  ]);
});

const unknownName = { description: 'X' };

// The last column gives ids, kind and score. 350,000 is the first and third invoice together,
// 99,000 is a hundredth short of the first, and 60,000 is more than half of it. 40,000 is less
// than half of even the smallest, and 900,000 exceeds the 550,000 of all three. A part payment
// needs a payer's name that fits, while an exact amount is still proposed without one, at a lower
// score.
test.each<[string, Partial<Deposit>, string]>([
  ['exact, of three', { amountCents: 350_000 }, '1+3 exact 1'],
  ['less a wire fee', { amountCents: 99_000 }, '1 within_fees 0.9'],
  ['a part of the earliest', { amountCents: 60_000 }, '1 short 0.7'],
  ['less than half of any', { amountCents: 40_000 }, 'none'],
  ['more than all', { amountCents: 900_000 }, 'none'],
  ['late', { amountCents: 200_000, date: '2026-04-17', ...unknownName }, '2 exact 0.6'],
  ['a part, by an unknown name', { amountCents: 60_000, ...unknownName }, 'none'],
])('the likeliest invoices of a deposit: %s', (_, fields, expected) => {
  const invoices = [
    invoiceOf('1'),
    invoiceOf('2', { amountCents: 200_000 }),
    invoiceOf('3', { amountCents: 250_000 }),
  ];
  const deposit = depositOf('d', fields);
  const [best] = matchesAmong(deposit, openOf(paidBy('a', HARBOR, invoices)));
  const ids = best?.invoices.map(({ invoice }) => invoice.id).join('+');
  expect(best ? `${ids} ${best.kind} ${best.score}` : 'none').toBe(expected);
});

test('invoices match together with those of their payer, however its name is written', () => {
  // The first two names differ only in case and spacing, so they are one payer. 'Bay' is another,
  // with an invoice for as much as the second.
  const open = openOf(
    paidBy('a', 'HARBOR  staffing llc', [invoiceOf('1')]),
    paidBy('b', HARBOR, [invoiceOf('2', { amountCents: 200_000 })]),
    paidBy('c', 'Bay', [invoiceOf('3', { amountCents: 200_000 })]),
  );
  // Both '1' and '2' and '1' and '3' add up to 300,000, but only the first pair has a single
  // payer.
  const suggestions = matchesAmong(depositOf('d', { amountCents: 300_000 }), open);
  expect(suggestions.map(({ invoices }) => invoices.map(({ invoice }) => invoice.id))).toEqual([
    ['1', '2'],
  ]);
  // Of equal amounts the name decides.
  const same = matchesAmong(depositOf('d', { amountCents: 200_000 }), open, 2);
  expect(same.map(({ invoices }) => invoices[0]?.invoice.id)).toEqual(['2', '3']);
});

test('a deposit is the money that an invoice was marked as paid with', () => {
  const paid = (id: string, paidOn: string, paidCents = 100_000) =>
    invoiceOf(id, { paidOn, paidCents });
  const invoices = [
    paid('week before', '2026-03-27'),
    paid('same week', '2026-04-03'),
    paid('another amount', '2026-04-01', 99_000),
  ];
  const byHand = invoicesPaidByHand(
    { assignments: [paidBy('a', HARBOR, invoices)], hospitals: [] },
    [],
  );
  const open = openOf(paidBy('b', HARBOR, [invoiceOf('open')]));
  const likely = (date: string) =>
    likelyMatches(depositOf('d', { date }), {
      open,
      paidByHand: byHand,
      payers: [],
      undecided: [],
    }).map(({ invoices: [first] }) => first?.invoice.id);
  // Of the marked invoices the nearest date comes first: 2 days away, then 5. Both go before the
  // open one of the same amount. The one marked with 99,000 is not proposed.
  expect(likely('2026-04-01')).toEqual(['same week', 'week before', 'open']);
  // By then the marks are more than two weeks old, and only the open invoice is left.
  expect(likely('2026-04-20')).toEqual(['open']);
  // The bank names another payer, who owes just as much.
  const named = depositOf('d', { date: '2026-04-01', description: 'ATLAS LOCUMS' });
  // Atlas is open for the same 100,000 that others were marked as paid with. The name in the
  // description outweighs the mark.
  const atlas = openOf(paidBy('c', 'Atlas', [invoiceOf('atlas')]));
  const payable = { open: atlas, paidByHand: byHand, payers: [], undecided: [] };
  expect(likelyMatches(named, payable, 1)[0]?.invoices[0]?.invoice.id).toBe('atlas');

  // Whatever of it the statement lacks, the invoice stays paid.
  const { applications, shortCents } = allocateDeposit(95_000, byHand.slice(0, 1));
  expect([applications[0]?.amountCents, shortCents]).toEqual([95_000, 0]);
});

// The second column is the invoice that may be proposed. In the first row there is none: the
// description names a payer that the user works for, though it has no invoices.
test.each([
  ['MERCY HOSP PAYROLL', ''],
  ['HARBOR STAFFING ACH', 'harbor'],
  // Who pays stays open: another hospital, or none that the user works for.
  ['HOSPITAL PAYROLL', 'harbor'],
  ['ACH CREDIT 4711', 'harbor'],
])('the pay of one payer is for no invoice of another: %s', (description, likely) => {
  const assignments = [
    paidBy('a', HARBOR, [invoiceOf('harbor')]),
    // Pays by timesheet.
    paidBy('b', 'Mercy Hospital', []),
  ];
  // Goes through the assignments because the payer without invoices must be known too; a list of
  // open invoices would not show it.
  const payable = payableInvoices({ assignments, hospitals: [] }, []);
  const deposit = depositOf('d', { description });
  const ids = likelyMatches(deposit, payable).flatMap(({ invoices }) =>
    invoices.map(({ invoice }) => invoice.id),
  );
  expect(ids.join()).toBe(likely);
});

test('expenses that are paid back are no part of an invoice’s payment', () => {
  const assignments = [paidBy('a', HARBOR, [invoiceOf('larger'), invoiceOf('as much')])];
  const payable = payableInvoices({ assignments, hospitals: [] }, []);
  // The matcher can be swapped, so the same deposit can be tried with and without a thought for
  // expenses.
  const kindsOf = (amountCents: number, matches = likelyMatches) =>
    matches(depositOf('d', { amountCents }), payable).map(({ kind }) => kind);
  expect(kindsOf(61_634)).toEqual(['short']);
  // An amount that looks like a part payment may be expenses, so nothing is proposed beside them.
  // Whole amounts, as in the next check, still are.
  expect(kindsOf(61_634, likelyMatchesBesideExpenses)).toEqual([]);
  expect(kindsOf(100_000, likelyMatchesBesideExpenses)).toEqual(['exact', 'exact']);
  // They may come with it, which looks like a part of the next invoice's.
  const both = depositOf('d', { amountCents: 161_634 });
  // Read as two invoices, 161,634 is short of 200,000.
  expect(likelyMatches(both, payable)).toMatchObject([{ kind: 'short', openCount: 2 }]);
  // With expenses of 61,634 taken off, exactly 100,000 is left for one invoice, and the difference
  // is those expenses. The 90,000 fit nothing.
  expect(likelyMatchesWithExpenses(both, payable, [90_000, 61_634])[0]).toMatchObject({
    openCount: 1,
    differenceCents: 61_634,
  });
});

// In each row several choices come near the amount, and the text names the rule that decides. In
// the first, 200,000 and 100,000 marked as paid equal the open 300,000. In the second, '1' and '2'
// together equal '3'. In the third, 100,000 plus 28 times 1,000 is the one exact hit among 30. In
// the fourth, both are 500 away, and the larger wins as money may be missing but not added. In the
// last, 100 away beats 600.
test.each<[string, number, Invoice[], string]>([
  [
    'what was marked as paid, rather than an open one that would never be asked for',
    300_000,
    [
      invoiceOf('open', { amountCents: 300_000 }),
      invoiceOf('paid', { amountCents: 200_000, paidOn: '2026-12-31' }),
      invoiceOf('also paid', { paidOn: '2026-03-17' }),
    ],
    'also paid+paid',
  ],
  [
    'the first ones, as payers pay in order',
    300_000,
    [
      invoiceOf('1', { paidOn: '2026-04-20' }),
      invoiceOf('2', { paidOn: '2026-04-20', amountCents: 200_000 }),
      invoiceOf('3', { paidOn: '2026-04-20', amountCents: 300_000 }),
    ],
    '1+2',
  ],
  [
    'the one of just that amount, however many are open',
    128_000,
    Array.from({ length: 30 }, (_, i) => invoiceOf(`${i}`, { amountCents: 100_000 + 1_000 * i })),
    '28',
  ],
  [
    'one that a fee was taken from, and none that it was added to',
    99_500,
    [invoiceOf('less', { amountCents: 99_000 }), invoiceOf('more')],
    'more',
  ],
  [
    'the nearest amount',
    99_900,
    [invoiceOf('near', { amountCents: 100_500 }), invoiceOf('nearer')],
    'nearer',
  ],
])('of equally likely invoices: %s', (_, amountCents, invoices, expected) => {
  const payable = payableInvoices(
    { assignments: [paidBy('a', HARBOR, invoices)], hospitals: [] },
    [],
  );
  const [best] = likelyMatches(depositOf('d', { amountCents }), payable);
  expect(best?.invoices.map(({ invoice }) => invoice.id).join('+')).toBe(expected);
});

// The last column gives ids, kind and the deposit less the invoices: 30,000 for 100,000 is -70000.
// That is under half, which is enough only because the number is named. 350,000 is the named
// invoice with the third, 100,000 and 250,000. A number that no invoice has changes nothing, and
// the first is proposed.
test.each([
  ['INV 1002', 100_000, '2 exact 0'],
  ['INV-1001 INV-1002', 200_000, '1+2 exact 0'],
  ['INV 1002', 30_000, '2 short -70000'],
  ['INV 1002', 139_718, '2 more 39718'],
  // With another open one it is just the amount.
  ['INV 1002', 350_000, '2+3 exact 0'],
  // Its payment was expected for weeks.
  ['INV 1004', 100_000, '4 exact 0'],
  ['INV 9999', 100_000, '1 exact 0'],
])('whose number the bank says comes first: %s, %i', (text, amountCents, expected) => {
  // '1', '2' and '4' are for the same amount, so only the number can tell them apart. '4' is
  // marked as paid by hand and can still be named.
  const invoices = [
    invoiceOf('1', { reference: 'INV-1001' }),
    invoiceOf('2', { reference: 'INV-1002' }),
    invoiceOf('3', { reference: 'INV-1003', amountCents: 250_000 }),
    invoiceOf('4', { reference: 'INV-1004', paidOn: '2026-03-05' }),
  ];
  const records = { assignments: [paidBy('a', HARBOR, invoices)], hospitals: [] };
  const deposit = depositOf('d', { amountCents, description: `WIRE HARBOR STAFFING ${text}` });
  const [best] = likelyMatches(deposit, payableInvoices(records, []), 1);
  const ids = best?.invoices.map(({ invoice }) => invoice.id).join('+');
  expect(`${ids} ${best?.kind} ${best?.differenceCents}`).toBe(expected);
});

test.each([
  ['HARBOR STAFFING INV 1001', '2'],
  // That payer has an invoice of the same number.
  ['MERCY INV 1001', '1'],
])('an invoice is left to the deposit that says its number: %s', (description, expected) => {
  // Both weeks are for the same amount; without the other deposit the first would be proposed.
  const weeks = ['1', '2'].map((id) => invoiceOf(id, { reference: `INV-100${id}` }));
  const assignments = [paidBy('a', HARBOR, weeks), paidBy('b', 'Mercy Hospital', [])];
  const deposits = [depositOf('d'), depositOf('other', { description, date: '2026-04-03' })];
  // The other deposit is not yet applied to anything. It has an effect because `payableInvoices`
  // is given both, and so sees what the undecided one says.
  const [best] = likelyMatches(
    deposits[0]!,
    payableInvoices({ assignments, hospitals: [] }, deposits),
  );
  expect(best?.invoices[0]?.invoice.id).toBe(expected);
});

test('a deposit that may have paid an invoice marked by hand is no part payment of others', () => {
  // 200,000 could be a part of the open 300,000. Whether it is proposed as that depends on when
  // the other invoice was marked as paid.
  const likely = (paidOn: string) => {
    const invoices = [invoiceOf('paid', { paidOn }), invoiceOf('open', { amountCents: 300_000 })];
    const payable = payableInvoices(
      { assignments: [paidBy('a', HARBOR, invoices)], hospitals: [] },
      [],
    );
    const deposit = depositOf('d', { date: '2026-04-01', amountCents: 200_000 });
    return likelyMatches(deposit, payable).map(({ kind }) => kind);
  };
  // A mark of months later holds the part payment back, and so does one of 15 days before the
  // deposit. At 16 days before, as in the last check, it no longer does.
  expect(likely('2026-12-31')).toEqual([]);
  expect(likely('2026-03-17')).toEqual([]);
  // That money came before.
  expect(likely('2026-03-16')).toEqual(['short']);
});

test('what came before an invoice was sent is for the overdue one', () => {
  // Both are for the same amount and payer, so only the dates decide.
  const invoices = [
    invoiceOf('overdue', { dueOn: '2026-03-25' }),
    invoiceOf('new', { sentOn: '2026-04-05', dueOn: '2026-05-05' }),
  ];
  const [best] = matchesAmong(depositOf('d'), openOf(paidBy('a', HARBOR, invoices)));
  expect(best?.invoices.map(({ invoice }) => invoice.id)).toEqual(['overdue']);
});

test('no deposit is for an invoice of years ago, open or marked as paid, whatever its amount', () => {
  const old = { sentOn: '2023-03-02', dueOn: '2023-04-01' };
  // The second was marked as paid just lately, but it was sent years ago, and that keeps it out of
  // both lists.
  const invoices = [invoiceOf('open', old), invoiceOf('paid', { ...old, paidOn: '2026-04-01' })];
  const records = { assignments: [paidBy('a', HARBOR, invoices)], hospitals: [] };
  const payable = payableInvoices(records, []);
  expect(likelyMatches(depositOf('d'), payable)).toEqual([]);
  expect(paidAround(depositOf('d'), payable.paidByHand)).toEqual([]);
});

test('a deposit pays the chosen invoices until nothing is left', () => {
  // Listed with the later due date first, to show that the deposit goes by due date and not by the
  // order given.
  const open = openOf(
    paidBy('a', HARBOR, [
      invoiceOf('late', { amountCents: 200_000, dueOn: '2026-05-01' }),
      invoiceOf('soon'),
    ]),
  );
  const applied = (amountCents: number) => {
    const { applications, ...rest } = allocateDeposit(amountCents, open);
    return [applications.map((each) => `${each.invoiceId} ${each.amountCents}`), rest];
  };
  // 'late' gets nothing, so its 200,000 are both short and untouched.
  expect(applied(100_000)).toEqual([
    ['soon 100000'],
    { shortCents: 200_000, untouchedCents: 200_000, isAllButFee: false, overCents: 0 },
  ]);
  // Once 'late' gets a part, nothing counts as untouched, though 150,000 are still short.
  expect(applied(150_000)).toEqual([
    ['soon 100000', 'late 50000'],
    { shortCents: 150_000, untouchedCents: 0, isAllButFee: false, overCents: 0 },
  ]);
  // A hundredth of the 300,000 may be missing as a fee: 3,000 is just within it, and one cent more
  // is not.
  expect(applied(297_000)[1]).toMatchObject({ shortCents: 3_000, isAllButFee: true });
  expect(applied(296_999)[1]).toMatchObject({ shortCents: 3_001, isAllButFee: false });
  // 50,000 are left over when both are paid in full. Nothing is short then, which also counts as
  // all but a fee.
  expect(applied(350_000)).toEqual([
    ['soon 100000', 'late 200000'],
    { shortCents: 0, untouchedCents: 0, isAllButFee: true, overCents: 50_000 },
  ]);
});
