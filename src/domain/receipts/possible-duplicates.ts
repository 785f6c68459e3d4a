import { addDays, daysBetween, isWithin } from '../dates/calendar-days';
import { normalizeCurrency } from '../money/currencies';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import { isTipped, MOST_DAYS_AFTER } from '../statements/match-transactions';
import { foldText } from '../text/fold-text';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { daysOf, isStay, LONGEST_STAY } from './stays';

/**
 * A stay is booked, used and paid on different days, and bears another name each time. Whoever comes
 * back each week pays the same each time.
 */
const STAY_DAYS_APART = 6;

/** How long a bank takes at most to book what was bought abroad. */
const ABROAD_DAYS_APART = 6;

/** The fee of a course is dated as the course, and is paid long before. */
const COURSE_FEE_DAYS_APART = 300;

type Entered = Pick<Receipt, 'merchant' | 'amountCents' | 'date'> & {
  id?: Id;
  category: ReceiptCategory | null;
  currency?: string;
};

/**
 * The stored receipts that may be the same purchase as this one, which has an id when edited. One
 * that is entered by its receipt has the same date, give or take a day. One that is entered by a
 * charge says in which currency the bank took it: that of the paper may be another, whichever of
 * the two comes first.
 */
export function findPossibleDuplicates(
  receipt: Entered,
  receipts: readonly Receipt[],
  {
    isByCharge = false,
    isOfCharge = () => false,
    isCourseFee = () => false,
    awaitsCharge = () => false,
  }: {
    /** Whether the new receipt is entered by a charge. */
    isByCharge?: boolean;
    /** Whether this stored one was. */
    isOfCharge?: (stored: Receipt) => boolean;
    /** Whether the new receipt or this stored one was made for the fee of a course. */
    isCourseFee?: (stored: Receipt) => boolean;
    /** Whether the new receipt is entered by a charge, and this stored one has none. */
    awaitsCharge?: (stored: Receipt) => boolean;
  } = {},
): Receipt[] {
  const { amountCents, category, date, id } = receipt;
  const merchant = plainName(receipt.merchant);
  const currency = receipt.currency && normalizeCurrency(receipt.currency);
  return receipts.filter((stored) => {
    if (stored.id === id) return false;
    const isLikeMerchant = () => isPartOfOther(merchant, plainName(stored.merchant));
    const isOtherMoney = currency && normalizeCurrency(stored.currency) !== currency;
    const mayBeCharged = isOtherMoney
      ? isBookedAround(date, stored)
      : !isByCharge && mayBePaperOf(stored, receipt);
    if (mayBeCharged && isLikeMerchant() && (isByCharge || isOfCharge(stored))) return true;
    if (stored.amountCents !== amountCents) return false;
    const apart = Math.abs(daysBetween(stored.date, date));
    const isSameStay = stored.category === category && isStay(stored);
    if (isSameStay && (apart <= STAY_DAYS_APART || isPaidLater(stored, date, awaitsCharge))) {
      return true;
    }
    return apart <= (isCourseFee(stored) ? COURSE_FEE_DAYS_APART : 1) && isLikeMerchant();
  });
}

/** A bill that was typed bears the day of arrival only, and a long stay is charged at its end. */
function isPaidLater(
  stay: Receipt,
  date: DateKey,
  awaitsCharge: (stored: Receipt) => boolean,
): boolean {
  return isWithin(date, stay.date, addDays(stay.date, LONGEST_STAY)) && awaitsCharge(stay);
}

/** Whether a receipt may be the paper of what was entered by its charge. It may lack the tip. */
function mayBePaperOf(charged: Receipt, { amountCents, category, date }: Entered): boolean {
  const isSameAmount = charged.amountCents === amountCents;
  if (!isSameAmount && !(category === 'meals' && isTipped(charged.amountCents, amountCents))) {
    return false;
  }
  return isWithin(date, addDays(charged.date, -MOST_DAYS_AFTER), charged.date);
}

/** Whether a charge of that day may be for a receipt. A stay is paid on its first or its last day. */
function isBookedAround(date: DateKey, receipt: Receipt): boolean {
  const { first, last } = daysOf(receipt);
  return isWithin(date, addDays(first, -ABROAD_DAYS_APART), addDays(last, ABROAD_DAYS_APART));
}

function plainName(merchant: string): string {
  return foldText(merchant).replace(/[^a-z0-9]/g, '');
}

/** A receipt often writes more than the name: "Shell", "Shell Oil 123". */
function isPartOfOther(a: string, b: string): boolean {
  return a.includes(b) || b.includes(a);
}
