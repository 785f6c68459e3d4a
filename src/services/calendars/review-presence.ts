import { appActivity } from '@/platform/app-activity';

let shown = 0;

/** Counts a screen that shows the review queue, until the returned function is called. */
export function enterReview(): () => void {
  shown += 1;
  return () => {
    shown -= 1;
  };
}

/** Whether the user is looking at the review queue, where new shifts need no alert. */
export function isReviewing(): boolean {
  return shown > 0 && appActivity.current() === 'active';
}
