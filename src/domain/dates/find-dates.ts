import type { DateKey } from '../values/date-key';
import { isValidDateKey } from '../values/valid-date-key';
import { twoDigits } from './calendar-days';

/** A date that a text names, and where in the text it stands. */
export type FoundDate = { value: DateKey; index: number; end: number };

type DateForm = {
  pattern: RegExp;
  /** What the three groups of the pattern hold. */
  order: readonly ('year' | 'month' | 'day')[];
};

const FORMS: readonly DateForm[] = [
  // 2024-03-05
  { pattern: /\b(\d{4})-(\d\d)-(\d\d)\b/g, order: ['year', 'month', 'day'] },
  // 3/5/24
  { pattern: /\b(\d{1,2})\/(\d{1,2})\/(\d{2,4})\b/g, order: ['month', 'day', 'year'] },
  // Mar. 5th, 2024
  {
    pattern: /\b([a-z]{3,9})\b\.?\s+(\d{1,2})(?:st|nd|rd|th)?\b,?\s+(\d{4})\b/gi,
    order: ['month', 'day', 'year'],
  },
  // 5 March 2024
  {
    pattern: /\b(\d{1,2})\s+([a-z]{3,9})\b\.?,?\s+(\d{4})\b/gi,
    order: ['day', 'month', 'year'],
  },
];

const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ');

/** Every date in the text, form by form; sort by `index` for the order of the text. */
export function findDates(text: string): FoundDate[] {
  return FORMS.flatMap(({ pattern, order }) =>
    Array.from(text.matchAll(pattern), (match) => {
      const part = (name: DateForm['order'][number]) => match[order.indexOf(name) + 1] ?? '';
      const day = twoDigits(Number(part('day')));
      const value = `${fullYear(part('year'))}-${monthNumber(part('month'))}-${day}`;
      return { value, index: match.index, end: match.index + match[0].length };
    }),
  ).filter(({ value }) => isValidDateKey(value));
}

export function fullYear(year: string): string {
  return Number(year) < 100 ? String(2000 + Number(year)) : year;
}

/** Only the first three letters count: receipts cut the names of months in many ways. */
export function monthNumber(month: string): string {
  const named = MONTHS.indexOf(month.slice(0, 3).toLowerCase()) + 1;
  return twoDigits(named || Number(month));
}
