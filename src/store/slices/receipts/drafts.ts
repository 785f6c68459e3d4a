import type { StoredDraft } from '@/domain/records/draft';
import type { Id } from '@/domain/values/id';
import { without, withRemovals, withReplaced } from '../../edits/records';
import type { CreateSlice } from '../../slice';

export type DraftsSlice = {
  /** Receipts that were read and wait for the user. */
  drafts: StoredDraft[];
  /** Drafts that became receipts or were discarded, oldest first. */
  consumedDraftIds: Id[];
  /** Leaves out drafts that are here or were consumed. */
  addDrafts(drafts: readonly StoredDraft[]): void;
  consumeDraft(draftId: Id): void;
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
    set({ drafts: [...drafts, ...added.filter(({ id }) => !known.has(id))] });
  },

  consumeDraft: (draftId) =>
    set((state) =>
      withRemovals(state, {
        drafts: without(state.drafts, draftId),
        consumedDraftIds: [...state.consumedDraftIds, draftId].slice(-MAX_CONSUMED_IDS),
      }),
    ),

  updateDraft: (draft) => set(({ drafts }) => ({ drafts: withReplaced(drafts, [draft]) })),
});
