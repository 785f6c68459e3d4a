import { useEffect } from 'react';

const holders = new Set<symbol>();

/**
 * Keeps syncs from changing the data, while a code is changed or the user looks at what a merge
 * would bring. Gives the release.
 */
export function holdBackupLock(): () => void {
  const holder = Symbol('holder');
  holders.add(holder);
  return () => void holders.delete(holder);
}

export function isBackupLocked(): boolean {
  return holders.size > 0;
}

/** For screens: holds the lock while they are shown and `isActive`. */
export function useBackupLock(isActive: boolean): void {
  useEffect(() => (isActive ? holdBackupLock() : undefined), [isActive]);
}
