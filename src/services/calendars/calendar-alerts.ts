import type { SyncNotice, SyncPatch } from '@/domain/calendar/sync-records';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { reportHandled } from '../error-reports/reporter';
import { isReviewing } from './review-presence';

/** What a sync found that may be worth an alert. */
export type CalendarNews = {
  /** New shifts for the user to review, unless they are looking at them anyway. */
  readonly pending: readonly CandidateShift[];
  readonly notices: readonly SyncNotice[];
  /** New shifts that were added without review. */
  readonly autoAdded: readonly CandidateShift[];
};

type Deliver = (news: CalendarNews) => Promise<void>;

let deliver: Deliver | undefined;

/** Whoever alerts the user installs itself here. */
export function setCalendarAlerts(next: Deliver | undefined): void {
  deliver = next;
}

/** Never rejects: the sync has done its work, whether or not an alert gets through. */
export async function notifyRound({ newCandidates, notices }: SyncPatch): Promise<void> {
  try {
    await deliver?.({
      pending: isReviewing() ? [] : newCandidates.filter(({ status }) => status === 'pending'),
      notices,
      autoAdded: newCandidates.filter(({ autoAdded }) => autoAdded !== undefined),
    });
  } catch (error) {
    reportHandled(error, { area: 'notifications', detail: { operation: 'calendarSync' } });
  }
}
