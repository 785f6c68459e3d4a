import { addDays } from '../../dates/calendar-days';
import { datesOfForm, findDates, type FoundDate } from '../../dates/find-dates';
import { toDateKey } from '../../dates/local-dates';
import { normalizeCurrency, type CurrencyCode } from '../../money/currencies';
import { COMMON_CURRENCIES } from '../../money/currency-picks';
import type { ExtractedField, ExtractedFields } from '../../records/draft';
import type { ReceiptCategory } from '../../records/receipt-category';
import type { DateKey } from '../../values/date-key';
import {
  findKnownMerchant,
  findMerchantByDomain,
  findMerchantByShortName,
  guessCategoryFromText,
} from './known-merchants';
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
  const { total, tax } = readAmounts(plain);
  return {
    ...merchantOf(plain, tidied(sender)),
    // Of "Total EUR 45.00, charged USD 41.20", the currency of the form tells which one is right.
    amountCents: namesSeveralCurrencies(plain)
      ? { ...total, confidence: Math.min(total.confidence, 0.7) }
      : total,
    taxCents: tax,
    date: dateOf(plain, toDateKey(referenceDate)),
  };
}

/** One kind of line break, of blank and of minus. Long runs of blanks would slow the rules down. */
function tidied(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .replace(/[^\S\n]+/g, ' ')
    .replace(/[\u2012-\u2014\u2212]/g, '-');
}

const NO_MERCHANT =
  /receipt|invoice|order|thank|www\.|http|forwarded|from:|to:|subject:|date:|(?:customer|merchant|guest) copy|cash sale|^welcome(?: to)?(?: our store)?\W*$/i;

/** None of the known merchants has one of these in its name. */
const OTHER_TRADE =
  /\b(?:bistro|tavern|steakhouse|seafood|deli|bakery|market(?! st)|liquors?|gift shop|pharmacy|salon|barber|hair|cleaners|car wash|hilton head)\b/i;

/**
 * Who was paid, and for what. A taxi's receipt names the hotel that it drove to, and a restaurant's
 * the one who delivers its meals: only the sender or the heading tells for sure.
 */
function merchantOf(text: string, sender: string): Pick<ExtractedFields, 'merchant' | 'category'> {
  const { line, heading, below } = headOf(text);
  const named = findKnownMerchant(heading);
  const kind = guessCategoryFromText(heading);
  // "Courtyard Cafe" is no hotel, and "Delta Deli" no airline.
  const isPaid = (kind === null || kind === named?.category) && !OTHER_TRADE.test(heading);
  const sure =
    findKnownMerchant(sender) ?? findMerchantByDomain(sender) ?? (isPaid ? named : undefined);
  const known = sure ?? (named ? undefined : findMerchantByDomain(text));
  if (known) {
    // A taxi's receipt may begin with the hotel that it drove to.
    const isHotel = named?.category === 'lodging' && known.category === 'lodging';
    const extra = isHotel ? boughtAtHotel(below) : null;
    return {
      merchant: { value: known.name, confidence: sure ? 0.95 : 0.5 },
      category: { value: extra ?? known.category, confidence: sure && !extra ? 0.9 : 0.6 },
    };
  }
  const guess = guessCategoryFromText(text);
  return {
    merchant: line ? { value: line.slice(0, 60), confidence: 0.5 } : { value: null, confidence: 0 },
    category: guess ? { value: guess, confidence: 0.6 } : { value: 'other', confidence: 0.2 },
  };
}

/** What a merchant's name tells where nothing else is known of the receipt. */
export function categoryOfName(typed: string): ReceiptCategory | null {
  const known = findMerchantByShortName(typed);
  if (known) return known.category;
  const name = tidied(typed);
  const { value } = merchantOf(name, '').category;
  // "Hotel bar" and "Hilton breakfast" are no rooms.
  if (value === 'lodging') return boughtAtHotel(name) ?? value;
  return value === 'other' ? null : value;
}

/** Only the bill for a room says so, whatever else it lists. Bars say "Check out our specials". */
const ROOM_BILL =
  /\b(?:folio|arriv\w*|depart(?!ment)\w*|check-?(?:in|out)|check (?:in|out)(?=(?: date| time)?\W*\d)|nights?|occupancy|lodging|guest room|room rate)\b/i;

/** What hotels sell beside rooms, in words that tell less elsewhere. */
const HOTEL_EXTRAS: readonly (readonly [ReceiptCategory, RegExp])[] = [
  [
    'meals',
    /\b(?:breakfast|brunch|lunch|dinner|buffet|dining|table|room service|bistro|tavern|deli|bakery)\b/i,
  ],
  ['other', /\b(?:shop|store|sundries|spa|salon|pharmacy)\b/i],
];

/** What a slip from a hotel is for, unless it is for a room: its restaurant, its garage, its shop. */
function boughtAtHotel(below: string): ReceiptCategory | null {
  if (ROOM_BILL.test(below)) return null;
  const shop = findKnownMerchant(below, 'lodging');
  if (shop) return shop.category;
  const extra = HOTEL_EXTRAS.find(([, words]) => words.test(below));
  return guessCategoryFromText(below, 'lodging') ?? extra?.[0] ?? null;
}

/**
 * The first line that can be a name, and all that is said down to it, but for web addresses, streets
 * and the places or persons that something went to. `below` is what follows.
 */
function headOf(text: string): { line?: string; heading: string; below: string } {
  const lines = text.split('\n').map((each) => each.trim());
  const at = lines.findIndex((each) => /[a-z]{3}/i.test(each) && !NO_MERCHANT.test(each));
  const heading = lines
    .slice(0, at === -1 ? lines.length : at + 1)
    .join('\n')
    .replace(/(?:^to\b|\bto:).*/gim, '')
    .replace(STREET, '')
    .replace(/\S+/g, (word) => (WEB_ADDRESS.test(word) ? '' : word));
  return { line: lines[at], heading, below: at === -1 ? '' : lines.slice(at + 1).join('\n') };
}

// A logo above "200 Shell Road" is often not read.
const STREET =
  /^\d+ .*\b(?:st|street|ave|avenue|rd|road|dr|drive|ln|lane|way|blvd|boulevard|pkwy|hwy|square|plaza)\b.*/gim;

const WEB_ADDRESS = /www\.|@|\.(?:com|net|org)\b/i;

// "MAR 05 2014" may name a year, or the time at which a parking ticket ends. In "03/05/20" the end
// of the year may have faded.
const YEAR_OR_TIME =
  /^(?:[a-z]+\.? \d+(?:st|nd|rd|th)?\s|\d+ [a-z]+\.?\s|\d+[a-z]{3})20[0-5]\d\b|^\d+([/-])\d+\1(?:20)\b/i;

// There is no month 25, so "25/12/2025" was printed where the day comes first.
const DAY_FIRST =
  /(?<![\w-])(?<day>1[3-9]|2\d|3[01])(?<mark>[/-])(?<month>0?[1-9]|1[0-2])\k<mark>(?<year>(?:20)?\d\d)(?!\w|\k<mark>)/g;

// Such a day is that of something else than the payment.
const OTHER_DAY =
  /\b(?:since|exp|expir\w{1,5}|valid|from|until|thru|through|by|before|due|dob|visit|arriv\w{1,3}|depart\w{0,4})\.?(?: (?:date|on))?[ .:]{0,3}$/i;

function dateOf(text: string, today: DateKey): ExtractedField<DateKey> {
  const yearAgo = addDays(today, -365);
  const dayFirst = datesOfForm(text, DAY_FIRST);
  const found = [...findDates(text), ...dayFirst]
    // A time or a house number behind the day looks like a year long gone.
    .filter(({ value }) => value >= '2000-01-01' && value <= today)
    .sort((a, b) => a.index - b.index);
  const clear = found.filter(
    // In the last year, both readings give the same day.
    ({ value, index }) => value > yearAgo || !YEAR_OR_TIME.test(text.slice(index, index + 24)),
  );
  const isOther = ({ index }: FoundDate) =>
    OTHER_DAY.test(text.slice(Math.max(0, index - 24), index));
  const first = clear.find((date) => !isOther(date)) ?? clear[0] ?? found[0];
  if (!first) return { value: null, confidence: 0 };
  const isSure =
    clear.length === found.length &&
    clear.every(({ value }) => value === first.value) &&
    !dayFirst.includes(first) &&
    !isOther(first) &&
    !(isFromAbroad(text) && fitsBothWays(text, first.value));
  return { value: first.value, confidence: isSure ? 0.9 : 0.65 };
}

/**
 * Whether the text names the day only as "05/04/2026", which is May 4 in the US and April 5 in most
 * other countries.
 */
export function fitsBothWays(text: string, date: DateKey): boolean {
  const plain = tidied(text);
  const named = findDates(plain).filter(({ value }) => value === date);
  return (
    named.length > 0 &&
    named.every(({ index }) => {
      const [, month, , day] = /^(\d\d?)([/-])(\d\d?)\2/.exec(plain.slice(index, index + 6)) ?? [];
      return day !== undefined && Number(day) <= 12 && Number(day) !== Number(month);
    })
  );
}

/** Others, such as that of the Cuban peso, CUP, are words on American receipts. */
const CODES: readonly CurrencyCode[] = [...COMMON_CURRENCIES, 'NZD', 'CHF', 'JPY'];
const FOREIGN_CODES = CODES.filter((code) => code !== 'USD').join('|');
/** As in "C$45.00". */
const FOREIGN_DOLLARS = String.raw`\b(?:CA?|AU?|NZ)\$`;
const FOREIGN_MONEY = new RegExp(
  `[^\\P{Sc}$\u00a2]|${FOREIGN_DOLLARS}|\\b(?:${FOREIGN_CODES})\\b`,
  'u',
);
/**
 * Canada and Australia have dollars too, and taxes by other names. American restaurants count their
 * guests as "GST 2".
 */
const FOREIGN_TAX = /\b(?:VAT|HST|GST(?!:? ?\d\d?(?:\s|$)))\b/i;

function isFromAbroad(text: string): boolean {
  return [FOREIGN_MONEY, FOREIGN_TAX, DAY_FIRST].some((sign) => text.search(sign) !== -1);
}

const SIGNS: Readonly<Record<string, CurrencyCode>> = {
  '£': 'GBP',
  '€': 'EUR',
  '¥': 'JPY',
  C$: 'CAD',
  CA$: 'CAD',
  A$: 'AUD',
  AU$: 'AUD',
  NZ$: 'NZD',
};
const NAMED_MONEY = new RegExp(`[£€¥]|${FOREIGN_DOLLARS}|\\b(?:${CODES.join('|')})\\b`, 'g');

function currenciesIn(text: string): Set<string> {
  return new Set((text.match(NAMED_MONEY) ?? []).map((name) => SIGNS[name] ?? name));
}

/**
 * Whether the text names money, and none of this currency: "Total £45.00" is not $45.00. In Canada
 * and Australia, only the taxes tell that "$45.00" are no US dollars.
 */
export function namesOtherMoney(text: string, currency: string): boolean {
  const named = currenciesIn(text);
  const code = normalizeCurrency(currency);
  return named.size > 0 ? !named.has(code) : code === 'USD' && FOREIGN_TAX.test(text);
}

function namesSeveralCurrencies(text: string): boolean {
  return currenciesIn(text).size > 1 || (/[£€¥]/.test(text) && text.includes('$'));
}
