import { hospitalIdForShift } from '../../assignments/shift-hospital';
import { payerKey, payerLabel } from '../../billing/payers';
import { currencyConversion, currencyNotes } from '../../money/currency-conversion';
import { toUsd } from '../../money/exchange-rates';
import type { RateBook } from '../../money/rate-book';
import { sumCents } from '../../money/sums';
import type { Allocation } from '../../records/allocation';
import type { Assignment } from '../../records/assignment';
import type { Hospital } from '../../records/hospital';
import type { Receipt } from '../../records/receipt';
import type { Shift } from '../../records/shift';
import type { Cents } from '../../values/cents';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { remembered } from '../../values/remembered';
import { allocationReimbursement, receiptShares, shareClass } from '../matching/allocations';
import type { MatchContext } from '../matching/match-suggestions';
import { sharesByShift, sharesTotal, type ShiftReceipt } from '../matching/shift-shares';

type Amounts = {
  /** What was sent to the payer is owed until it is paid. */
  owedCents: Cents;
  submittedCents: Cents;
  reimbursedCents: Cents;
};

/** What one payer has to pay back, and has paid back. */
export type OwedBalance = Amounts & {
  /** The hospital of the first shift that counts here. */
  hospitalId: Id | null;
  label: string;
};

const NO_RATES: RateBook = {};

/** One for each agency, and for each hospital without one; the largest debt first. */
export function owedBalances(context: MatchContext, rates = NO_RATES): OwedBalance[] {
  const balances = new Map<string, OwedBalance>();
  const amountsOfShift = amountsOf(rates);
  const payerOfShift = shiftPayers(context.shifts)(context.assignments)(context.hospitals);
  for (const [shiftId, shares] of sharesByShift(context)) {
    const amounts = amountsOfShift(shares);
    if (!amounts.isOwed) continue;

    const { key, label, hospitalId } = payerOfShift(shiftId);
    let balance = balances.get(key);
    if (!balance) {
      balance = { hospitalId, label, owedCents: 0, submittedCents: 0, reimbursedCents: 0 };
      balances.set(key, balance);
    }
    balance.owedCents += amounts.owedCents;
    balance.submittedCents += amounts.submittedCents;
    balance.reimbursedCents += amounts.reimbursedCents;
  }
  return [...balances.values()].sort((a, b) => b.owedCents - a.owedCents);
}

/**
 * The assignments, by the amount that was asked for of their expenses, paid back or not, and by what
 * of it is still awaited: a late receipt is paid back alone. A deposit of just that is no pay.
 */
export function assignmentsByClaim(
  context: MatchContext,
  rates = NO_RATES,
): ReadonlyMap<Cents, Assignment> {
  const awaited = new Map<Id, Cents>();
  const claimed = new Map<Id, Cents>();
  const amountsOfShift = amountsOf(rates);
  const claimedOfShift = claimedOf(rates)(context.allocations);
  for (const [shiftId, shares] of sharesByShift(context)) {
    const assignmentId = findById(context.shifts, shiftId)?.assignmentId;
    if (!assignmentId) continue;
    const { submittedCents } = amountsOfShift(shares);
    awaited.set(assignmentId, (awaited.get(assignmentId) ?? 0) + submittedCents);
    claimed.set(assignmentId, (claimed.get(assignmentId) ?? 0) + claimedOfShift(shares));
  }
  const entries = (assignments: readonly Assignment[], sums: ReadonlyMap<Id, Cents>) =>
    assignments
      .map((assignment) => [sums.get(assignment.id) ?? 0, assignment] as const)
      .filter(([cents]) => cents !== 0);
  // Of several with the same sum, the earliest that still waits for it, or else the latest.
  const latestFirst = [...context.assignments].reverse();
  return new Map([...entries(context.assignments, claimed), ...entries(latestFirst, awaited)]);
}

const claimedOf = remembered((rates: RateBook) =>
  remembered((allocations: readonly Allocation[]) =>
    remembered((shares: readonly ShiftReceipt[]) => {
      const claimed = shares.filter(({ allocation, receipt }) => {
        const state = allocationReimbursement(allocation, receipt);
        return state !== 'none' && shareClass(receipt, state, allocations) === 'reimbursable';
      });
      return sharesTotal(claimed, rates).cents;
    }),
  ),
);

/**
 * What several payers owe together. A refund can leave one of them with money to get back, which the
 * others owe no less for.
 */
export function debtsTogether(amounts: Iterable<Cents>): Cents {
  return sumCents([...amounts].filter((cents) => cents > 0));
}

/** What was handed in and waits for its money: what payers owe of it, and what no shift holds. */
export function submittedCents(
  balances: readonly OwedBalance[],
  { receipts, allocations }: Pick<MatchContext, 'receipts' | 'allocations'>,
  rates = NO_RATES,
): Cents {
  let looseCents = 0;
  for (const receipt of receipts) {
    if (receipt.reimbursement !== 'submitted' || !isReimbursable(receipt)) continue;
    const rest = receiptShares(receipt, allocations).find(({ shiftId }) => !shiftId);
    const amount = toUsd(receipt, rest?.amountCents ?? 0, rates);
    if (rest?.reimbursement === 'submitted' && amount.ok) looseCents += amount.cents;
  }
  return debtsTogether([...balances.map((balance) => balance.submittedCents), looseCents]);
}

/** It may have been sent, and filed as something else since. */
function isReimbursable({ classification }: Receipt): boolean {
  return classification === 'reimbursable';
}

type Payer = { key: string } & Pick<OwedBalance, 'hospitalId' | 'label'>;

/** Who pays for each shift. A receipt that changes says nothing new of that. */
const shiftPayers = remembered((shifts: readonly Shift[]) =>
  remembered((assignments: readonly Assignment[]) =>
    remembered((hospitals: readonly Hospital[]) => {
      const payers = new Map<Id, Payer>();
      return (shiftId: Id): Payer => {
        const known = payers.get(shiftId);
        if (known) return known;
        const shift = findById(shifts, shiftId);
        const hospitalId = hospitalIdForShift(shift, assignments);
        const hospital = findById(hospitals, hospitalId ?? undefined);
        const assignment = findById(assignments, shift?.assignmentId);
        const payer = hospital
          ? { hospitalId, ...payerOf(hospital, assignment) }
          : { hospitalId, key: `hospital ${hospitalId ?? ''}`, label: 'Unassigned' };
        payers.set(shiftId, payer);
        return payer;
      };
    }),
  ),
);

/** Where agencies pay, an assignment may name that of its own time. */
function payerOf(hospital: Hospital, assignment: Pick<Assignment, 'pay'> = {}) {
  const { id, name, agency } = hospital;
  if (!agency?.trim()) return { key: `hospital ${id}`, label: name || 'Unassigned' };
  const label = payerLabel(assignment, hospital);
  // An agency and a hospital can have the same name.
  return { key: `agency ${payerKey(label)}`, label };
}

/** Says which receipts the balances leave out, because their currencies have no rate. */
export function owedCurrencyNotes(context: MatchContext, rates = NO_RATES): string[] {
  const shares = [...sharesByShift(context).values()];
  return currencyNotes(currencyConversion(shares.flatMap((own) => amountsOf(rates)(own).unrated)));
}

/** Tells what the receipts of one shift come to. */
export function amountsOf(rates = NO_RATES) {
  return amountsIn(rates);
}

/** Few shifts change between two draws of a screen. */
const amountsIn = remembered((rates: RateBook) =>
  remembered((shares: readonly ShiftReceipt[]) => {
    const amounts: Amounts = { owedCents: 0, submittedCents: 0, reimbursedCents: 0 };
    const unrated: Receipt[] = [];
    let isOwed = false;
    let isUnderWay = false;
    for (const { allocation, receipt } of shares) {
      if (!isReimbursable(receipt)) continue;
      isOwed = true;
      const state = allocationReimbursement(allocation, receipt);
      if (state === 'submitted') isUnderWay = true;
      const share = toUsd(receipt, allocation.amountCents, rates);
      if (!share.ok) {
        unrated.push(receipt);
        continue;
      }
      if (state === 'reimbursed') amounts.reimbursedCents += share.cents;
      else amounts.owedCents += share.cents;
      if (state === 'submitted') amounts.submittedCents += share.cents;
    }
    return { ...amounts, isOwed, isUnderWay, unrated };
  }),
);
