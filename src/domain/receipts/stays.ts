import { addDays, earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import { findDates } from '../dates/find-dates';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';

const STAYS: readonly (ReceiptCategory | null | undefined)[] = ['lodging', 'rental_car'];

/** Whether one bill pays for many days, and is dated on any of them. */
export function isStay({ category }: { category?: ReceiptCategory | null | undefined }): boolean {
  return STAYS.includes(category);
}

/** In days. */
export const LONGEST_STAY = 31;

type DatedBill = Pick<Receipt, 'date'> & Partial<Pick<Receipt, 'category' | 'rawText'>>;

/**
 * The first and the last day of a stay. Its bill bears the date of one of both, and its text names the
 * other. What is no stay, or was typed, has only its date.
 */
export const daysOf = remembered((receipt: DatedBill): { first: DateKey; last: DateKey } => {
  const { date, rawText } = receipt;
  if (!rawText || !isStay(receipt)) return { first: date, last: date };
  const [from, to] = [addDays(date, -LONGEST_STAY), addDays(date, LONGEST_STAY)];
  const named = findDates(rawText)
    .map(({ value }) => value)
    .filter((day) => isWithin(day, from, to));
  const last = named.reduce(laterDay, date);
  return { first: last > date ? date : named.reduce(earlierDay, date), last };
});
