import { addDays } from '../../dates/calendar-days';
import { findDates } from '../../dates/find-dates';
import { toDateKey } from '../../dates/local-dates';
import { normalizeCurrency, type CurrencyCode } from '../../money/currencies';
import { COMMON_CURRENCIES } from '../../money/currency-picks';
import type { ExtractedField, ExtractedFields } from '../../records/draft';
import type { ReceiptCategory } from '../../records/receipt-category';
import type { DateKey } from '../../values/date-key';
import { findKnownMerchant, guessCategoryFromText, type KnownMerchant } from './known-merchants';
import { readAmounts } from './read-amounts';

type Options = {
  /** The moment of reading: no receipt is from a later day. */
  referenceDate: Date;
  /** Who sent the text, if it is an e-mail. */
  sender?: string;
};

/**
 * What the text of a receipt says. Each value comes with how sure it is, and the user must confirm
 * those below 0.8: a reading may miss a value, but must never be sure of a wrong one.
 */
export function parseReceiptText(
  text: string,
  { referenceDate, sender = '' }: Options,
): ExtractedFields {
  const plain = tidied(text);
  const known = findKnownMerchant(`${tidied(sender)}\n${plain}`);
  const { total, tax } = readAmounts(plain);
  return {
    merchant: known ? { value: known.name, confidence: 0.95 } : merchantLine(plain),
    amountCents: total,
    taxCents: tax,
    date: dateOf(plain, toDateKey(referenceDate)),
    category: categoryOf(plain, known),
  };
}

/** One kind of line break, of blank and of minus. Long runs of blanks would slow the rules down. */
function tidied(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .replace(/[^\S\n]+/g, ' ')
    .replace(/[\u2012-\u2014\u2212]/g, '-');
}

const NO_MERCHANT = /receipt|invoice|order|thank|www\.|http|forwarded|from:|to:|subject:|date:/i;

function merchantLine(text: string): ExtractedField<string> {
  const line = text
    .split('\n')
    .map((each) => each.trim())
    .find((each) => /[a-z]{3}/i.test(each) && !NO_MERCHANT.test(each));
  return line ? { value: line.slice(0, 60), confidence: 0.5 } : { value: null, confidence: 0 };
}

// "MAR 05 2014" may name a year, or the time at which a parking ticket ends.
const YEAR_OR_TIME = /^(?:[a-z]+\.? \d+(?:st|nd|rd|th)?|\d+ [a-z]+\.?)\s20[0-5]\d\b/i;

function dateOf(text: string, today: DateKey): ExtractedField<DateKey> {
  const yearAgo = addDays(today, -365);
  const found = findDates(text)
    // A time or a house number behind the day looks like a year long gone.
    .filter(({ value }) => value >= '2000-01-01' && value <= today)
    .sort((a, b) => a.index - b.index);
  const clear = found.filter(
    // In the last year, both readings give the same day.
    ({ value, index }) => value > yearAgo || !YEAR_OR_TIME.test(text.slice(index, index + 24)),
  );
  const first = clear[0] ?? found[0];
  if (!first) return { value: null, confidence: 0 };
  const isSure =
    clear.length === found.length &&
    clear.every(({ value }) => value === first.value) &&
    !(isFromAbroad(text) && fitsBothWays(text, first.value));
  return { value: first.value, confidence: isSure ? 0.9 : 0.65 };
}

/**
 * Whether the text names the day only as "05/04/2026", which is May 4 in the US and April 5 in most
 * other countries.
 */
export function fitsBothWays(text: string, date: DateKey): boolean {
  const named = findDates(text).filter(({ value }) => value === date);
  return (
    named.length > 0 &&
    named.every(({ index }) => {
      const [, month, day] = /^(\d\d?)\/(\d\d?)\//.exec(text.slice(index, index + 6)) ?? [];
      return day !== undefined && Number(day) <= 12 && Number(day) !== Number(month);
    })
  );
}

/** Codes such as that of the Cuban peso, CUP, are words on American receipts. */
const FOREIGN_CODES = COMMON_CURRENCIES.filter((code) => code !== 'USD').join('|');
const FOREIGN_MONEY = new RegExp(`[^\\P{Sc}$\u00a2]|\\b(?:${FOREIGN_CODES})\\b`, 'u');
/**
 * Canada and Australia have dollars too, and taxes by other names. American restaurants count their
 * guests as "GST 2".
 */
const FOREIGN_TAX = /\b(?:VAT|HST|GST(?!:? ?\d\d?(?:\s|$)))\b/i;
const DAY_FIRST = /\b(?:1[3-9]|2\d|3[01])\/(?:0?[1-9]|1[0-2])\/\d/;

function isFromAbroad(text: string): boolean {
  return [FOREIGN_MONEY, FOREIGN_TAX, DAY_FIRST].some((sign) => sign.test(text));
}

const SIGNS: Readonly<Record<string, CurrencyCode>> = { '£': 'GBP', '€': 'EUR', '¥': 'JPY' };
const NAMED_MONEY = new RegExp(
  `[${Object.keys(SIGNS).join('')}]|\\b(?:${COMMON_CURRENCIES.join('|')})\\b`,
  'g',
);

/** Whether the text names money, and none of this currency: "Total £45.00" is not $45.00. */
export function namesOtherMoney(text: string, currency: string): boolean {
  const named = new Set((text.match(NAMED_MONEY) ?? []).map((name) => SIGNS[name] ?? name));
  return named.size > 0 && !named.has(normalizeCurrency(currency));
}

function categoryOf(text: string, known?: KnownMerchant): ExtractedField<ReceiptCategory> {
  if (known) return { value: known.category, confidence: 0.9 };
  const guess = guessCategoryFromText(text);
  return guess ? { value: guess, confidence: 0.6 } : { value: 'other', confidence: 0.2 };
}
