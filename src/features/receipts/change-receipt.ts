import type { Receipt } from '@/domain/records/receipt';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { settleUndo } from '@/ui/feedback/undo';
import type { ReceiptFormOutput } from './form/receipt-form';

/**
 * Changes a stored receipt at once and gives its id. One that is gone stays gone, although its
 * screen can still be tapped while it closes.
 */
export function changeReceipt(
  receiptId: Id | undefined,
  changes: Partial<ReceiptFormOutput & Pick<Receipt, 'vehicle'>>,
): Id | undefined {
  const { receipts, saveReceipt } = useStore.getState();
  const receipt = findById(receipts, receiptId);
  if (!receipt) return undefined;
  settleUndo();
  // A save names these. What it leaves out stays too: a type that the rules gave goes on following
  // them.
  const { id, merchant, amountCents, date, category, source } = receipt;
  return saveReceipt({ id, merchant, amountCents, date, category, source, ...changes });
}
