import { twoDigits } from '../dates/calendar-days';
import { fullYear, isMonthName, monthNumber } from '../dates/find-dates';
import type { DateRange } from '../dates/local-dates';
import { foldText } from '../text/fold-text';
import type { Cents } from '../values/cents';
import { monthBit, searchTokens } from './search-document';

/** A word as it begins in the text of a document, and as it stands there whole. */
export type SearchWord = { start: string; whole: string };

/** "$56.12" is that amount, "$56" any from $56.00 to $56.99. */
export type MoneyQuery = { kind: 'exact'; cents: Cents } | { kind: 'dollars'; dollars: number };

/** A day of one year or of any: "-09-27". */
export type DateQuery = { year?: string; day: string };

/** A month of any year, as `monthBit` has it, or the days of one. */
export type MonthQuery = { bit: number; days?: DateRange };

/** A part of a query, which a record matches by its words, its amounts or its dates. */
export type SearchTerm = {
  words: readonly SearchWord[];
  /** Those of a piece with an apostrophe, without it: a till prints "MCDONALDS". */
  joinedWords?: readonly SearchWord[];
  money?: MoneyQuery;
  date?: DateQuery;
  month?: MonthQuery;
};

const DATE_FORMS = [
  // 2024-09-27
  /\b(?<year>\d{4})-(?<month>\d{1,2})-(?<day>\d{1,2})\b/g,
  // 9/27, 9/27/24
  /\b(?<month>\d{1,2})\/(?<day>\d{1,2})(?:\/(?<year>\d{4}|\d\d))?\b/g,
  // Sept. 27, 2024
  /\b(?<month>[a-z]{3,9})\.?\s+(?<day>\d{1,2})(?:,?\s+(?<year>\d{4}))?\b/g,
  // 27 Sep 2024
  /\b(?<day>\d{1,2})\s+(?<month>[a-z]{3,9})\.?(?:,?\s+(?<year>\d{4}))?\b/g,
];

/** What is left once the dates with a day are gone. */
const MONTH_FORMS = [
  // 2024-09
  /\b(?<year>\d{4})-(?<month>\d{1,2})\b/g,
  // 9/2024
  /\b(?<month>\d{1,2})\/(?<year>\d{4})\b/g,
  // September, Sept. 2024, but neither "Jan's" nor the amount in "may 1500"
  /\b(?<month>[a-z]{3,9})\b(?!['’])(?:\.?,?\s+(?<year>(?:19|20)\d\d)\b)?/g,
];

const MONTH_AND_DAY = /^-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/;

/** Dates first, then the other words and amounts in their order. */
export function parseSearchQuery(query: string): SearchTerm[] {
  const terms: SearchTerm[] = [];
  // An underscore would pass for a letter of the date beside it, as in the name of a file.
  let rest = foldText(query).replaceAll('_', ' ');
  const takeOut = (form: RegExp, read: (found: FoundParts) => Partial<SearchTerm> | undefined) => {
    rest = rest.replace(form, (text: string, ...details: unknown[]) => {
      const time = read(details.at(-1) as FoundParts);
      if (!time) return text;
      terms.push({ words: searchWords(searchTokens(text)), ...time });
      return ' ';
    });
  };
  for (const form of DATE_FORMS) takeOut(form, dateQuery);
  for (const form of MONTH_FORMS) takeOut(form, monthQuery);
  const plainWords: SearchWord[] = [];
  for (const piece of rest.split(/\s+/)) {
    const words = searchWords(searchTokens(piece));
    const money = parseMoneyQuery(piece);
    const joined = piece.replace(/['’]/g, '');
    if (words.length === 0) continue;
    if (joined !== piece) terms.push({ words, joinedWords: searchWords(searchTokens(joined)) });
    else if (money) terms.push({ words, money });
    else plainWords.push(...words);
  }
  return plainWords.length > 0 ? [{ words: plainWords }, ...terms] : terms;
}

type FoundParts = Readonly<Record<string, string | undefined>>;

/** Nothing for what only looks like a date, such as "13/05" or "room 12". */
function dateQuery({ year, month = '', day = '' }: FoundParts): { date: DateQuery } | undefined {
  const monthAndDay = `-${monthNumber(month)}-${twoDigits(Number(day))}`;
  if (!isMonth(month) || !MONTH_AND_DAY.test(monthAndDay)) return undefined;
  return { date: { year: year && fullYear(year), day: monthAndDay } };
}

function monthQuery({ year, month = '' }: FoundParts): { month: MonthQuery } | undefined {
  const number = monthNumber(month);
  if (!isMonth(month) || number < '01' || number > '12') return undefined;
  const days = year ? { from: `${year}-${number}-01`, to: `${year}-${number}-31` } : undefined;
  return { month: { bit: monthBit(Number(number)), days } };
}

function isMonth(text: string): boolean {
  return /^\d/.test(text) || isMonthName(text);
}

export function searchWords(tokens: readonly string[]): SearchWord[] {
  return tokens.map((word) => ({ start: ` ${word}`, whole: ` ${word} ` }));
}

/** Also an amount as it is shown: "-$1,250.00", "€85.00", "CA$85.00". */
export function parseMoneyQuery(text: string): MoneyQuery | undefined {
  const [, whole = '', decimals = ''] =
    /^(?:-?[a-z]{0,3}\p{Sc})?(\d{1,3}(?:,\d{3})+|\d+)(?:\.(\d{0,2}))?$/u.exec(text) ?? [];
  const dollars = Number(whole.replaceAll(',', ''));
  if (whole === '' || !Number.isSafeInteger(dollars * 100)) return undefined;
  return decimals === ''
    ? { kind: 'dollars', dollars }
    : { kind: 'exact', cents: dollars * 100 + Number(decimals.padEnd(2, '0')) };
}
