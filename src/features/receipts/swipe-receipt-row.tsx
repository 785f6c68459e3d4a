/*
 * Wraps a receipt row in swipe actions that depend on its status: an unmatched receipt can be
 * dismissed, and linked too if a one-tap match exists. A link settles the pending undo, writes the
 * allocation to the store and passes the resulting proposal to the merchant rule prompt.
 */
import { fullAllocation } from '@/domain/receipts/matching/splits';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { SwipeableRow } from '@/ui/components/swipeable-row';
import { haptic } from '@/ui/feedback/haptic';
import { settleUndo } from '@/ui/feedback/undo';
import { dismissBySwipe, linkBySwipe } from './matching/link-receipt';
import { promptMerchantRule } from './merchant-rules/merchant-rule-prompt';
import { ReceiptRow } from './receipt-row';
import { useOneTapMatch } from './use-receipts';

type Props = {
  receipt: ReceiptView;
  /** While the user picks receipts, a row answers to taps only. */
  selecting: boolean;
  selected: boolean;
  onPress: (receiptId: Id) => void;
  onLongPress: (receiptId: Id) => void;
};

/** A receipt that a swipe links to its shift, or takes off those to match. */
export function SwipeReceiptRow({ receipt, selecting, selected, onPress, onLongPress }: Props) {
  const isUnmatched = receipt.status === 'unmatched';
  // The hook runs on every render, as React requires; without a receipt it yields undefined, so a
  // row that is already matched gets no leading swipe.
  const match = useOneTapMatch(isUnmatched ? receipt : undefined);
  return (
    <SwipeableRow
      id={receipt.id}
      enabled={!selecting}
      leading={match && linkBySwipe(match.label, () => linkAtOnce(receipt, match.shiftId))}
      trailing={isUnmatched ? dismissBySwipe(receipt) : undefined}
    >
      {(accessibility) => (
        <ReceiptRow
          {...accessibility}
          receipt={receipt}
          selecting={selecting}
          selected={selected}
          onPress={() => onPress(receipt.id)}
          onLongPress={() => onLongPress(receipt.id)}
        />
      )}
    </SwipeableRow>
  );
}

function linkAtOnce(receipt: ReceiptView, shiftId: Id): void {
  // Settled before the write, in the same order as a save in the submission sheet.
  settleUndo();
  const shares = fullAllocation(receipt, [shiftId]);
  const proposal = useStore.getState().setAllocations(receipt.id, shares);
  haptic('success');
  promptMerchantRule(proposal);
}
