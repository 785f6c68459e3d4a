import { dueAutoAddDrafts } from '@/domain/recurring/auto-add-drafts';
import { parseId } from '@/domain/values/id';
import { recordsOf } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import { useStore } from '@/store/store';

/** Adds a draft for each cost that fell due and that the user wants drafts for. */
export function addDueRecurringDrafts(now: Timestamp): void {
  const { recurringSeries, receipts, transactions, drafts, ...state } = useStore.getState();
  // Most users have none, and the rest is work.
  if (!recurringSeries.some(({ autoAdd }) => autoAdd)) return;
  const deleted = recordsOf(state.deletedRecords, 'drafts').flatMap(({ id }) => parseId(id) ?? []);
  const due = dueAutoAddDrafts({
    series: recurringSeries,
    receipts,
    transactions,
    drafts,
    knownDraftIds: [...state.consumedDraftIds, ...deleted],
    now,
  });
  if (due.length > 0) state.addDrafts(due);
}
