import { dollars } from '@/domain/money/format-cents';
import { parseAmountToCents } from '@/domain/money/parse-amount';
import type { Cents } from '@/domain/values/cents';

/**
 * One amount as people write it, perhaps with a dollar sign: "1250", "12,5", "-$1,250.00". The
 * reader of amounts drops what it doesn't know, so that "1k" would count as 1 and "120 x 3" as
 * 1203; a field must not save a figure that the user doesn't see in it.
 */
const ONE_AMOUNT =
  /^[-\u2212]?\s*\$?\s*[-\u2212]?(?:\d*[.,]?\d{0,2}|[1-9]\d{0,2}(?:,\d{3})+(?:\.\d{0,2})?)$/;

/** Above this many cents a number can't tell each cent from the next. */
const MOST_CENTS = 10 ** 15;

export const UNREADABLE_AMOUNT = 'Enter an amount like 250.00 to save.';

/** What a money field holds while it shows the text; null for a blank or an unreadable one. */
export function readMoneyText(text: string): Cents | null {
  const typed = text.trim();
  const cents = ONE_AMOUNT.test(typed) ? parseAmountToCents(typed) : null;
  return cents !== null && Math.abs(cents) <= MOST_CENTS ? cents : null;
}

/** True for a text that stands for nothing, although something is typed. */
export function isUnreadableMoney(text: string): boolean {
  return text.trim() !== '' && readMoneyText(text) === null;
}

export function moneyText(cents: Cents | null): string {
  return cents === null ? '' : dollars(cents);
}
