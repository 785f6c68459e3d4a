import type { CreateSlice } from '../slice';

export type FeedbackSlice = {
  /** The message to us that the user has not sent yet. */
  feedbackDraft: string;
  setFeedbackDraft(draft: string): void;
};

export const createFeedbackSlice: CreateSlice<FeedbackSlice> = (set) => ({
  feedbackDraft: '',
  setFeedbackDraft: (feedbackDraft) => set({ feedbackDraft }),
});
