import { oneTapMatch } from '@/domain/receipts/match-suggestions';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import { fullAllocation } from '@/domain/receipts/splits';
import type { MerchantRuleCandidate } from '@/domain/records/merchant-rule';
import { plural } from '@/domain/text/phrases';
import { selectMatchContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { settleUndo } from '@/ui/feedback/undo';
import { promptMerchantRule } from './merchant-rule-prompt';

// What the user does with several receipts at once.

const idsOf = (receipts: readonly ReceiptView[]) => receipts.map(({ id }) => id);

const unmatchedOf = (receipts: readonly ReceiptView[]) =>
  receipts.filter(({ status }) => status === 'unmatched');

/** Gives each receipt that is still unmatched to its shift, where there is no doubt about it. */
export function autoMatch(selected: readonly ReceiptView[]): void {
  const receipts = unmatchedOf(selected);
  if (receipts.length === 0) {
    showDialog('Nothing to match', 'Only unmatched receipts can be matched.');
    return;
  }

  settleUndo();
  const state = useStore.getState();
  // Of before the first link: each one changes the records, and they would be gone through anew.
  const context = selectMatchContext(state);
  const matches = receipts.flatMap((receipt) => {
    const shiftId = oneTapMatch(receipt, context);
    return shiftId === undefined ? [] : [{ receipt, shiftId }];
  });
  let proposal: MerchantRuleCandidate | undefined;
  for (const { receipt, shiftId } of matches) {
    const shares = fullAllocation(receipt, [shiftId]);
    proposal = state.setAllocations(receipt.id, shares) ?? proposal;
  }

  const isWhole = matches.length === receipts.length;
  showDialog(
    `Linked ${matches.length} of ${receipts.length}`,
    isWhole ? undefined : 'The rest had no confident match — open them to choose a shift.',
    [{ text: 'OK', onPress: () => promptMerchantRule(proposal) }],
  );
}

export function markPaid(selected: readonly ReceiptView[]): void {
  settleUndo();
  useStore.getState().setReimbursement(idsOf(selected), 'reimbursed');
}

/** Takes those that are still unmatched off the list of receipts to match. */
export function dismissAll(selected: readonly ReceiptView[]): void {
  const ids = idsOf(unmatchedOf(selected));
  if (ids.length === 0) {
    showDialog('Nothing to dismiss', 'Only unmatched receipts can be dismissed.');
    return;
  }
  settleUndo();
  const { setDismissed } = useStore.getState();
  setDismissed(ids, true);
  showDialog(`${plural(ids.length, 'receipt')} dismissed`, 'Find them under Dismissed.', [
    { text: 'Undo', onPress: () => setDismissed(ids, false) },
    { text: 'OK', style: 'cancel' },
  ]);
}

/** Asks first; `onDeleted` hears when the user wants it so. */
export function deleteAll(selected: readonly ReceiptView[], onDeleted: () => void): void {
  showDialog(`Delete ${plural(selected.length, 'receipt')}?`, undefined, [
    { text: 'Cancel', style: 'cancel' },
    {
      text: 'Delete',
      style: 'destructive',
      onPress() {
        settleUndo();
        const { deleteReceipt } = useStore.getState();
        for (const { id } of selected) deleteReceipt(id);
        onDeleted();
      },
    },
  ]);
}
