import { formatDateKey, formatShortDateKey } from '../dates/format-dates';
import type { DateRange } from '../dates/local-dates';
import { monthsBetween } from '../dates/weeks-and-months';
import type { SearchResultType } from '../records/recent-search';
import { foldText } from '../text/fold-text';
import { keepTogether } from '../text/phrases';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { isValidDateKey } from '../values/valid-date-key';

/** The words that something is found by. */
export type SearchText = {
  /**
   * The words of the title, a bar and all other words, each between two spaces. To look into one
   * text takes a phone a tenth of the time of comparing word by word.
   */
  text: string;
  /** Where in `text` the bar stands. */
  titleEnd: number;
};

/** A record as search finds and shows it. */
export type SearchDocument = SearchText & {
  type: SearchResultType;
  id: Id;
  /** The assignment that holds an invoice. */
  parentId?: Id;
  title: string;
  subtitle?: string;
  /** The day that tells a shift from others of its title. */
  day?: string;
  amountCents?: Cents;
  /** That of `amountCents`; US dollars when absent. */
  currency?: string;
  /** The amounts that it is found by, in cents. */
  amounts: readonly Cents[];
  /** The days that it is found by. */
  dates: readonly DateRange[];
  /**
   * The months of any year in which they lie, a bit for each: to compare texts for thousands of
   * records would hold up the typing.
   */
  months: number;
  /** The last of these days, or an empty text. */
  sortDate: string;
};

type Part = string | undefined;
type DateText = (key: DateKey | undefined) => Part;

type Description = Pick<
  SearchDocument,
  'type' | 'id' | 'parentId' | 'title' | 'amountCents' | 'currency'
> & {
  /** The dates in it are shown with their year and searched without: "20" would find a decade. */
  subtitle: (date: DateText) => readonly Part[];
  day?: DateKey;
  keywords: readonly Part[];
  amounts?: readonly (Cents | undefined)[];
  /** Those that are no days of the calendar are left out. */
  dates: readonly DateRange[];
};

export function toDocument({
  subtitle,
  day,
  keywords,
  amounts = [],
  dates: ranges,
  ...shown
}: Description): SearchDocument {
  const dates = ranges.filter(isDateRange);
  const shortDate = dateText(formatShortDateKey);
  const others = [...keywords, ...subtitle(shortDate), shortDate(day)].filter(Boolean);
  return {
    ...shown,
    ...toText(shown.title, others.join(' ')),
    subtitle: joinParts(subtitle(dateText(wholeDate))),
    day: dateText(wholeDate)(day),
    amounts: amounts.filter((cents) => cents !== undefined),
    dates,
    months: dates.reduce((bits, days) => bits | monthBits(days), 0),
    sortDate: dates.reduce((last, { to }) => (to > last ? to : last), ''),
  };
}

export function toText(title: string, others: string): SearchText {
  const titleWords = ` ${searchTokens(title).join(' ')} `;
  const words = [...searchTokens(others), ...withoutApostrophes(`${title} ${others}`)];
  return { text: `${titleWords}| ${words.join(' ')} `, titleEnd: titleWords.length };
}

/** The words and numbers of a text, as search compares them. */
export function searchTokens(text: string): string[] {
  const folded = foldText(text);
  // The letters of all languages take a phone five times as long, and few texts have them.
  const word = /[\u0080-\uffff]/.test(folded) ? /[\p{L}\p{N}]+/gu : /[a-z0-9]+/g;
  return folded.match(word) ?? [];
}

/** "mcdonalds" for "McDonald’s", as people type it. */
function withoutApostrophes(text: string): string[] {
  if (!/['’]/.test(text)) return [];
  const words = foldText(text).match(/[\p{L}\p{N}]+(?:['’][\p{L}\p{N}]+)+/gu) ?? [];
  return words.map((word) => word.replace(/['’]/g, ''));
}

/** January is 1. */
export function monthBit(month: number): number {
  return 1 << ((month - 1) % 12);
}

function monthBits({ from, to }: DateRange): number {
  const first = Number(from.slice(5, 7));
  const others = from === to ? 0 : Math.min(11, monthsBetween(from, to));
  let bits = monthBit(first);
  for (let i = 1; i <= others; i += 1) bits |= monthBit(first + i);
  return bits;
}

export function isDateRange({ from, to }: DateRange): boolean {
  return isValidDateKey(from) && isValidDateKey(to) && from <= to;
}

function dateText(format: (key: DateKey) => string): DateText {
  return (key) => (key !== undefined && isValidDateKey(key) ? format(key) : undefined);
}

/** Never cut in two by the end of a line. */
function wholeDate(key: DateKey): string {
  return keepTogether(formatDateKey(key));
}

function joinParts(parts: readonly Part[]): string | undefined {
  return parts.filter(Boolean).join(' · ') || undefined;
}
