import { useEffect } from 'react';
import { useIsLocked, useLockState } from '@/store/lock-state';
import { unlock, watchAppLock } from './app-lock';

/** The app lock, for as long as it is on. */
export function useAppLock(timeoutMs: number) {
  const locked = useIsLocked();
  const covered = useLockState((state) => state.covered);

  useEffect(() => watchAppLock(timeoutMs), [timeoutMs]);
  // A phone can close the app's window, and open another one for the same process later.
  useEffect(() => () => useLockState.setState({ locked: null, covered: false }), []);

  return { locked, covered, unlock };
}
