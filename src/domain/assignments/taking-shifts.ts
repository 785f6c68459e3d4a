import { timestampToDateKey } from '../dates/local-dates';
import type { Assignment } from '../records/assignment';
import type { DateKey } from '../values/date-key';

type Standing = Pick<Assignment, 'status' | 'statusSetAt' | 'endDate'>;

/**
 * Whether an assignment takes shifts, and is still worked. Its status is that of its expenses, which
 * may be sent and paid before the work is over: only one that is closed on its last day or later has
 * ended. What is about the expenses goes by the status alone.
 */
export function takesShifts({ endDate, status, statusSetAt }: Standing): boolean {
  if (status !== 'closed') return true;
  return statusSetAt !== undefined && timestampToDateKey(statusSetAt) < endDate;
}

/** Those that take shifts, the active ones first: new work is most likely theirs. */
export function takingShifts<Item extends Standing>(assignments: readonly Item[]): Item[] {
  const taking = assignments.filter(takesShifts);
  return taking.sort((a, b) => Number(isActive(b)) - Number(isActive(a)));
}

export function isActive({ status }: Pick<Assignment, 'status'>): boolean {
  return status === 'active';
}

/**
 * Whether a closed assignment goes on: with its new last day, it has work ahead. One whose claim is on
 * its way keeps its status, or nobody would ask for that money any more.
 */
export function isWorkedAgain(
  before: Standing,
  { endDate }: Pick<Assignment, 'endDate'>,
  today: DateKey,
): boolean {
  return before.status === 'closed' && endDate > before.endDate && endDate >= today;
}
