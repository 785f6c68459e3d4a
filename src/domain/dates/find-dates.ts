import type { DateKey } from '../values/date-key';
import { isValidDateKey } from '../values/valid-date-key';
import { twoDigits } from './calendar-days';
import { monthDays } from './weeks-and-months';

/** A date that a text names, and where in the text it stands. */
export type FoundDate = { value: DateKey; index: number; end: number };

const FORMS: readonly RegExp[] = [
  // 2024-03-05, 2024/03/05
  /\b(?<year>\d{4})(?<mark>[-/])(?<month>\d\d)\k<mark>(?<day>\d\d)\b/g,
  // 3/5/24
  /\b(?<month>\d{1,2})\/(?<day>\d{1,2})\/(?<year>\d{2,4})\b/g,
  // Mar. 5th, 2024
  /\b(?<month>[a-z]{3,9})\b\.?\s+(?<day>\d{1,2})(?:st|nd|rd|th)?\b(?:,\s*|\s+)(?<year>\d{4})\b/gi,
  // Mar 5 '24, MAR05'24
  /\b(?<month>[a-z]{3}) ?(?<day>\d{1,2}) ?['\u2019](?<year>\d\d)\b/gi,
  // 5 Mar'24
  /\b(?<day>\d{1,2}) ?(?<month>[a-z]{3}) ?['\u2019](?<year>\d\d)\b/gi,
  // 5 March 2024
  /\b(?<day>\d{1,2})\s+(?<month>[a-z]{3,9})\b\.?,?\s+(?<year>\d{4})\b/gi,
  // 3-5-24, where it is no piece of a longer number
  /(?<![\w-])(?<month>\d{1,2})-(?<day>\d{1,2})-(?<year>\d{4}|\d\d)(?![\w-])/g,
  // 5-MAR-24, 05MAR2024, but not 05MAR20:24, which is a time
  /\b(?<day>\d{1,2})[-/]?(?<month>[a-z]{3})[-/]?(?<year>\d{4}|\d\d(?!:\d))\b/gi,
];

/** None of them is the end of a whole date. */
const MONTH_FORMS: readonly RegExp[] = [
  // 11/2027, 11-27
  /(?<![\w/-])(?<month>\d{1,2})[/-](?<year>\d{4}|\d\d)(?![\w/-])/g,
  // Nov. 2027, Nov-2027
  /(?<!\b\d\d?[\s/-]?)\b(?<month>[a-z]{3,9})\b\.?[\s/-](?<year>\d{4})\b/gi,
];

/** None of them is the beginning of a whole date. */
const DAY_FORMS: readonly RegExp[] = [
  // Wed, Jan. 7
  /\b(?<month>[a-z]{3,9})\b\.?\s+(?<day>\d{1,2})(?:st|nd|rd|th)?\b(?!:|,?\s+20\d\d\b| ?['\u2019]\d\d\b)/gi,
  // 07JAN, 7 January
  /\b(?<day>\d{1,2})\s?(?<month>[a-z]{3,9})\b(?!\.?,?\s+20\d\d\b| ?['\u2019]\d\d\b)/gi,
];

const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ');

/** Every date in the text, form by form; sort by `index` for the order of the text. */
export function findDates(text: string): FoundDate[] {
  return FORMS.flatMap((form) => datesOfForm(text, form));
}

/** Every month that the text names with its year and without a day, as its last day. */
export function findMonths(text: string): FoundDate[] {
  return MONTH_FORMS.flatMap((form) =>
    Array.from(text.matchAll(form), ({ 0: match, index, groups = {} }) => {
      const { year = '', month = '' } = groups;
      const firstDay = `${fullYear(year)}-${monthNumber(month)}-01`;
      const value = isValidDateKey(firstDay) ? monthDays(firstDay).at(-1) : undefined;
      return value ? [{ value, index, end: index + match.length }] : [];
    }).flat(),
  );
}

/** Every day that the text names without its year, as the first such day from a date on. */
export function findNextDays(text: string, from: DateKey): DateKey[] {
  const year = Number(from.slice(0, 4));
  return DAY_FORMS.flatMap((form) => [...text.matchAll(form)]).flatMap(({ groups = {} }) => {
    const { month = '', day = '' } = groups;
    if (!isMonthName(month)) return [];
    const monthAndDay = `${monthNumber(month)}-${twoDigits(Number(day))}`;
    const days = [year, year + 1].map((each) => `${each}-${monthAndDay}`);
    return days.find((each) => each >= from && isValidDateKey(each)) ?? [];
  });
}

/** Strictly: few words that begin like a month are one. */
export function isMonthName(word: string): boolean {
  return MONTH_NAME.test(word);
}

const MONTH_NAME =
  /^(jan(uary)?|feb(ruary)?|mar(ch)?|apr(il)?|may|june?|july?|aug(ust)?|sept?(ember)?|oct(ober)?|nov(ember)?|dec(ember)?)$/i;

/** The dates in a text of one form, whose groups are called `year`, `month` and `day`. */
export function datesOfForm(text: string, form: RegExp): FoundDate[] {
  return Array.from(text.matchAll(form), ({ 0: match, index, groups = {} }) => {
    const { year = '', month = '', day = '' } = groups;
    const value = `${fullYear(year)}-${monthNumber(month)}-${twoDigits(Number(day))}`;
    return { value, index, end: index + match.length };
  }).filter(({ value }) => isValidDateKey(value));
}

export function fullYear(year: string): string {
  return Number(year) < 100 ? String(2000 + Number(year)) : year;
}

/** Only the first three letters count: receipts cut the names of months in many ways. */
export function monthNumber(month: string): string {
  const named = MONTHS.indexOf(month.slice(0, 3).toLowerCase()) + 1;
  return twoDigits(named || Number(month));
}
