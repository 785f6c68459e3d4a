import { daysBetween } from '../dates/calendar-days';
import type { Receipt } from '../records/receipt';
import type { Id } from '../values/id';

/**
 * The stored receipts that may be the same purchase as this one, which has an id when edited. One
 * that is entered by its receipt has the same date, give or take a day.
 */
export function findPossibleDuplicates(
  receipt: Pick<Receipt, 'merchant' | 'amountCents' | 'date'> & { id?: Id },
  receipts: readonly Receipt[],
  daysApart = 1,
): Receipt[] {
  const merchant = plainName(receipt.merchant);
  return receipts.filter(
    (stored) =>
      stored.id !== receipt.id &&
      stored.amountCents === receipt.amountCents &&
      Math.abs(daysBetween(stored.date, receipt.date)) <= daysApart &&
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
