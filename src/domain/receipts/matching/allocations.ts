import { z } from 'zod';
import type { Allocation } from '../../records/allocation';
import {
  ReimbursementStateSchema,
  type Receipt,
  type ReceiptStatus,
  type ReimbursementState,
} from '../../records/receipt';
import type { ExpenseClass } from '../../records/receipt-category';
import { appendTo } from '../../values/append-to';
import { CentsSchema, type Cents } from '../../values/cents';
import { IdSchema, type Id } from '../../values/id';
import { remembered } from '../../values/remembered';
import { needsShift, type ClassedReceipt, type PaidBack } from './shiftless-costs';

/** A part of a receipt with the state of its money; without a shift it is what no shift holds. */
export const ReceiptShareSchema = z.object({
  shiftId: IdSchema.optional(),
  amountCents: CentsSchema,
  reimbursement: ReimbursementStateSchema,
});
export type ReceiptShare = z.infer<typeof ReceiptShareSchema>;

// Lists ask for the allocations of one receipt after the other.
const allocationsByReceipt = remembered((allocations: readonly Allocation[]) => {
  const lists = new Map<Id, Allocation[]>();
  for (const allocation of allocations) appendTo(lists, allocation.receiptId, allocation);
  return lists;
});

/** The same list each time, so that who compares lists by identity sees no change. */
const NONE: readonly Allocation[] = [];

export function allocationsFor(
  receiptId: Id,
  allocations: readonly Allocation[],
): readonly Allocation[] {
  return allocationsByReceipt(allocations).get(receiptId) ?? NONE;
}

export function allocatedCents(receiptId: Id, allocations: readonly Allocation[]): Cents {
  let cents = 0;
  for (const { amountCents } of allocationsFor(receiptId, allocations)) cents += amountCents;
  return cents;
}

/** A share follows its receipt until it has a state of its own. */
export function allocationReimbursement(
  allocation: Allocation,
  receipt: Pick<Receipt, 'reimbursement'>,
): ReimbursementState {
  return allocation.reimbursement ?? receipt.reimbursement;
}

export function leastReimbursement(states: readonly ReimbursementState[]): ReimbursementState {
  return ReimbursementStateSchema.options.find((state) => states.includes(state)) ?? 'none';
}

/**
 * Where the money stands of a part that no share holds. Once shares have states of their own, that
 * of the receipt only sums them up: nobody was ever asked for the rest.
 */
export function restReimbursement(
  receipt: Pick<Receipt, 'reimbursement'>,
  shares: readonly Allocation[],
): ReimbursementState {
  return shares.some(({ reimbursement }) => reimbursement) ? 'none' : receipt.reimbursement;
}

/**
 * Turns amounts of a refund over, so that they can be reckoned as those of a charge are, and turns
 * them back: like the refund itself, its shares are below zero and lower what their shifts hold.
 */
export function turnedFor({ amountCents }: Pick<Receipt, 'amountCents'>): (cents: Cents) => Cents {
  // Multiplied by -1, an amount of 0 would become "-$0.00".
  return amountCents < 0 ? (cents) => 0 - cents : (cents) => cents;
}

/** The whole receipt in parts: one for each shift, and one for what is left. */
export function receiptShares(
  receipt: Pick<Receipt, 'id' | 'amountCents' | 'reimbursement'>,
  allocations: readonly Allocation[],
): ReceiptShare[] {
  const held = allocationsFor(receipt.id, allocations);
  const shares: ReceiptShare[] = held.map((allocation) => ({
    shiftId: allocation.shiftId,
    amountCents: allocation.amountCents,
    reimbursement: allocationReimbursement(allocation, receipt),
  }));
  const rest = receipt.amountCents - allocatedCents(receipt.id, allocations);
  if (turnedFor(receipt)(rest) > 0 || shares.length === 0) {
    shares.push({ amountCents: rest, reimbursement: restReimbursement(receipt, held) });
  }
  return shares;
}

/**
 * What a part of a receipt counts as, by the state of its money. What one payer has paid back stays
 * paid back, whatever becomes of the rest. A receipt that was paid back as a whole counts as the
 * user says: an invoice may have asked for it, and what an invoice brings is income.
 */
export function shareClass(
  receipt: Pick<Receipt, 'id' | 'amountCents' | 'classification' | 'reimbursement'>,
  state: ReimbursementState,
  allocations: readonly Allocation[],
): ExpenseClass {
  const { classification } = receipt;
  if (state !== 'reimbursed' || classification === 'reimbursable') return classification;
  return isPaidBackWhole(receipt, allocations) ? classification : 'reimbursable';
}

export function isPaidBackWhole(
  receipt: Pick<Receipt, 'id' | 'amountCents' | 'reimbursement'>,
  allocations: readonly Allocation[],
): boolean {
  return receiptShares(receipt, allocations).every(
    ({ reimbursement }) => reimbursement === 'reimbursed',
  );
}

type LooseReceipt = Pick<Receipt, 'id' | 'dismissedAt'> & ClassedReceipt;

/** Tells whether the user still has to say which shift a receipt belongs to. */
export function isUnmatchedIn(
  allocations: readonly Allocation[],
  paidBack: PaidBack,
): (receipt: LooseReceipt) => boolean {
  return (receipt) =>
    !receipt.dismissedAt &&
    allocatedCents(receipt.id, allocations) === 0 &&
    needsShift(receipt, paidBack);
}

export function receiptStatus(
  receipt: LooseReceipt & Pick<Receipt, 'reimbursement'>,
  allocations: readonly Allocation[],
  paidBack: PaidBack,
): ReceiptStatus {
  if (receipt.reimbursement !== 'none') return receipt.reimbursement;
  if (allocatedCents(receipt.id, allocations) !== 0) return 'matched';
  if (receipt.dismissedAt) return 'dismissed';
  return needsShift(receipt, paidBack) ? 'unmatched' : 'needs_no_shift';
}
