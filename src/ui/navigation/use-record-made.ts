import { useFocusEffect } from 'expo-router';
import { useCallback, useRef } from 'react';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { useLatestCallback } from '../components/use-latest-callback';

/**
 * For a screen from which the user goes to make a record: who comes back with one has made it for
 * this screen, and need not look for it in a list. Gives what is to run as they go.
 */
export function useRecordMade(
  idsOf: (state: StoreState) => readonly Id[],
  onMade: (id: Id) => void,
): () => void {
  /** Those that there were when the user left to make one. */
  const before = useRef<ReadonlySet<Id>>(undefined);
  const lookForNew = useLatestCallback(() => {
    const known = before.current;
    before.current = undefined;
    const made = known && idsOf(useStore.getState()).find((id) => !known.has(id));
    if (made) onMade(made);
  });
  useFocusEffect(useCallback(() => lookForNew(), [lookForNew]));

  return () => {
    before.current = new Set(idsOf(useStore.getState()));
  };
}
