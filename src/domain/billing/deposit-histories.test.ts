/*
 * Makes up eight weeks of invoices with the deposits that paid them, then accepts the proposed
 * match for each deposit and compares the result with what the payer meant. Some invoices are also
 * marked as paid by hand, at dates that may be far from the real ones. The deposits are accepted
 * one after another by date, and each acceptance changes the records that the next proposal is
 * made from. With differing amounts every match must be right; with equal amounts only the deposit
 * that says its numbers and the count of open invoices can be checked.
 */
import { expect, test } from 'vitest';
import { Random } from '../calendar/test-world/random-play';
import { addDays } from '../dates/calendar-days';
import { sumCents } from '../money/sums';
import type { Invoice } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { assignmentOf } from '../shifts/test-records';
import { compareText } from '../text/compare-text';
import { allocateDeposit, likelyMatches } from './deposit-matches';
import { confirmDepositIn, settleInvoices } from './deposits';
import { payableInvoices } from './open-invoices';
import { depositOf, invoiceOf } from './test-records';

const WEEKS = 8;
/**
 * Less than a hundredth of even the smallest invoice drawn here: 1,500 of 200,000 is 0.75 percent.
 */
const FEE_CENTS = 1_500;

/** What the payer remembers: which invoices each deposit was for. */
type Payment = { deposit: Deposit; paid: readonly Invoice[]; isLessFee: boolean };

/** Eight weekly invoices, and what came in for them. Some are never paid. */
function payWeeks(random: Random, drawCents: () => number): [Invoice[], Payment[]] {
  // A week's invoice is due 30 days after it was sent: the first on 2026-02-10, the last on
  // 2026-03-31. The references run from INV-1001 to INV-1008.
  const invoices = Array.from({ length: WEEKS }, (_, week) => {
    const sentOn = addDays('2026-01-11', 7 * week);
    const fields = { amountCents: drawCents(), reference: `INV-${1_001 + week}` };
    return invoiceOf(`week ${week}`, { ...fields, sentOn, dueOn: addDays(sentOn, 30) });
  });
  const payments: Payment[] = [];
  const unpaid = invoices.filter(() => random.next() < 0.8);
  // Which payment is short of a fee and which says its invoice numbers. Both may fall on the same
  // one, or on none if there are fewer than three payments.
  const [lessFee, withNumber] = [random.below(3), random.below(3)];
  while (unpaid.length > 0) {
    // Takes one to three from the front, so a payment covers invoices in their order, though weeks
    // that nobody pays may lie between them. At least one goes each time, which ends the loop.
    const paid = unpaid.splice(0, 1 + random.below(3));
    const at = payments.length;
    const isLessFee = at === lessFee;
    const numbers = at === withNumber ? paid.map(({ reference }) => reference).join(' ') : '';
    const cents = sumCents(paid.map(({ amountCents }) => amountCents));
    // Comes from 5 days before the last due date to 9 days after it. Due dates can be only 7 days
    // apart, so a later payment may arrive before an earlier one.
    const deposit = depositOf(`payment ${at}`, {
      date: addDays(paid.at(-1)!.dueOn, random.below(15) - 5),
      amountCents: isLessFee ? cents - FEE_CENTS : cents,
      description: `ACH CREDIT HARBOR STAFFING ${numbers.replaceAll('-', ' ')}`,
    });
    payments.push({ deposit, paid, isLessFee });
  }
  return [invoices, payments];
}

/** The user marks some as paid on the day or before, some weeks later, and leaves the others. */
function markByHand(random: Random, invoices: readonly Invoice[], payments: readonly Payment[]) {
  return invoices.map((invoice) => {
    // Finds the payment by object identity, which works only on the invoices that `payWeeks`
    // returned. Marked ones are copies, and from there on ids are compared.
    const payment = payments.find(({ paid }) => paid.includes(invoice));
    // No mark, one from 5 days before the deposit to 2 after it, or one 14 to 73 days after it.
    const days = random.pick([undefined, random.below(8) - 5, 14 + random.below(60)]);
    if (!payment || days === undefined) return invoice;
    return { ...invoice, paidOn: addDays(payment.deposit.date, days) };
  });
}

/** Accepts for each deposit what its screen proposes, and tells which invoices those were. */
function acceptAll(marked: readonly Invoice[], payments: readonly Payment[]) {
  let deposits = payments.map(({ deposit }) => deposit);
  let invoices = [...marked];
  // A function, because `invoices` is replaced in each round and the records must show the latest.
  const recordsOf = () => ({
    assignments: [
      assignmentOf('a', {
        pay: { rateCents: 0, unit: 'hour', payer: 'Harbor Staffing' },
        invoices,
      }),
    ],
    hospitals: [],
  });
  const matched = new Map<string, string[]>();
  // Runs over a sorted copy, so replacing `deposits` in the loop doesn't disturb the order.
  for (const deposit of deposits.toSorted((a, b) => compareText(a.date, b.date))) {
    const [best] = likelyMatches(deposit, payableInvoices(recordsOf(), deposits), 1);
    const chosen = best?.invoices ?? [];
    matched.set(
      deposit.id,
      chosen.map(({ invoice }) => invoice.id),
    );
    const { applications, isAllButFee } = allocateDeposit(deposit.amountCents, chosen);
    // Settling gets the deposits as they were before this one is confirmed. Only then is it
    // confirmed, so that the next round finds its invoices paid.
    const settled = settleInvoices(recordsOf(), deposits, deposit, applications, isAllButFee);
    invoices = invoices.map(
      (each) => settled.find(({ invoice }) => invoice.id === each.id)?.invoice ?? each,
    );
    deposits = confirmDepositIn(deposits, deposit.id, applications, deposit.importedAt);
  }
  return { matched, open: payableInvoices(recordsOf(), deposits).open };
}

/** Whether other invoices come to nearly the same: then nobody can tell which a fee was taken from. */
function isAmbiguous({ deposit, paid }: Payment, invoices: readonly Invoice[]): boolean {
  // Builds every combination, beginning with the empty one: 256 for eight invoices. The empty one
  // never counts as near, since its sum is zero and the deposit is not.
  const sets = invoices.reduce<Invoice[][]>(
    (found, invoice) => [...found, ...found.map((set) => [...set, invoice])],
    [[]],
  );
  return sets.some((set) => {
    const cents = sumCents(set.map(({ amountCents }) => amountCents));
    // Near means within a hundredth of the set's sum: for 300,000 a deposit of 298,500 is, as
    // 1,500 is less than 3,000. The invoices really paid are near too, so the next line excludes
    // them.
    const isNear = Math.abs(cents - deposit.amountCents) <= cents / 100;
    return isNear && (set.length !== paid.length || set.some((each) => !paid.includes(each)));
  });
}

test('each invoice is paid by its own money, and what nobody paid stays open', () => {
  let played = 0;
  for (let seed = 0; seed < 1_000; seed += 1) {
    const random = new Random(seed);
    const [invoices, payments] = payWeeks(random, () => 200_000 + random.below(600_000));
    if (payments.some((each) => each.isLessFee && isAmbiguous(each, invoices))) continue;
    played += 1;
    const { matched, open } = acceptAll(markByHand(random, invoices, payments), payments);
    const told = payments.map(({ deposit, paid }) => [deposit.id, paid.map(({ id }) => id)]);
    // Matches were noted by date and are sorted by id here. Sorting as text gives the order of
    // payments because there are at most eight, with one digit each.
    expect([...matched].sort(), `seed ${seed}`).toEqual(told);
    const isPaid = (invoice: Invoice) => payments.some(({ paid }) => paid.includes(invoice));
    expect(open.map(({ invoice }) => invoice.id)).toEqual(
      invoices.filter((invoice) => !isPaid(invoice)).map(({ id }) => id),
    );
  }
  // Ambiguous seeds are skipped, so this makes sure that enough of the 1,000 were played for the
  // test to mean something.
  expect(played).toBeGreaterThan(100);
});

test('of weeks that all came to the same, as many stay open as nobody paid', () => {
  for (let seed = 0; seed < 300; seed += 1) {
    const random = new Random(seed);
    const [invoices, payments] = payWeeks(random, () => 560_000);
    const { matched, open } = acceptAll(markByHand(random, invoices, payments), payments);
    const numbered = payments.find(({ deposit }) => deposit.description.includes('INV'));
    const named = numbered && matched.get(numbered.deposit.id);
    // If no payment says a number, both sides are undefined and only the count below is checked.
    expect(named, `seed ${seed}`).toEqual(numbered?.paid.map(({ id }) => id));
    const paid = payments.flatMap((payment) => payment.paid);
    expect(open, `seed ${seed}`).toHaveLength(invoices.length - paid.length);
  }
});
