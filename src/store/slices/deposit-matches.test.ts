/*
 * Checks that detours in matching deposits to invoices leave no trace. Each case of the table has
 * a history, with its mistakes and corrections, and a straight path to the same end; both begin
 * with the same data in a reset store, and their money() snapshots must be equal. The last two
 * tests undo an action through applyRevertibly instead. The helpers go through the store's own
 * actions, and amounts are in cents.
 */
import { expect, test } from 'vitest';
import { withAmount } from '@/domain/billing/deposits';
import { buildIncomeSummary } from '@/domain/billing/income-summary';
import { yearPeriod } from '@/domain/dates/periods';
import type { Invoice } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
import { findById } from '@/domain/values/find-by-id';
import { applyRevertibly } from '../edits/revert';
import { initialState, useStore } from '../store';
import { NOW, startFresh, state } from '../test-store';

startFresh();

const deposit = (id: string, date: string, amountCents: number): Deposit => ({
  id,
  date,
  description: 'ACH CREDIT',
  amountCents,
  importedAt: NOW,
});

/** Invoices of $1,000 for two payers, and three deposits that may pay them. */
function start(): void {
  for (const id of ['harbor', 'mercy']) {
    const dates = { startDate: '2026-01-01', endDate: '2026-01-31' };
    const assignment = { id, hospitalId: 'h1', agency: id, title: id, ...dates };
    state().saveAssignment({ ...assignment, status: 'active' });
    const invoice = { amountCents: 100_000, sentOn: '2026-02-01', dueOn: '2026-02-20' };
    // paid() builds the same id from the payer's name, so the two must stay alike.
    state().saveInvoice(id, { ...invoice, id: `${id}-invoice` });
  }
  // The amounts are chosen to combine: 40,000 and 60,000 make up one invoice of 100,000, and
  // 200,000 covers both payers' invoices.
  state().importDeposits([
    deposit('whole', '2026-02-10', 100_000),
    deposit('part', '2026-02-12', 40_000),
    deposit('rest', '2026-02-14', 60_000),
    deposit('both', '2026-02-16', 200_000),
  ]);
}

type Payer = 'harbor' | 'mercy';

const paid = (payer: Payer, amountCents: number) => ({
  assignmentId: payer,
  invoiceId: `${payer}-invoice`,
  amountCents,
});
/**
 * Each payer listed gets the full amountCents, so 100,000 for two payers uses up a deposit of
 * 200,000.
 */
const match = (depositId: string, amountCents: number, ...payers: Payer[]) =>
  state().confirmDeposit(
    depositId,
    payers.map((payer) => paid(payer, amountCents)),
    false,
  );
/**
 * The flag is true here: the payment is taken as settling the invoice, even when it is lower than
 * the amount.
 */
const matchForAll = (depositId: string, amountCents: number, payer: Payer) =>
  state().confirmDeposit(depositId, [paid(payer, amountCents)], true);
const unmatch = (depositId: string) => state().unmatchDeposit(depositId);
const invoiceOf = (payer: Payer) => findById(state().assignments, payer)!.invoices![0]!;
/**
 * A field given as undefined overwrites the stored one, which is how cases switch off paidOn.
 * Fields left out keep what earlier steps made of them.
 */
const change = (payer: Payer, fields: Partial<Invoice>) => {
  state().saveInvoice(payer, { ...invoiceOf(payer), ...fields });
};
/** The user types another amount, and leaves the rest to the app. */
const putRight = (payer: Payer, amountCents: number) => {
  state().saveInvoice(payer, withAmount(invoiceOf(payer), amountCents, state().deposits));
};

/** All that the app says about the money, and what it remembers of the deposits. */
function money() {
  // The fixed time, after both due dates, keeps the result the same on whatever day the tests run.
  const summary = buildIncomeSummary(yearPeriod(2026), state(), '2026-03-02T16:00:00.000Z');
  const { receivedCents, outstandingCents, overdueCents, payers, invoices } = summary;
  // The edit times are dropped from the deposits: a deposit that was matched and released may
  // carry them where an untouched one has none, though the money is the same.
  return {
    receivedCents,
    outstandingCents,
    overdueCents,
    payers,
    marks: invoices.map(({ invoice: { id, paidOn, paidCents } }) => ({ id, paidOn, paidCents })),
    deposits: state().deposits.map(({ partsEditedAt: _parts, userEditedAt: _at, ...rest }) => rest),
  };
}

// Each row holds a title, the history and the straight path. A straight path that does nothing
// expects the state just after start().
test.each<[string, () => void, () => void]>([
  [
    'matched to the wrong payer, then to the right one',
    () => {
      match('whole', 100_000, 'harbor');
      unmatch('whole');
      match('whole', 100_000, 'mercy');
    },
    () => match('whole', 100_000, 'mercy'),
  ],
  [
    'a part payment taken back, while the other part stays',
    () => {
      match('part', 40_000, 'harbor');
      match('rest', 60_000, 'harbor');
      unmatch('part');
    },
    () => match('rest', 60_000, 'harbor'),
  ],
  [
    'a wrong payment taken back, for which the right one had found less to pay',
    () => {
      // With 40,000 already paid, the larger deposit gives only 60,000. Once the first is
      // released, it must give its full 100,000.
      match('part', 40_000, 'harbor');
      match('whole', 60_000, 'harbor');
      unmatch('part');
    },
    () => match('whole', 100_000, 'harbor'),
  ],
  [
    'a deposit that paid two payers',
    () => {
      match('both', 100_000, 'harbor', 'mercy');
      unmatch('both');
    },
    () => undefined,
  ],
  [
    'a mark that the user had set stays',
    () => {
      // The user's date differs from the deposit's, February 10, so a mark overwritten by matching
      // would show.
      change('harbor', { paidOn: '2026-02-11' });
      match('whole', 100_000, 'harbor');
      unmatch('whole');
    },
    () => change('harbor', { paidOn: '2026-02-11' }),
  ],
  [
    'so does one that was matched less a fee',
    () => {
      change('harbor', { amountCents: 100_500, paidOn: '2026-02-11' });
      match('whole', 100_000, 'harbor');
      unmatch('whole');
    },
    () => change('harbor', { amountCents: 100_500, paidOn: '2026-02-11' }),
  ],
  [
    'one of two deposits, when the other is all that was asked for',
    () => {
      match('part', 40_000, 'harbor');
      match('rest', 60_000, 'harbor');
      // The two deposits brought 100,000, but only 60,000 is asked now. Without the first, the
      // second still pays all of it.
      change('harbor', { amountCents: 60_000, paidCents: 100_000 });
      unmatch('part');
    },
    () => {
      change('harbor', { amountCents: 60_000 });
      match('rest', 60_000, 'harbor');
    },
  ],
  [
    'a payment that was returned: switched off, the invoice waits for all of it',
    () => {
      match('part', 40_000, 'harbor');
      match('rest', 60_000, 'harbor');
      // The snapshot includes the deposits, so both must be free again as well.
      change('harbor', { paidOn: undefined });
    },
    () => undefined,
  ],
  [
    'a corrected amount: switched off, the invoice waits for the rest',
    () => {
      match('whole', 100_000, 'harbor');
      change('harbor', { amountCents: 120_000, paidCents: 100_000 });
      // Unlike the returned payment above, the match stays: 100,000 of 120,000 has come, and
      // 20,000 is open.
      change('harbor', { paidOn: undefined, paidCents: undefined });
    },
    () => {
      change('harbor', { amountCents: 120_000 });
      match('whole', 100_000, 'harbor');
    },
  ],
  [
    'put right to less and switched off at once',
    () => {
      match('whole', 100_000, 'harbor');
      change('harbor', { amountCents: 80_000, paidOn: undefined, paidCents: 100_000 });
    },
    () => change('harbor', { amountCents: 80_000 }),
  ],
  [
    'paid as mistyped by two deposits, then put right to more',
    () => {
      match('part', 40_000, 'harbor');
      match('rest', 60_000, 'harbor');
      putRight('harbor', 140_000);
    },
    () => {
      change('harbor', { amountCents: 140_000 });
      match('part', 40_000, 'harbor');
      match('rest', 60_000, 'harbor');
    },
  ],
  [
    'the same, and the rest came in',
    () => {
      match('whole', 100_000, 'harbor');
      putRight('harbor', 140_000);
      match('part', 40_000, 'harbor');
    },
    () => {
      change('harbor', { amountCents: 140_000 });
      // The deposits are matched in the opposite order to the history, and the result must not
      // depend on it.
      match('part', 40_000, 'harbor');
      match('whole', 100_000, 'harbor');
    },
  ],
  [
    'paid as owed before it was put right',
    () => {
      // The deposit holds 200,000, so when the invoice rises to 140,000 its part grows from
      // 100,000 to 140,000.
      match('both', 100_000, 'harbor');
      putRight('harbor', 140_000);
    },
    () => {
      change('harbor', { amountCents: 140_000 });
      match('both', 140_000, 'harbor');
    },
  ],
  [
    'marked as paid before the statement told with how much, and put right to more',
    () => {
      // This mark leaves nothing behind: the straight path never sets one, and 40,000 of the
      // 140,000 is open.
      change('harbor', { paidOn: '2026-02-11' });
      match('whole', 100_000, 'harbor');
      putRight('harbor', 140_000);
    },
    () => {
      change('harbor', { amountCents: 140_000 });
      match('whole', 100_000, 'harbor');
    },
  ],
  [
    'put right to more, and the match taken back',
    () => {
      match('whole', 100_000, 'harbor');
      putRight('harbor', 140_000);
      unmatch('whole');
    },
    () => change('harbor', { amountCents: 140_000 }),
  ],
  [
    'put right to less, and the match taken back',
    () => {
      match('whole', 100_000, 'harbor');
      putRight('harbor', 80_000);
      unmatch('whole');
    },
    () => change('harbor', { amountCents: 80_000 }),
  ],
  [
    'put right to less, to more and back',
    () => {
      match('whole', 100_000, 'harbor');
      for (const cents of [80_000, 140_000, 100_000]) putRight('harbor', cents);
    },
    () => match('whole', 100_000, 'harbor'),
  ],
  [
    'marked as paid by hand, and put right to more',
    () => {
      change('harbor', { paidOn: '2026-02-11' });
      putRight('harbor', 140_000);
    },
    () => change('harbor', { amountCents: 140_000, paidOn: '2026-02-11' }),
  ],
  [
    'more received than the deposits brought, and put right to that',
    () => {
      match('whole', 100_000, 'harbor');
      // The user's own figure exceeds the deposit by 40,000 and must survive the correction.
      change('harbor', { paidCents: 140_000 });
      putRight('harbor', 140_000);
    },
    () => {
      match('whole', 100_000, 'harbor');
      change('harbor', { amountCents: 140_000, paidCents: 140_000 });
    },
  ],
  [
    'a lower payment that was taken for all, and put right to more',
    () => {
      matchForAll('part', 40_000, 'harbor');
      putRight('harbor', 140_000);
    },
    () => {
      change('harbor', { amountCents: 140_000 });
      matchForAll('part', 40_000, 'harbor');
    },
  ],
  [
    'an amount corrected to what has come',
    () => {
      match('part', 40_000, 'harbor');
      putRight('harbor', 40_000);
    },
    () => {
      change('harbor', { amountCents: 40_000 });
      match('part', 40_000, 'harbor');
    },
  ],
  [
    'marked as paid before the statement told of a bank’s fee',
    () => {
      // The deposit falls 500 short of an invoice already marked as paid, so a plain match must
      // end like one taken for all.
      change('harbor', { amountCents: 100_500, paidOn: '2026-02-10' });
      match('whole', 100_000, 'harbor');
    },
    () => {
      change('harbor', { amountCents: 100_500 });
      matchForAll('whole', 100_000, 'harbor');
    },
  ],
  [
    'paid less a fee as mistyped, and put right to more',
    () => {
      change('harbor', { amountCents: 100_500 });
      matchForAll('whole', 100_000, 'harbor');
      // A gap of 500 passed as a fee, but one of 40,000 doesn't: the match becomes an ordinary
      // part payment.
      putRight('harbor', 140_000);
    },
    () => {
      change('harbor', { amountCents: 140_000 });
      match('whole', 100_000, 'harbor');
    },
  ],
  [
    'put right to what was paid less a fee',
    () => {
      match('both', 100_000, 'harbor');
      // The deposits fall short by 500 of 200,500 and by 300 of 40,300, and both invoices must
      // count as settled.
      putRight('harbor', 200_500);
      match('part', 40_000, 'mercy');
      putRight('mercy', 40_300);
    },
    () => {
      change('harbor', { amountCents: 200_500 });
      matchForAll('both', 200_000, 'harbor');
      change('mercy', { amountCents: 40_300 });
      matchForAll('part', 40_000, 'mercy');
    },
  ],
])('%s: as if nothing else had ever been', (_what, history, straight) => {
  start();
  straight();
  const expected = money();
  // True replaces the whole state instead of merging, so nothing of the straight run reaches the
  // history.
  useStore.setState(initialState, true);
  start();
  history();
  expect(money()).toEqual(expected);
});

test('taking a match back can itself be taken back', () => {
  start();
  match('both', 100_000, 'harbor', 'mercy');
  const matched = money();
  const revert = applyRevertibly(() => unmatch('both'));
  // Shows that the match was really gone, as otherwise the comparison below would prove nothing.
  expect(money().receivedCents).toBe(0);
  revert();
  expect(money()).toEqual(matched);
});

test('a match that is taken back leaves an invoice open that was put right since', () => {
  start();
  change('harbor', { amountCents: 140_000 });
  const open = money();
  useStore.setState(initialState, true);
  start();
  const revert = applyRevertibly(() => match('whole', 100_000, 'harbor'));
  // The correction comes between the match and its undoing, which must take back the payment but
  // keep the 140,000.
  putRight('harbor', 140_000);
  revert();
  expect(money()).toEqual(open);
});
