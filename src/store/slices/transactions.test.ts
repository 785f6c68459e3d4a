/*
 * Tests how the store imports statement lines, records the user's decisions on them and settles
 * invoices with deposits. Each test goes through the actions of the store and then compares the
 * whole records, with times from a clock that the test sets to NOW or LATER. The two records below
 * serve as templates: tests copy them under other ids.
 */
import { expect, test } from 'vitest';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Deposit } from '@/domain/records/deposit';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

// Nothing may carry over between tests: they expect `assignments[0]` to be their own, and NOW as
// the time although another test moved the clock.
startFresh();

/**
 * Has no `userEditedAt`, so one that shows up later came from an action.
 */
const line: CardTransaction = {
  id: 't1',
  date: '2026-02-20',
  description: 'HILTON WACO',
  amountCents: 18_900,
  importedAt: NOW,
};
const deposit: Deposit = {
  id: 'd1',
  date: '2026-02-27',
  description: 'STAFFING CO',
  amountCents: 600_000,
  importedAt: NOW,
};

test('a statement imported again adds only its new lines', () => {
  expect(state().importTransactions([line])).toBe(1);
  const { transactions } = state();
  expect(state().importTransactions([{ ...line, description: 'Other words' }])).toBe(0);
  // `toBe` compares identity: with nothing new, the merge must return the very same array, without
  // the other description.
  expect(state().transactions).toBe(transactions);
});

const withoutPartTimes = (lines: readonly (CardTransaction | Deposit)[]) =>
  lines.map(({ partsEditedAt: _parts, ...rest }) => rest);

test("the user's decisions on lines and deposits carry their time, an import does not", () => {
  state().importTransactions([line, { ...line, id: 't2' }]);
  state().importDeposits([deposit]);
  // The imports ran at NOW, so LATER can only come from the decisions that follow.
  setClock(LATER);
  state().ignoreTransaction('t1');
  expect(withoutPartTimes(state().transactions)).toEqual([
    { ...line, ignoredAt: LATER, userEditedAt: LATER },
    { ...line, id: 't2' },
  ]);
  // Restoring sets `ignoredAt` to undefined, which `toEqual` treats as absent, but it counts as an
  // edit and keeps a time.
  state().restoreTransaction('t1');
  state().linkTransaction('t2', 'r1');
  expect(withoutPartTimes(state().transactions)).toEqual([
    { ...line, userEditedAt: LATER },
    { ...line, id: 't2', receiptId: 'r1', userEditedAt: LATER },
  ]);
  state().dismissDeposit('d1', true);
  expect(withoutPartTimes(state().deposits)).toEqual([
    { ...deposit, dismissedAt: LATER, userEditedAt: LATER },
  ]);
  state().clearTransactions();
  expect(state().deletedRecords.transactions).toHaveLength(2);
});

test('a deposit is confirmed once and settles the invoices that it covers', () => {
  const assignmentId = state().saveAssignment({
    hospitalId: 'h1',
    title: 'Waco',
    startDate: '2026-01-01',
    endDate: '2026-03-31',
    status: 'active',
  });
  // The deposit of 600_000 covers the first invoice exactly and falls 300_000 short of the second.
  const [paid, short] = [600_000, 900_000].map((amountCents) =>
    state().saveInvoice(assignmentId, { sentOn: '2026-02-01', dueOn: '2026-03-03', amountCents }),
  );
  if (!paid || !short) throw new Error('No invoices');
  state().importDeposits([deposit]);
  const applied = (invoiceId: string) => [{ assignmentId, invoiceId, amountCents: 600_000 }];
  state().confirmDeposit('d1', applied(paid), false);
  // Ends at the check of `matchedAt`, before any invoice is saved, even though short payment is
  // accepted here.
  state().confirmDeposit('d1', applied(short), true);

  expect(state().assignments[0]?.invoices).toMatchObject([
    { id: paid, paidOn: '2026-02-27' },
    { id: short, amountCents: 900_000 },
  ]);
  // `toMatchObject` passes over extra fields, so the missing payment needs its own check.
  expect(state().assignments[0]?.invoices?.[1]?.paidOn).toBeUndefined();
  expect(state().deposits).toMatchObject([{ matchedAt: NOW, applications: applied(paid) }]);
});

test('a deposit that paid a deleted invoice is possible income again', () => {
  const assignmentId = state().saveAssignment({
    hospitalId: 'h1',
    title: 'Waco',
    startDate: '2026-01-01',
    endDate: '2026-03-31',
    status: 'active',
  });
  const invoice = { sentOn: '2026-02-01', dueOn: '2026-03-03', amountCents: 300_000 };
  const [first = '', second = ''] = [1, 2].map(() => state().saveInvoice(assignmentId, invoice));
  const pay = (depositId: string, invoiceIds: string[]) => {
    const applications = invoiceIds.map((invoiceId) => ({
      assignmentId,
      invoiceId,
      amountCents: 300_000,
    }));
    state().confirmDeposit(depositId, applications, false);
  };
  state().importDeposits([deposit, { ...deposit, id: 'd2' }]);
  state().dismissDeposit('d1', true);
  pay('d1', [first, second]);
  setClock(LATER);
  const { deposits } = state();
  // No deposit paid this invoice, so deleting it must leave even the array of deposits the same.
  state().deleteInvoice(assignmentId, state().saveInvoice(assignmentId, invoice));
  expect(state().deposits).toBe(deposits);

  state().deleteInvoice(assignmentId, first);
  // The match, its applications and the earlier dismissal are all gone; only the time of the edit
  // is added.
  const released = { ...deposit, userEditedAt: LATER };
  expect(withoutPartTimes(state().deposits)).toEqual([released, { ...deposit, id: 'd2' }]);
  // What else it paid stays paid.
  expect(state().assignments[0]?.invoices).toMatchObject([{ id: second, paidOn: deposit.date }]);

  // Works only because the release cleared `matchedAt`. Deleting the whole assignment must then
  // release the deposit in the same way.
  pay('d1', [second]);
  state().deleteAssignment(assignmentId);
  expect(withoutPartTimes(state().deposits)).toContainEqual(released);
});
