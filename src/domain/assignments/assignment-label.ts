import type { Assignment } from '../records/assignment';
import type { DateKey } from '../values/date-key';

/**
 * The title for where no dates stand beside it. Made of a hospital and its days, or of a hospital and
 * a month, it may be the same in every year.
 */
export function assignmentLabel(
  { title, startDate }: Pick<Assignment, 'title' | 'startDate'>,
  today: DateKey,
): string {
  const year = startDate.slice(0, 4);
  return year === today.slice(0, 4) || title.includes(year) ? title : `${title}, ${year}`;
}
