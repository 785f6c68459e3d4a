import { twoDigits, yearOf } from '../dates/calendar-days';
import { parseAmountToCents } from '../money/parse-amount';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Timestamp } from '../values/timestamp';
import { isValidDateKey } from '../values/valid-date-key';

/** The lines of a pasted statement, each with as many cells as it has. */
export type StatementRows = readonly (readonly string[])[];

const ISO_DATE = /^\d{4}-\d{2}-\d{2}/;
const US_DATE = /^(\d{1,2})\/(\d{1,2})\/(\d{4}|\d{2})\b/;

/** The date at the start of a cell, written as "2026-09-14" or "9/14/26". */
export function parseStatementDate(text: string): DateKey | null {
  const key = ISO_DATE.exec(text)?.[0] ?? usDateKey(text);
  return key !== undefined && isValidDateKey(key) ? key : null;
}

/** Hardly a bank lists what is older. */
const OLDEST_YEARS = 3;

/**
 * The dates of a column. Outside the US the day comes first: where one line says "14/3/26",
 * "5/3/26" is a day of March too. In "26/05/07" the year comes first, which only shows in the years
 * that would come out.
 */
export function parseStatementDates(
  cells: readonly string[],
  importedAt: Timestamp,
): (DateKey | null)[] {
  const dates = cells.map(parseStatementDate);
  const swapped = cells.map((cell) => parseStatementDate(cell.replace(US_DATE, '$2/$1/$3')));
  const isRecent = (date: DateKey | null) => {
    const age = date === null ? 0 : yearOf(importedAt) - yearOf(date);
    return age >= 0 && age <= OLDEST_YEARS;
  };
  const hasMore = (some: typeof dates, others: typeof dates) =>
    some.some((date, line) => date !== null && others[line] === null);
  const isDayFirst = hasMore(swapped, dates) && !hasMore(dates, swapped) && swapped.every(isRecent);
  return isDayFirst ? swapped : dates;
}

function usDateKey(text: string): string | undefined {
  const [, month, day, year] = US_DATE.exec(text) ?? [];
  if (!month || !day || !year) return undefined;
  return `${year.length === 2 ? `20${year}` : year}-${twoDigits(Number(month))}-${twoDigits(Number(day))}`;
}

/** An amount as statements write it: "-12.50", "$1,234.56", "(8.00)" for -8.00, "-5.7500". */
export function cellAmount(text = ''): Cents | null {
  if (!/\d/.test(text)) return null;
  const cents = parseAmountToCents(text.replace(/(\.\d\d)0+(?!\d)/, '$1'));
  if (cents === null) return null;
  const trimmed = text.trim();
  return trimmed.startsWith('(') && trimmed.endsWith(')') ? -Math.abs(cents) : cents;
}

/** Whether a cell holds money and not just a number, such as that of a card or a cheque. */
export function looksLikeAmount(text = ''): boolean {
  return /\d\.\d\d0*\)?$/.test(text) && cellAmount(text) !== null;
}
