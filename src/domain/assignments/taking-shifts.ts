import { timestampToDateKey } from '../dates/local-dates';
import type { Assignment } from '../records/assignment';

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
