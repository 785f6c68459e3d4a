import { useEffect, useState } from 'react';
import type { AppActivityState } from '@/platform/app-activity.types';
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
  if (kinds.includes('face')) return { label: 'Face Unlock', icon: 'scan-outline', available: true };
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
/** Answers for a phone that never will. */
let giveUp = () => {};
/** The user has left the app since it opened. */
let wasLeft = false;

export function isAuthenticating(): boolean {
  return pending !== null;
}

/**
 * Has the phone ask for its owner: whether it was them. There is one prompt at a time, and whoever
 * asks meanwhile gets its answer.
 */
export function authenticate(message = 'Unlock Velno'): Promise<boolean> {
  if (pending) return pending;
  wasLeft = false;
  const givenUp = new Promise<false>((resolve) => {
    giveUp = () => resolve(false);
  });
  const answer = localAuthentication.prompt(message).catch(() => false);
  pending = Promise.race([answer, givenUp]).finally(() => {
    pending = null;
  });
  return pending;
}

const LATEST_ANSWER_MS = 1_000;

/**
 * For every change that comes while a prompt is open. None outlasts the user's leaving, but a phone
 * that has closed the app's window meanwhile forgets to say so, and nobody could unlock it any more.
 */
export function endForgottenPrompt(state: AppActivityState): void {
  if (state !== 'active') wasLeft = true;
  else if (wasLeft) {
    const prompt = pending;
    clock.after(LATEST_ANSWER_MS, () => {
      if (pending !== prompt) return;
      localAuthentication.cancelPrompt();
      giveUp();
    });
  }
}
