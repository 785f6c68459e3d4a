import { useStore } from './store';

let deletions = 0;

/** Gives the test of whether the data is still kept, also by a user who has signed out since. */
export function keptDataTest(): () => boolean {
  const before = deletions;
  return () => deletions === before;
}

/**
 * Gives the test of whether the user is still signed in as now, and keeps the data. To be asked by
 * what waits and then brings in data: it would fill an app in which everything was deleted.
 */
export function sessionTest(): () => boolean {
  const { session } = useStore.getState();
  const isKept = keptDataTest();
  return () => isKept() && useStore.getState().session?.signedInAt === session?.signedInAt;
}

/** To be called before all data is deleted, which takes longer than what waits may. */
export function callOffWhatWaits(): void {
  deletions += 1;
}
