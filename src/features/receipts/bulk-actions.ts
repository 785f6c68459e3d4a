/*
 * Carries out matching, marking as paid, dismissing and deleting for a whole selection of
 * receipts. Matching and dismissing first narrow the selection to what is unmatched and stop with
 * a dialog if nothing remains. Each action gathers its ids or shares first and passes them to the
 * store in one call, so that subscribers are not told once per receipt. Matching, marking and
 * dismissing also settle an earlier undo before they write.
 */
import { oneTapMatch } from '@/domain/receipts/matching/match-suggestions';
import { fullAllocation, type SplitShare } from '@/domain/receipts/matching/splits';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { selectMatchContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { confirmDelete, showDialog } from '@/ui/feedback/dialog';
import { deleteUndoably, settleUndo } from '@/ui/feedback/undo';
import { promptMerchantRule } from './merchant-rules/merchant-rule-prompt';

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

  // Comes before the state is read, so that the matching works on the store as it is after
  // settling.
  settleUndo();
  const state = useStore.getState();
  const context = selectMatchContext(state);
  const splits = new Map<Id, readonly SplitShare[]>();
  for (const receipt of receipts) {
    const shiftId = oneTapMatch(receipt, context);
    // A receipt without a clear shift is left out of the map and stays unmatched. With 3 receipts
    // and one match the dialog says "Linked 1 of 3".
    if (shiftId !== undefined) splits.set(receipt.id, fullAllocation(receipt, [shiftId]));
  }
  const proposal = state.splitReceipts(splits);

  const isWhole = splits.size === receipts.length;
  // The rule for a merchant is offered only after OK, so the two prompts don't compete for the
  // screen.
  showDialog(
    `Linked ${splits.size} of ${receipts.length}`,
    isWhole ? undefined : 'The rest had no confident match — open them to choose a shift.',
    [{ text: 'OK', onPress: () => promptMerchantRule(proposal) }],
  );
}

export function markPaid(selected: readonly ReceiptView[]): void {
  settleUndo();
  useStore.getState().setReimbursement(idsOf(selected), 'reimbursed');
}

/** Takes those that are still unmatched off the list of receipts to match. */
export function bulkDismiss(selected: readonly ReceiptView[]): void {
  const ids = idsOf(unmatchedOf(selected));
  if (ids.length === 0) {
    showDialog('Nothing to dismiss', 'Only unmatched receipts can be dismissed.');
    return;
  }
  settleUndo();
  const { setDismissed } = useStore.getState();
  setDismissed(ids, true);
  // The undo goes back over the same ids that were dismissed, not over the whole selection, so
  // receipts that already had a shift are never touched.
  showDialog(`${plural(ids.length, 'receipt')} dismissed`, 'Find them under Dismissed.', [
    { text: 'Undo', onPress: () => setDismissed(ids, false) },
    { text: 'OK', style: 'cancel' },
  ]);
}

/** Asks first; `onDeleted` hears when the user wants it so. */
export function bulkDelete(selected: readonly ReceiptView[], onDeleted: () => void): void {
  confirmDelete(`Delete ${plural(selected.length, 'receipt')}?`, undefined, () => {
    deleteReceipts(idsOf(selected));
    onDeleted();
  });
}

/** For whoever has asked the user. */
export function deleteReceipts(ids: readonly Id[]): void {
  const what = plural(ids.length, 'receipt');
  deleteUndoably(what, () => useStore.getState().deleteReceipts(ids));
}
