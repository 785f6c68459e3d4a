// A sign-in on another page ends in a window of its own, at the app's path "/auth". That window
// hands the result to the tab that waits for it, and closes.

export const SIGN_IN_CHANNEL = 'velno-sign-in';
export const SIGN_IN_PATH = '/auth';

function handOver(): boolean {
  if (typeof document === 'undefined' || window.location.pathname !== SIGN_IN_PATH) return false;
  const answer = new URLSearchParams(window.location.search);
  if (!answer.has('state')) return false;
  new BroadcastChannel(SIGN_IN_CHANNEL).postMessage(answer.toString());
  window.close();
  return true;
}

/** Whether this window is only the end of a sign-in: it must not take over from the app's tab. */
export const isSignInReturn = handOver();
