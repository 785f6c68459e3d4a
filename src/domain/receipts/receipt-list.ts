import type { ReceiptStatus } from '../records/receipt';
import { filterReceipts, type ReceiptFilter } from './receipt-filter';
import type { ReceiptView } from './receipt-views';
import { isNotYetSubmitted } from './reimbursement/submission';

/** What the list of receipts shows, and what each of its switches would show. */
export type ReceiptList = {
  shown: readonly ReceiptView[];
  /** How many there are in each status, and in all, whichever is chosen. */
  counts: Readonly<Record<ReceiptStatus | 'all', number>>;
  notYetSubmitted: number;
};

export function receiptList(
  receipts: readonly ReceiptView[],
  { status, ...conditions }: ReceiptFilter,
  onlyNotYetSubmitted: boolean,
): ReceiptList {
  const shown: ReceiptView[] = [];
  const counts = {
    all: 0,
    unmatched: 0,
    needs_no_shift: 0,
    dismissed: 0,
    matched: 0,
    submitted: 0,
    reimbursed: 0,
  };
  let notYetSubmitted = 0;
  for (const receipt of filterReceipts(receipts, conditions)) {
    // What nobody pays back has nobody to go to.
    const isUnsent = receipt.classification === 'reimbursable' && isNotYetSubmitted(receipt);
    if (isUnsent) notYetSubmitted += 1;
    if (onlyNotYetSubmitted && !isUnsent) continue;
    counts.all += 1;
    counts[receipt.status] += 1;
    if (!status || receipt.status === status) shown.push(receipt);
  }
  return { shown, counts, notYetSubmitted };
}
