import { messageOf } from '@/domain/values/message-of';
import { syncCalendar, syncIfCalendarChanged } from './calendars/sync-calendar';
import { syncEmailDrafts } from './forwarded-drafts';
import { processOcrQueue } from './receipts/waiting-photos';
import { api } from './server/api';

/** What came in from outside. */
export type SyncSummary = {
  /** Shifts to review. */
  readonly newCandidates: number;
  /** Receipts to confirm. */
  readonly newDrafts: number;
  /** For each part that failed, why. */
  readonly errors: readonly string[];
};

/**
 * Brings in everything that can come from outside, and reads the photos that wait. Never rejects.
 * For a user who asks for it, the calendars are read by `syncWithoutWaiting`.
 */
export async function syncAll(readCalendars = () => syncCalendar()): Promise<SyncSummary> {
  return summaryOf(
    await Promise.allSettled([readCalendars(), syncEmailDrafts(), processOcrQueue()]),
  );
}

/** Asks the server what has changed, and brings in only that. Rejects when it doesn't say. */
export async function syncIfChanged(): Promise<Omit<SyncSummary, 'errors'>> {
  const status = await api.syncStatus();
  const { newCandidates, newDrafts } = summaryOf(
    await Promise.allSettled([
      syncIfCalendarChanged(status),
      status.pendingDrafts > 0 ? syncEmailDrafts() : 0,
    ]),
  );
  return { newCandidates, newDrafts };
}

type Part = PromiseSettledResult<number>;

function summaryOf([calendar, ...drafts]: readonly [Part, ...Part[]]): SyncSummary {
  const countOf = (part: Part) => (part.status === 'fulfilled' ? part.value : 0);
  return {
    newCandidates: countOf(calendar),
    newDrafts: drafts.reduce((count, part) => count + countOf(part), 0),
    errors: [calendar, ...drafts].flatMap((part) =>
      part.status === 'rejected' ? [messageOf(part.reason)] : [],
    ),
  };
}
