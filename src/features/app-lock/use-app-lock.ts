import { useEffect } from 'react';
import { useIsLocked, useLockState } from '@/store/lock-state';
import { openForGood, unlock, watchAppLock } from './app-lock';

/** The app lock as the gate draws it. */
export function useAppLock(enabled: boolean, timeoutMs: number) {
  const locked = useIsLocked();
  const covered = useLockState((state) => state.covered);

  useEffect(() => {
    if (enabled) return watchAppLock(timeoutMs);
    openForGood();
    return undefined;
  }, [enabled, timeoutMs]);

  // A phone can close the app's window, and open another one for the same process later.
  useEffect(() => () => useLockState.setState({ locked: null, covered: false }), []);

  return { locked: enabled && locked, covered: enabled && covered, unlock };
}
