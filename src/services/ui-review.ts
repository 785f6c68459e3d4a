import { settings } from './config';

/** Whether this build has the aids for looking at the app by hand. */
export const uiReviewEnabled = settings.uiReview === 'on';
