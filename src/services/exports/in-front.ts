import { appActivity } from '@/platform/app-activity';

let last: Promise<unknown> = Promise.resolve();

/**
 * Opens what covers the app, such as a share sheet: one after the other, and only while the user is
 * in the app, since a phone opens nothing from the background.
 */
export function openInFront<Result>(open: () => Promise<Result>): Promise<Result> {
  const opened = last.then(appInFront).then(open);
  last = opened.catch(() => undefined);
  return opened;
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
