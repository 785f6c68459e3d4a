import type { SyncPatch } from '@/domain/calendar/sync-records';
import { reportHandled } from '../error-reports/reporter';
import { notifyCalendarSync } from '../notifications/delivery';
import { isReviewing } from './review-presence';

/** Never rejects: the sync has done its work, whether or not an alert gets through. */
export async function notifyRound({ newCandidates, notices }: SyncPatch): Promise<void> {
  // Who is looking at the new shifts needs no alert about them.
  const pending = isReviewing() ? [] : newCandidates.filter(({ status }) => status === 'pending');
  const autoAdded = newCandidates.filter((candidate) => candidate.autoAdded !== undefined);
  try {
    await notifyCalendarSync(pending, notices, autoAdded);
  } catch (error) {
    reportHandled(error, { area: 'notifications', detail: { operation: 'calendarSync' } });
  }
}
