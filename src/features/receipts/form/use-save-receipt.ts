import { useRouter } from 'expo-router';
import { normalizeCurrency } from '@/domain/money/currencies';
import { pathTo } from '@/domain/paths';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import type { Receipt, ReceiptSource } from '@/domain/records/receipt';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { haptic } from '@/ui/feedback/haptic';
import { changeReceipt } from '../change-receipt';
import { proposeMerchantRule } from '../merchant-rules/merchant-rule-prompt';
import { askAboutDuplicate } from '../possible-duplicate';
import type { ReceiptFormOutput } from './receipt-form';
import type { ReceiptFormHandle } from './use-receipt-form';

type Options = {
  source: ReceiptSource;
  /** The draft that becomes the receipt. */
  draftId?: Id;
  /** What the receipt was read from. */
  rawText?: string;
  /** The shift that the whole receipt belongs to. */
  linkShiftId?: Id;
  /** The charge of a statement that it is the receipt of. */
  transactionId?: Id;
  /** The meal that the charge belongs to, when the receipt is only of its tip. */
  tipOf?: Id;
};

/** Gives what the save button of a receipt form does. */
export function useSaveReceipt(form: ReceiptFormHandle, options: Options): () => void {
  const router = useRouter();

  const store = (changes: Partial<ReceiptFormOutput>, all: ReceiptFormOutput) => {
    // The button can still be tapped while the screen closes.
    if (!form.finish()) return;
    const receiptId = storeReceipt(form.editingId, changes, all, options);
    haptic('success');
    const path = pathTo('receipt', receiptId);
    // An edit began on the receipt's own screen, which is still there beneath the form.
    if (form.editingId) router.dismissTo(path);
    else router.replace(path);
    proposeMerchantRule(receiptId);
  };

  const save = () => form.submit(store);
  return () => {
    if (form.editingId || form.duplicates.length === 0) {
      save();
      return;
    }
    const { amountCents, currency } = form.values;
    const isLike = (test: (stored: Receipt) => boolean) => form.duplicates.some(test);
    const what = isLike((stored) => stored.amountCents === amountCents)
      ? 'the same amount and merchant'
      : isLike((stored) => normalizeCurrency(stored.currency) === currency)
        ? 'the same merchant and a tip'
        : 'the same merchant and another currency';
    askAboutDuplicate(`A receipt with ${what} exists around this date.`, save);
  };
}

function storeReceipt(
  editingId: Id | undefined,
  changes: Partial<ReceiptFormOutput>,
  all: ReceiptFormOutput,
  { linkShiftId, tipOf, ...input }: Options,
): Id {
  const state = useStore.getState();
  // One that was deleted meanwhile is saved as a new receipt, with all that the form shows.
  const receiptId = changeReceipt(editingId, changes) ?? state.saveReceipt({ ...all, ...input });

  // A photo that could not be read is kept as a draft, until a receipt entered by hand has it.
  const { drafts } = useStore.getState();
  const unread = drafts.find(({ imageUri }) => imageUri && imageUri === all.imageUri);
  if (unread) state.consumeDraft(unread.id);

  if (input.transactionId) state.linkTransaction(input.transactionId, tipOf ?? receiptId);
  if (linkShiftId && findById(state.shifts, linkShiftId)) {
    const shares = fullAllocation(all, [linkShiftId]);
    // The save counts the choice of category and type already.
    state.setAllocations(receiptId, shares, { countChoice: false });
  }
  return receiptId;
}
