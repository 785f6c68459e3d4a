import { allocationsFor } from '@/domain/receipts/matching/allocations';
import {
  isSameSplit,
  replaceAllocations,
  splitOf,
  type SplitShare,
} from '@/domain/receipts/matching/splits';
import { relinkMerchantChoice } from '@/domain/receipts/merchant-rules';
import { withStateOfShares } from '@/domain/receipts/reimbursement/submission';
import type { Allocation } from '@/domain/records/allocation';
import type { MerchantRuleCandidate } from '@/domain/records/merchant-rule';
import type { Receipt } from '@/domain/records/receipt';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { edited, minting, withReplaced } from '../../edits/records';
import type { StoreState } from '../../state';
import { commitEdit, ruleContext } from './receipt-rules';

/** What each of some receipts gives to its shifts. */
export type Splits = ReadonlyMap<Id, readonly SplitShare[]>;

type SplitChange = Pick<StoreState, 'receipts' | 'allocations' | 'merchantRuleCandidates'>;

/**
 * Gives receipts new shares in place of those that they have. The proposal is the last merchant
 * rule that this has made likely; with `countChoice` off, nothing is learned.
 */
export function splitReceipts(
  state: StoreState,
  splits: Splits,
  countChoice: boolean,
): { change: SplitChange; proposal?: MerchantRuleCandidate } {
  const mint = minting();
  const { now } = mint;
  const changed = new Map<Id, Receipt>();
  const shares: Allocation[] = [];
  let candidates = state.merchantRuleCandidates;
  let proposal: MerchantRuleCandidate | undefined;
  for (const [receiptId, split] of splits) {
    const previous = findById(state.receipts, receiptId);
    if (!previous) continue;

    // Only its own shares: to go through those of all receipts for each one would take too long.
    const before = allocationsFor(receiptId, state.allocations);
    const { shifts } = state;
    // To choose the same again would take back what another phone has chosen since.
    const allocations = isSameSplit(split, splitOf(receiptId, before))
      ? [...before]
      : replaceAllocations(previous, split, { allocations: before, shifts }, mint);
    const linked = split.length === 0 ? previous : undismissed(previous);
    const next = edited(withStateOfShares(linked, allocations), now);
    const receipt = commitEdit(state, previous, next, now, { allocations });
    changed.set(receiptId, receipt);
    shares.push(...allocations);

    if (!countChoice) continue;
    const learned = relinkMerchantChoice(
      state.merchantRules,
      candidates,
      receipt,
      ruleContext(state, receiptId, before),
      ruleContext(state, receiptId, allocations),
      now,
    );
    candidates = learned.candidates;
    proposal = learned.proposal ?? proposal;
  }

  const others = state.allocations.filter(({ receiptId }) => !changed.has(receiptId));
  const change = {
    receipts: withReplaced(state.receipts, [...changed.values()]),
    allocations: [...others, ...shares],
    merchantRuleCandidates: candidates,
  };
  return { change, proposal };
}

export function undismissed({ dismissedAt: _dismissed, ...receipt }: Receipt): Receipt {
  return receipt;
}

/** Takes from a deleted shift what it held. The receipts then are where their other shares are. */
export function withoutSharesOf(
  state: StoreState,
  shiftIds: ReadonlySet<Id>,
  now: Timestamp,
): Pick<StoreState, 'receipts' | 'allocations'> {
  const allocations = state.allocations.filter((share) => !shiftIds.has(share.shiftId));
  const held = state.allocations.filter((share) => shiftIds.has(share.shiftId));
  const changed = [...new Set(held.map(({ receiptId }) => receiptId))].flatMap((id) => {
    const previous = findById(state.receipts, id);
    if (!previous) return [];
    const next = withStateOfShares(previous, allocations);
    if (next === previous) return [];
    return [commitEdit(state, previous, edited(next, now), now, { allocations })];
  });
  return { receipts: withReplaced(state.receipts, changed), allocations };
}
