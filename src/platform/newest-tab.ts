import { isSignInReturn } from './sign-in-return';

// A phone runs the app once. Of several tabs, each would save its own state over that of the
// others, so only the tab that was opened last may write. An older one starts anew, from what is
// stored by then, as soon as it is used again.

const USES = ['focus', 'keydown', 'pointerdown', 'visibilitychange'] as const;

let isNewest = true;

function giveWay(): void {
  isNewest = false;
  const startAnew = () => {
    if (!document.hidden) window.location.reload();
  };
  for (const use of USES) window.addEventListener(use, startAnew, { capture: true });
}

function takeOver(): void {
  const untilTaken = () => new Promise<never>(() => undefined);
  navigator.locks.request('velno', { steal: true }, untilTaken).catch(giveWay);
}

if (typeof document !== 'undefined') {
  // A tab opened in the background must not take over from the one in use.
  if (document.hidden || isSignInReturn) giveWay();
  else takeOver();
}

export function isNewestTab(): boolean {
  return isNewest;
}
