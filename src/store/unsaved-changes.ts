import type { Timestamp } from '@/domain/values/timestamp';

/** What the user has to know while the app can't save. */
export type UnsavedChanges = {
  /** What was changed since then is in memory alone. */
  readonly since: Timestamp;
  /** "held": the stored data must not be replaced before it was loaded. */
  readonly reason: 'disk-full' | 'held' | 'unknown';
};

let held: UnsavedChanges | undefined;
const listeners = new Set<() => void>();

/** The same object until something changes; nothing while the app saves as it should. */
export function unsavedChanges(): UnsavedChanges | undefined {
  return held;
}

export function subscribeUnsavedChanges(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function noteUnsavedChanges(changes: UnsavedChanges | undefined): void {
  if (held?.since === changes?.since && held?.reason === changes?.reason) return;
  held = changes;
  for (const listener of listeners) listener();
}
