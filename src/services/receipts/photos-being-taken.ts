import { createStore } from 'zustand/vanilla';
import type { StoredDraft } from '@/domain/records/draft';
import type { Id } from '@/domain/values/id';

/**
 * The drafts whose photos the user has just taken, until they are read. They wait for no network,
 * and nobody else is to read them.
 */
export const photosBeingTaken = createStore<ReadonlySet<Id>>(() => new Set<Id>());

/** Whether the photo of a draft waits until it can be read. */
export function waitsToBeRead(
  { id, pendingOcr }: Pick<StoredDraft, 'id' | 'pendingOcr'>,
  beingTaken: ReadonlySet<Id> = photosBeingTaken.getState(),
): boolean {
  return pendingOcr === true && !beingTaken.has(id);
}

export function beginPhoto(draftId: Id): void {
  photosBeingTaken.setState(new Set(photosBeingTaken.getState()).add(draftId), true);
}

export function endPhoto(draftId: Id): void {
  const others = new Set(photosBeingTaken.getState());
  if (others.delete(draftId)) photosBeingTaken.setState(others, true);
}
