/*
 * Ranks the receipt categories by recent use and cuts the ranking to a short list that makes room
 * for the selected one. Nothing is stored: the counts are made anew from the receipts on every
 * call.
 */
import { addDays } from '../dates/calendar-days';
import type { Receipt } from '../records/receipt';
import { ReceiptCategorySchema, type ReceiptCategory } from '../records/receipt-category';
import type { DateKey } from '../values/date-key';
import { shortlist } from '../values/shortlist';

export const RECEIPT_CATEGORIES: readonly ReceiptCategory[] = ReceiptCategorySchema.options;
export const CATEGORY_SHORTLIST_SIZE = 4;
export const CATEGORY_SHORTLIST_WINDOW_DAYS = 90;

type CountedReceipt = Pick<Receipt, 'category' | 'date'>;

/** All categories, those first that have the most receipts in the days that end today. */
export function rankCategories(
  receipts: readonly CountedReceipt[],
  today: DateKey,
  windowDays = CATEGORY_SHORTLIST_WINDOW_DAYS,
): ReceiptCategory[] {
  // Today is one of the days, hence the 1: 90 days that end on 2025-04-01 begin on 2025-01-02.
  const firstDay = addDays(today, 1 - windowDays);
  const counts = new Map<ReceiptCategory, number>();
  for (const { category, date } of receipts) {
    // Date keys compare as text in calendar order. Receipts dated after today don't count.
    if (date < firstDay || date > today) continue;
    counts.set(category, (counts.get(category) ?? 0) + 1);
  }
  // Sorts a copy, since sorting works in place and the list is shared. Equal counts keep the order
  // of the schema.
  return [...RECEIPT_CATEGORIES].sort((a, b) => (counts.get(b) ?? 0) - (counts.get(a) ?? 0));
}

type CategoryShortlist = {
  receipts: readonly CountedReceipt[];
  today: DateKey;
  selected?: ReceiptCategory | null;
  size?: number;
  windowDays?: number;
};

/** The categories offered first; the selected one is always among them. */
export function categoryShortlist({
  receipts,
  today,
  selected,
  size = CATEGORY_SHORTLIST_SIZE,
  windowDays,
}: CategoryShortlist): ReceiptCategory[] {
  return shortlist(rankCategories(receipts, today, windowDays), size, selected);
}
