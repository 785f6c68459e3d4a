import { appActivity } from '@/platform/app-activity';
import type { AppActivityState } from '@/platform/app-activity.types';
import { clock } from '@/platform/clock';
import { reportHandled } from '@/services/error-reports/reporter';
import { isLocked, useLockState } from '@/store/lock-state';
import { useStore } from '@/store/store';
import { authenticate, getUnlockMethod, isAuthenticating } from './unlock-method';

/** When the user left the app, in milliseconds; null while they are in it. */
let awaySince: number | null = null;
/** An absence shorter than this is none. */
let ignoredMs = 0;
/** The app was to be unlocked while they were away. */
let unlockPending = false;
/** They were away for too long while a prompt was open, and back before its end. */
let expiredDuringPrompt = false;

/** How long a phone's own screen for the code may take to close after the right one. */
const CODE_SCREEN_CLOSES_MS = 2_000;

/**
 * Locks the app when it opens and whenever the user comes back after `timeoutMs` or later, and
 * covers it while they are away. The function it gives ends the watch, and leaves all as it is.
 */
export function watchAppLock(timeoutMs: number): () => void {
  forgetAbsence();
  if (useLockState.getState().locked === null) lock();
  return appActivity.subscribe((state) => follow(state, timeoutMs));
}

/** The owner is here, or was until now: an answered prompt may have left them outside the app. */
function forgetAbsence(): void {
  const isAway = appActivity.current() !== 'active';
  awaySince = isAway ? clock.now().getTime() : null;
  ignoredMs = isAway ? CODE_SCREEN_CLOSES_MS : 0;
  unlockPending = false;
  expiredDuringPrompt = false;
}

function lock(): void {
  forgetAbsence();
  useLockState.setState({ locked: true });
  void discardDecryptedPhotos();
  void unlock();
}

async function discardDecryptedPhotos(): Promise<void> {
  try {
    const { clearDecryptedPhotos } = await import('@/services/photos/read-photo');
    await clearDecryptedPhotos();
  } catch (error) {
    const detail = { operation: 'discardDecryptedPhotos' };
    reportHandled(error, { area: 'appLock', level: 'warning', detail });
  }
}

export async function unlock(): Promise<void> {
  try {
    const { available } = await getUnlockMethod();
    // Asked now, when a phone would show no prompt, it might never answer.
    unlockPending = appActivity.current() !== 'active';
    if (unlockPending) return;
    if (available && !(await authenticate())) return;
    forgetAbsence();
    useLockState.setState({ locked: false });
  } catch (error) {
    // The phone doesn't say how it unlocks. The lock screen has a button to try again.
    const detail = { operation: 'getUnlockMethod' };
    reportHandled(error, { area: 'appLock', level: 'warning', detail });
  }
}

function follow(state: AppActivityState, timeoutMs: number): void {
  if (isAuthenticating()) {
    useLockState.setState({ covered: false });
    followDuringPrompt(state, timeoutMs);
    return;
  }
  if (state !== 'active') awaySince ??= clock.now().getTime();
  else if (endAbsence(timeoutMs)) lock();
  else if (unlockPending) void unlock();
  // Last, so that nobody takes the app for open between the cover and the lock.
  useLockState.setState({ covered: state !== 'active' });
}

/** Whether the user was away for long enough to lock the app. */
function endAbsence(timeoutMs: number): boolean {
  if (awaySince === null) return false;
  const awayMs = clock.now().getTime() - awaySince;
  const leastMs = Math.max(timeoutMs, ignoredMs);
  awaySince = null;
  ignoredMs = 0;
  // Whoever sets the phone's clock back doesn't get in.
  return awayMs < 0 || awayMs >= leastMs;
}

/**
 * Some phones ask for the code on a screen of their own, and report that as leaving the app. Whether
 * it was that shows when the prompt has ended.
 */
function followDuringPrompt(state: AppActivityState, timeoutMs: number): void {
  if (isLocked()) return;
  if (state !== 'active') awaySince ??= clock.now().getTime();
  else if (endAbsence(timeoutMs)) expiredDuringPrompt = true;
  // Joins the open prompt.
  void authenticate().then(judgeAbsence);
}

function judgeAbsence(wasOwner: boolean): void {
  if (wasOwner) forgetAbsence();
  else if (!useStore.getState().appLockEnabled) return;
  else if (expiredDuringPrompt) lock();
  else if (awaySince !== null) useLockState.setState({ covered: true });
}
