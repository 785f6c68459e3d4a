import { merchantKey } from '../receipts/merchant-rules';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { RecurringCadence } from '../records/recurring-series';
import { categoryFromDescription, merchantFromDescription } from '../statements/merchant-name';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { remembered, rememberedByText } from '../values/remembered';

/** One payment, whether a receipt or a statement line tells of it. */
export type RecurringCharge = {
  /** Shared by all payments to one merchant; empty when nothing identifies it. */
  key: string;
  merchant: string;
  date: DateKey;
  cents: Cents;
  category: ReceiptCategory;
  /** Present on statement lines. */
  transactionId?: Id;
};

/** How far from its due date a charge may come and still be the one that was due. */
export const DUE_WINDOW_DAYS: Readonly<Record<RecurringCadence, number>> = {
  monthly: 10,
  yearly: 45,
};

/** How far apart a receipt and a statement line may lie that tell of one payment. */
export const SAME_CHARGE_DAYS = 3;

const AMOUNT_TOLERANCE = 0.2;

// Ten years hold thousands of payments to some hundreds of merchants.
export const merchantKeyOf = rememberedByText(merchantKey);

export function receiptCharge(
  receipt: Pick<Receipt, 'merchant' | 'date' | 'amountCents' | 'category'>,
): RecurringCharge {
  return {
    key: merchantKeyOf(receipt.merchant),
    merchant: receipt.merchant,
    date: receipt.date,
    cents: receipt.amountCents,
    category: receipt.category,
  };
}

/** Remembered for each line: to tell the merchants of ten years takes a phone a second. */
export const statementCharge = remembered((transaction: CardTransaction): RecurringCharge => {
  const merchant = merchantFromDescription(transaction.description);
  return {
    key: merchantKeyOf(merchant),
    merchant,
    date: transaction.date,
    cents: transaction.amountCents,
    category: categoryFromDescription(transaction.description),
    transactionId: transaction.id,
  };
});

export function isSimilarAmount(a: Cents, b: Cents): boolean {
  return Math.abs(a - b) <= AMOUNT_TOLERANCE * Math.max(Math.abs(a), Math.abs(b));
}
