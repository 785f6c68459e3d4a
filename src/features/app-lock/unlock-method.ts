import { useEffect, useState } from 'react';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { localAuthentication } from '@/platform/local-authentication';
import type { IconName } from '@/ui/theme/icon-name';

/** How this phone knows its owner. */
export type UnlockMethod = {
  /** Names it in every message. */
  readonly label: string;
  readonly icon: IconName;
  /** False while nothing is set up that could unlock. */
  readonly available: boolean;
};

const SCREEN_LOCK = { label: 'Screen Lock', icon: 'keypad-outline' } as const;

export async function getUnlockMethod(): Promise<UnlockMethod> {
  const level = await localAuthentication.enrolledLevel();
  if (level !== 'biometric') return { ...SCREEN_LOCK, available: level === 'secret' };
  const kinds = await localAuthentication.biometricKinds();
  if (kinds.includes('face')) {
    return { label: 'Face Unlock', icon: 'scan-outline', available: true };
  }
  const label = kinds.includes('fingerprint') ? 'Fingerprint' : 'Biometrics';
  return { label, icon: 'finger-print', available: true };
}

/** Undefined until the phone has answered, null when it can't tell. */
export function useUnlockMethod(): UnlockMethod | null | undefined {
  const [method, setMethod] = useState<UnlockMethod | null>();
  useEffect(() => {
    let isWanted = true;
    const adopt = (answer: UnlockMethod | null) => {
      if (isWanted) setMethod(answer);
    };
    getUnlockMethod().then(adopt, () => adopt(null));
    return () => {
      isWanted = false;
    };
  }, []);
  return method;
}

/** What the open prompt will answer. */
let pending: Promise<boolean> | null = null;

export function isAuthenticating(): boolean {
  return pending !== null;
}

/**
 * Has the phone ask for its owner: whether it was them. There is one prompt at a time, and whoever
 * asks meanwhile gets its answer.
 */
export function authenticate(message = 'Unlock Velno'): Promise<boolean> {
  if (pending) return pending;
  pending = ask(message).finally(() => {
    pending = null;
  });
  return pending;
}

const LATEST_ANSWER_MS = 1_000;

/**
 * No prompt outlasts the user's leaving, but a phone that has closed the app's window meanwhile
 * forgets to say so, and nobody could unlock the app any more.
 */
async function ask(message: string): Promise<boolean> {
  let wasLeft = appActivity.current() !== 'active';
  let cancelWait = () => {};
  let stopWatching = () => {};
  const forgotten = new Promise<false>((resolve) => {
    stopWatching = appActivity.subscribe((state) => {
      if (state !== 'active') wasLeft = true;
      if (state !== 'active' || !wasLeft) return;
      cancelWait();
      cancelWait = clock.after(LATEST_ANSWER_MS, () => {
        localAuthentication.cancelPrompt();
        resolve(false);
      });
    });
  });
  try {
    return await Promise.race([localAuthentication.prompt(message), forgotten]);
  } catch {
    return false;
  } finally {
    stopWatching();
    cancelWait();
  }
}
