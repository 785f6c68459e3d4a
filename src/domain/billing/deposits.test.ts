/*
 * Checks how deposits settle invoices, how a paid mark is traced back to them, and how their own
 * state changes on import, confirmation, dismissal and listing. Small builders make records with
 * shared defaults, 100,000 cents on both sides, so that a test states only the fields it is about.
 * The functions under test return new values, so each expectation looks at the result, and some
 * results are passed on to the next call.
 */
import { describe, expect, it, test } from 'vitest';
import type { Assignment, Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { assignmentOf } from '../shifts/test-records';
import {
  confirmDepositIn,
  dismissedDeposits,
  isMarkOfDeposits,
  mergeDeposits,
  possibleIncome,
  setDepositDismissedIn,
  settleInvoices,
} from './deposits';

const NOW = '2025-03-05T10:00:00.000Z';

function deposit(id: string, fields: Partial<Deposit> = {}): Deposit {
  return {
    id,
    date: '2025-03-04',
    description: 'ACH HARBOR STAFFING',
    amountCents: 100_000,
    importedAt: NOW,
    ...fields,
  };
}

/**
 * Ids follow the position, so the first invoice is `i0`, the id that most applications below name.
 * The given fields are spread last and win over the defaults.
 */
function assignmentWith(...invoices: Partial<Invoice>[]): Assignment {
  return assignmentOf('a1', {
    invoices: invoices.map((invoice, i) => ({
      id: `i${i}`,
      amountCents: 100_000,
      sentOn: '2025-02-01',
      dueOn: '2025-03-01',
      ...invoice,
    })),
  });
}

const PAID = { paidOn: '2025-03-09', paidCents: 100_000 };

/**
 * The assignment id must be that of `assignmentWith`, or `settleInvoices` finds no invoice and
 * returns nothing.
 */
const paying = (invoiceId: string, amountCents: number) => ({
  assignmentId: 'a1',
  invoiceId,
  amountCents,
});

describe('settling invoices with a deposit', () => {
  // The stored `d0` has already brought 40,000 cents, so `amountCents` is only what `d1` adds. The
  // application to `gone` matches no invoice and must drop out without an error.
  const settled = (assignment: Assignment, amountCents: number, acceptShort: boolean) =>
    settleInvoices(
      { assignments: [assignment] },
      [deposit('d0', { applications: [paying('i0', 40_000)] }), deposit('d1')],
      deposit('d1'),
      [paying('i0', amountCents), paying('gone', 5)],
      acceptShort,
    ).map(({ invoice }) => invoice);

  it('marks an invoice paid once all deposits together cover it', () => {
    // A `paidCents` without a `paidOn` is a leftover: the invoice counts as open, and settling
    // must clear it. 40,000 + 59,999 is one cent short of 100,000, and 60,000 covers it exactly.
    const invoice = assignmentWith({ paidCents: 1 });
    expect(settled(invoice, 59_999, false)).toEqual([]);
    const [paid] = settled(invoice, 60_000, false);
    expect(paid).toMatchObject({ id: 'i0', paidOn: '2025-03-04' });
    expect(paid).not.toHaveProperty('paidCents');
  });

  it('is paid on the day of the latest deposit, whichever is matched last', () => {
    const [later, earlier] = [deposit('d0', { date: '2025-03-09' }), deposit('d1')];
    const matched = { ...later, applications: [paying('i0', 40_000)] };
    const records = { assignments: [assignmentWith({})] };
    const paid = [paying('i0', 60_000)];
    expect(settleInvoices(records, [matched, earlier], earlier, paid, false)).toMatchObject([
      { invoice: { paidOn: '2025-03-09' } },
    ]);
  });

  it('notes what came in when it differs from the amount', () => {
    // 99,000 is below the amount and is taken only because `acceptShort` is true; 101,000 needs no
    // such consent.
    expect(settled(assignmentWith({}), 59_000, true)).toMatchObject([{ paidCents: 99_000 }]);
    expect(settled(assignmentWith({}), 61_000, false)).toMatchObject([{ paidCents: 101_000 }]);
  });

  it('leaves a paid invoice alone', () => {
    // The deposits come to just 100,000, so there is no fee to note. A sum from 99,000 to 99,999
    // would return the invoice with that `paidCents`, even though it is already marked.
    expect(settled(assignmentWith({ paidOn: '2025-02-20' }), 60_000, true)).toEqual([]);
  });
});

test.each<[string, Partial<Invoice>, boolean]>([
  ['the day of the last deposit', { paidOn: '2025-03-09' }, true],
  ['the day of the first', { paidOn: '2025-03-04' }, true],
  ['another day', { paidOn: '2025-03-10' }, false],
  ['another amount', { paidOn: '2025-03-09', paidCents: 90_000 }, false],
  ['what came in for a corrected amount', { ...PAID, amountCents: 120_000 }, true],
  ['the whole of a corrected amount', { paidOn: '2025-03-09', amountCents: 120_000 }, false],
  ['nothing', {}, false],
])('a mark with %s came with deposits: %s', (_says, mark, isTheirs) => {
  // For `i0` they make 40,000 + 60,000 = 100,000, on the 4th and the 9th. The payments for `i1`
  // must count neither in that sum nor, on the 10th, as a day. Without `paidCents` a mark claims
  // the whole amount, so 120,000 fails where an explicit 100,000 passes.
  const deposits = [
    deposit('d0', { applications: [paying('i0', 40_000)] }),
    deposit('d1', { date: '2025-03-09', applications: [paying('i1', 5), paying('i0', 60_000)] }),
    deposit('d2', { date: '2025-03-10', applications: [paying('i1', 100_000)] }),
  ];
  const [invoice] = assignmentWith(mark).invoices!;
  expect(isMarkOfDeposits(invoice!, deposits)).toBe(isTheirs);
});

test('a statement imported again keeps the matches and marks of its deposits', () => {
  // The stored `d1` must win over its imported copy, which lacks `matchedAt`. `d3` is kept too,
  // but being dismissed it isn't counted in `added`.
  const stored = [deposit('d1', { matchedAt: NOW })];
  const saved = deposit('d3', { dismissedAt: NOW });
  expect(mergeDeposits(stored, [deposit('d1'), deposit('d2'), saved])).toEqual({
    deposits: [...stored, deposit('d2'), saved],
    added: 1,
  });
});

test('confirming, dismissing and restoring carry the time of the edit', () => {
  const deposits = [deposit('d1'), deposit('d2')];
  const applications = [paying('i0', 100_000)];
  expect(confirmDepositIn(deposits, 'd2', applications, NOW)).toEqual([
    deposits[0],
    deposit('d2', { matchedAt: NOW, applications, userEditedAt: NOW }),
  ]);

  const dismissed = setDepositDismissedIn(deposits, 'd1', NOW, NOW);
  expect(dismissed[0]).toMatchObject({ dismissedAt: NOW, userEditedAt: NOW });
  const later = '2025-03-06T10:00:00.000Z';
  const [restored] = setDepositDismissedIn(dismissed, 'd1', undefined, later);
  expect(restored).toEqual(deposit('d1', { userEditedAt: later }));
  // `toEqual` passes over keys that are undefined, so only this shows that the key itself is gone.
  expect(restored).not.toHaveProperty('dismissedAt');
});

test('what the user has yet to judge comes in the order in which it was paid', () => {
  // `a` and `b` share a day and keep their given order. `paid` is both matched and dismissed, and
  // belongs in neither list.
  const deposits = [
    deposit('c', { date: '2025-03-09' }),
    deposit('a', { date: '2025-03-02' }),
    deposit('b', { date: '2025-03-02' }),
    deposit('paid', { dismissedAt: NOW, matchedAt: NOW }),
    deposit('not', { dismissedAt: NOW, date: '2025-03-02' }),
    deposit('later', { dismissedAt: NOW, date: '2025-03-09' }),
  ];
  expect(possibleIncome(deposits).map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(dismissedDeposits(deposits).map(({ id }) => id)).toEqual(['later', 'not']);
});
