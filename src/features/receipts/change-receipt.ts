import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { ReceiptInput } from '@/store/slices/receipts';
import { useStore } from '@/store/store';
import { settleUndo } from '@/ui/feedback/undo';

/**
 * Changes a stored receipt at once and gives its id. One that is gone stays gone, although its
 * screen can still be tapped while it closes.
 */
export function changeReceipt(
  receiptId: Id | undefined,
  changes: Partial<Omit<ReceiptInput, 'id'>>,
): Id | undefined {
  const { receipts, saveReceipt } = useStore.getState();
  const receipt = findById(receipts, receiptId);
  if (!receipt) return undefined;
  settleUndo();
  // A save names these. What it leaves out stays too: a type that the rules gave goes on following them.
  const { id, merchant, amountCents, date, category, source } = receipt;
  return saveReceipt({ id, merchant, amountCents, date, category, source, ...changes });
}
