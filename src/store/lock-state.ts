import { create } from 'zustand';
import { useStore } from './store';

type LockState = {
  /** The user has to unlock the app before they see more of it. Null until the lock has started. */
  readonly locked: boolean | null;
  /** The app is not in front of the user, and shows nothing of theirs. */
  readonly covered: boolean;
};

/** What the app lock hides now. Never stored: an app that starts anew also locks anew. */
export const useLockState = create<LockState>(() => ({ locked: null, covered: false }));

/** An app that has the lock on opens locked. */
export function isLocked(): boolean {
  return useLockState.getState().locked ?? useStore.getState().appLockEnabled;
}

export function useIsLocked(): boolean {
  const isOn = useStore((state) => state.appLockEnabled);
  return useLockState((state) => state.locked) ?? isOn;
}
