/**
 * Where the router goes with a link that the phone hands to the app. The end of a sign-in in the
 * browser is for the screen that waits for it, which another one must not cover. Only an app that
 * the phone has ended meanwhile starts with it.
 */
export function redirectSystemPath({ path, initial }: { path: string; initial: boolean }) {
  const endsSignIn = /^velno:\/\/auth(?![^?#])/.test(path);
  return endsSignIn && !initial ? null : path;
}
