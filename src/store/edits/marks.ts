import type { ToldList } from '@/domain/notifications/events/told-lists';
import type { UpdateState } from '../slice';

/** The lists that tell what the user was reminded of or shown, so that it happens once. */
type MarkList = ToldList | 'seenHints';

/** Marks that are there already keep their place. */
export function addMarks(set: UpdateState, list: MarkList, added: readonly string[]): void {
  set((state) => ({ [list]: [...new Set([...state[list], ...added])] }));
}
