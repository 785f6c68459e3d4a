import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';
import { daysBetween } from './calendar-days';

type Dated = { date: DateKey };

const recordsByDay = remembered((records: readonly Dated[]) => {
  const days = new Map<number, { record: Dated; position: number }[]>();
  records.forEach((record, position) => appendTo(days, dayOf(record.date), { record, position }));
  return days;
});

/**
 * The records of a date and of so many days before and after it, in the order of their list. Made
 * for rules that look at the neighbours of one record after the other.
 */
export function recordsAround<T extends Dated>(
  records: readonly T[],
  date: DateKey,
  days: number,
): T[] {
  const byDay = recordsByDay(records);
  const first = dayOf(date) - days;
  return Array.from({ length: 2 * days + 1 }, (_, i) => byDay.get(first + i) ?? [])
    .flat()
    .sort((a, b) => a.position - b.position)
    .map(({ record }) => record as T);
}

function dayOf(date: DateKey): number {
  return daysBetween('1970-01-01', date);
}
