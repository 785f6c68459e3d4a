import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';
import { dayNumber } from './calendar-days';

type Dated = { date: DateKey };

const recordsByDay = remembered((records: readonly Dated[]) => {
  const days = new Map<number, { record: Dated; position: number }[]>();
  records.forEach((record, position) =>
    appendTo(days, dayNumber(record.date), { record, position }),
  );
  return days;
});

/**
 * The records of a date and of so many days before and after it, in the order of their list. Made
 * for rules that look at the neighbours of one record after the other: with thousands of those, it
 * pays to say at once which neighbours are wanted.
 */
export function recordsAround<T extends Dated>(
  records: readonly T[],
  date: DateKey,
  days: number,
  isWanted: (record: T) => boolean = () => true,
): T[] {
  const byDay = recordsByDay(records);
  const middle = dayNumber(date);
  const found: { record: T; position: number }[] = [];
  for (let day = middle - days; day <= middle + days; day += 1) {
    for (const { record, position } of byDay.get(day) ?? []) {
      if (isWanted(record as T)) found.push({ record: record as T, position });
    }
  }
  return found.sort((a, b) => a.position - b.position).map(({ record }) => record);
}
