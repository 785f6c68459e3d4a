import { fullAllocation, type SplitShare } from '@/domain/receipts/matching/splits';
import type { MerchantRuleCandidate } from '@/domain/records/merchant-rule';
import type { Receipt } from '@/domain/records/receipt';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import type { SwipeAction } from '@/ui/components/swipeable-row';
import type { HapticKind } from '@/ui/feedback/haptic';
import { runUndoable } from '@/ui/feedback/undo';
import { promptMerchantRule } from '../merchant-rules/merchant-rule-prompt';

// What any screen does with an unmatched receipt. Each change can be undone for a few seconds.

/** Gives the whole receipt to one shift, which the label names. */
export function linkWithUndo(
  receipt: Pick<Receipt, 'id' | 'merchant' | 'amountCents'>,
  shiftId: Id,
  shiftLabel: string,
): void {
  const shares = fullAllocation(receipt, [shiftId]);
  relinkWithUndo(receipt.id, shares, `${receipt.merchant} linked to ${shiftLabel}`);
}

/**
 * Gives the receipt to these shifts in place of those that it has; to none, it is unmatched again.
 */
export function relinkWithUndo(
  receiptId: Id,
  shares: readonly SplitShare[],
  message: string,
  haptic?: HapticKind,
): void {
  let proposal: MerchantRuleCandidate | undefined;
  runUndoable({
    message,
    haptic,
    apply() {
      proposal = useStore.getState().setAllocations(receiptId, shares);
    },
    commit: () => promptMerchantRule(proposal),
  });
}

/** Takes a receipt that belongs to no shift off the list of those to match. */
export function dismissUnmatched({ id, merchant }: Pick<Receipt, 'id' | 'merchant'>): void {
  runUndoable({
    message: `${merchant} dismissed. Find it under Receipts › Dismissed.`,
    haptic: 'selection',
    apply: () => useStore.getState().setDismissed([id], true),
  });
}

export function linkBySwipe(shiftLabel: string, link: () => void): SwipeAction {
  return {
    label: 'Link',
    icon: 'link',
    tone: 'primary',
    accessibilityLabel: `Link to ${shiftLabel}`,
    onPress: link,
  };
}

export function dismissBySwipe(receipt: Pick<Receipt, 'id' | 'merchant'>): SwipeAction {
  return {
    label: 'Dismiss',
    icon: 'eye-off-outline',
    tone: 'neutral',
    accessibilityLabel: 'Dismiss, not for any assignment',
    onPress: () => dismissUnmatched(receipt),
  };
}
