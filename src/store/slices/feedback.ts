import type { CreateSlice } from './slice';

export type FeedbackSlice = {
  /** The message to us that the user has not sent yet. */
  feedbackDraft: string;
};

export const createFeedbackSlice: CreateSlice<FeedbackSlice> = () => ({ feedbackDraft: '' });
