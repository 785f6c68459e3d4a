import { createTurns } from '@/domain/values/turns';
import { appActivity } from '@/platform/app-activity';

const inTurn = createTurns();

/**
 * Opens what covers the app, such as a share sheet: one after the other, and only while the user is
 * in the app, since a phone opens nothing from the background.
 */
export function openInFront<Result>(open: () => Promise<Result>): Promise<Result> {
  return inTurn(() => appInFront().then(open));
}

async function appInFront(): Promise<void> {
  if (appActivity.current() === 'active') return;
  await new Promise<void>((resolve) => {
    const stop = appActivity.subscribe((state) => {
      if (state !== 'active') return;
      stop();
      resolve();
    });
  });
}
