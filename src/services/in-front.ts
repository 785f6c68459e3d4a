import { createTurns } from '@/domain/values/turns';
import { appActivity } from '@/platform/app-activity';
import { isLocked, useLockState } from '@/store/lock-state';

const inTurn = createTurns();

/**
 * Opens what covers the app, such as a share sheet: one after the other, and only while the user is
 * in the app, since a phone opens nothing from the background. The app lock would be covered too.
 */
export function openInFront<Result>(open: () => Promise<Result>): Promise<Result> {
  return inTurn(() => appInFront().then(open));
}

function isInFront(): boolean {
  const { covered } = useLockState.getState();
  return appActivity.current() === 'active' && !covered && !isLocked();
}

/** Waits until the user is in the app, and past its lock. */
export async function appInFront(): Promise<void> {
  // Asked again after each wait: what tells of the return may be followed by the lock.
  while (!isInFront()) await nextInFront();
}

function nextInFront(): Promise<void> {
  return new Promise<void>((resolve) => {
    const check = () => {
      if (!isInFront()) return;
      for (const stop of stops) stop();
      resolve();
    };
    const stops = [appActivity.subscribe(check), useLockState.subscribe(check)];
  });
}
