import type { StoredDraft } from '@/domain/records/draft';
import { isAutoAddDraftId } from '@/domain/recurring/due-dates';
import type { Id } from '@/domain/values/id';
import { lastById } from '@/domain/values/merge-by-id';
import { upsert, without, withReplaced } from '../../edits/records';
import type { CreateSlice } from '../../slice';

export type DraftsSlice = {
  /** Receipts that were read and wait for the user. */
  drafts: StoredDraft[];
  /** Drafts that became receipts or were discarded, oldest first. */
  consumedDraftIds: Id[];
  /** Leaves out drafts that are here or were consumed. */
  addDrafts(drafts: readonly StoredDraft[]): void;
  consumeDraft(draftId: Id): void;
  /** Takes back that a draft was discarded. */
  restoreDraft(draft: StoredDraft): void;
  /** Replaces the draft with this one's id, if there still is one. */
  updateDraft(draft: StoredDraft): void;
};

const MAX_CONSUMED_IDS = 500;

export const createDraftsSlice: CreateSlice<DraftsSlice> = (set, get) => ({
  drafts: [],
  consumedDraftIds: [],

  addDrafts(added) {
    const { drafts, consumedDraftIds } = get();
    const known = new Set([...consumedDraftIds, ...drafts.map(({ id }) => id)]);
    set({ drafts: [...drafts, ...lastById(added).filter(({ id }) => !known.has(id))] });
  },

  consumeDraft: (draftId) =>
    set(({ drafts, consumedDraftIds }) => ({
      drafts: without(drafts, draftId),
      consumedDraftIds: latestIds([...consumedDraftIds, draftId]),
    })),

  restoreDraft: (draft) =>
    set(({ drafts, consumedDraftIds, deletedRecords }) => ({
      drafts: upsert(drafts, draft),
      consumedDraftIds: consumedDraftIds.filter((id) => id !== draft.id),
      deletedRecords: {
        ...deletedRecords,
        drafts: (deletedRecords.drafts ?? []).filter(({ id }) => id !== draft.id),
      },
    })),

  updateDraft: (draft) => set(({ drafts }) => ({ drafts: withReplaced(drafts, [draft]) })),
});

/**
 * The server forgets a draft once the app has it, so old ids may go. Those of recurring costs are
 * made anew from the calendar: a yearly one that was discarded would come back.
 */
function latestIds(ids: readonly Id[]): Id[] {
  const others = ids.filter((id) => !isAutoAddDraftId(id));
  const dropped = new Set(others.slice(0, -MAX_CONSUMED_IDS));
  return ids.filter((id) => !dropped.has(id));
}
