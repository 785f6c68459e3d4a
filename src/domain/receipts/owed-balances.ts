import { hospitalIdForShift } from '../assignments/shift-hospital';
import { payerKey } from '../billing/payer-profiles';
import type { Cents } from '../values/cents';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { allocationReimbursement } from './allocations';
import type { MatchContext } from './match-suggestions';

/** What one payer has to pay back, and has paid back. */
export type OwedBalance = {
  /** The hospital of the first share that counts here. */
  hospitalId: Id | null;
  label: string;
  /** What was sent to the payer is owed until it is paid. */
  owedCents: Cents;
  submittedCents: Cents;
  reimbursedCents: Cents;
};

/** One for each agency, and for each hospital without one; the largest debt first. */
export function owedBalances(context: MatchContext): OwedBalance[] {
  const balances = new Map<string, OwedBalance>();
  for (const share of context.allocations) {
    const receipt = findById(context.receipts, share.receiptId);
    if (receipt?.classification !== 'reimbursable') continue;

    const shift = findById(context.shifts, share.shiftId);
    const hospitalId = hospitalIdForShift(shift, context.assignments);
    const hospital = findById(context.hospitals, hospitalId ?? undefined);
    const agency = hospital?.agency?.trim();
    // An agency and a hospital can have the same name.
    const payer = agency ? `agency ${payerKey(agency)}` : `hospital ${hospitalId ?? ''}`;
    let balance = balances.get(payer);
    if (!balance) {
      const label = agency || hospital?.name || 'Unassigned';
      balance = { hospitalId, label, owedCents: 0, submittedCents: 0, reimbursedCents: 0 };
      balances.set(payer, balance);
    }
    const state = allocationReimbursement(share, receipt);
    if (state === 'reimbursed') balance.reimbursedCents += share.amountCents;
    else balance.owedCents += share.amountCents;
    if (state === 'submitted') balance.submittedCents += share.amountCents;
  }
  return [...balances.values()].sort((a, b) => b.owedCents - a.owedCents);
}
