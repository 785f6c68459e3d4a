import { appActivity } from '@/platform/app-activity';

/** Tells for each screen that shows the review queue, or is about to open it, whether it still does. */
const screens = new Set<() => boolean>();

/** Counts a screen for as long as `isShown`, until the returned function is called. */
export function enterReview(isShown = () => true): () => void {
  screens.add(isShown);
  return () => void screens.delete(isShown);
}

/** Whether the user is looking at the review queue, where new shifts need no alert. */
export function isReviewing(): boolean {
  return appActivity.current() === 'active' && [...screens].some((isShown) => isShown());
}
