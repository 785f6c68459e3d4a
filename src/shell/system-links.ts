import { SCREENS, TABS } from '@/domain/paths';
import { hasUnsavedEntries } from '@/ui/forms/unsaved-entries';

/** Many times what a link of the app's own has. The router reads some longer ones for half a minute. */
const MAX_LENGTH = 10_000;

const TO_SIGN_IN = /^velno:\/\/auth(?![^?#])/;

/**
 * Whether a link surely opens a screen above all others. A tab lies beneath them: to get there would
 * close them, with what is entered. The router knows it by many spellings, such as "/./receipts".
 */
function opensAbove(link: string): boolean {
  try {
    const { host, pathname } = new URL(link);
    const [screen] = `${host}${pathname}`.split('/').filter(Boolean);
    return SCREENS.some((name) => name === screen) && !TABS.some((tab) => tab === screen);
  } catch {
    return false;
  }
}

/**
 * Where the router goes with a link that the phone hands to the app; null leaves the user where they
 * are. Anybody can make such links.
 */
export function redirectSystemPath({ path, initial }: { path: string; initial: boolean }) {
  if (path.length > MAX_LENGTH) return initial ? '/' : null;
  // Only an app that the phone has ended meanwhile starts with the end of a sign-in.
  if (initial) return path;
  // It is for the screen that waits for it, which another one must not cover.
  if (TO_SIGN_IN.test(path)) return null;
  return hasUnsavedEntries() && !opensAbove(path) ? null : path;
}
