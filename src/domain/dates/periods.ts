import type { DateKey } from '../values/date-key';
import { formatDateRange } from './format-dates';
import type { DateRange } from './local-dates';

/** The dates a report covers, both ends included, with the words that name them. */
export type Period = DateRange & { label: string };

export function yearPeriod(year: number): Period {
  return { from: `${year}-01-01`, to: `${year}-12-31`, label: String(year) };
}

export function rangePeriod(from: DateKey, to: DateKey): Period {
  return { from, to, label: formatDateRange(from, to) };
}
