import { daysBetween } from '../dates/calendar-days';
import type { Receipt } from '../records/receipt';
import type { Id } from '../values/id';

/** The stored receipts that may be the same purchase as this one, which has an id when edited. */
export function findPossibleDuplicates(
  receipt: Pick<Receipt, 'merchant' | 'amountCents' | 'date'> & { id?: Id },
  receipts: readonly Receipt[],
): Receipt[] {
  const merchant = plainName(receipt.merchant);
  return receipts.filter(
    (stored) =>
      stored.id !== receipt.id &&
      stored.amountCents === receipt.amountCents &&
      Math.abs(daysBetween(stored.date, receipt.date)) <= 1 &&
      isPartOfOther(merchant, plainName(stored.merchant)),
  );
}

function plainName(merchant: string): string {
  return merchant.toLowerCase().replace(/[^a-z0-9]/g, '');
}

/** A receipt often writes more than the name: "Shell", "Shell Oil 123". */
function isPartOfOther(a: string, b: string): boolean {
  return a.includes(b) || b.includes(a);
}
