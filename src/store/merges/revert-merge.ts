import { withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import { BACKUP_COLLECTION_KEYS } from '@/domain/merging/backup-keys';
import { TOLD_LISTS } from '@/domain/notifications/events/told-lists';
import { objectOf, type Snapshot } from '@/domain/values/snapshot';
import { changesOf } from '../changes-of';
import { SAVED_KEYS } from '../saved-keys';
import type { StoreState } from '../state';
import { useStore } from '../store';

type SavedKey = (typeof SAVED_KEYS)[number];

/** What the user was told of. It stays when a merge is taken back, or they would be told again. */
const NOTICES: readonly SavedKey[] = TOLD_LISTS;

/** What the app itself goes on writing: it says nothing of what the user did since a merge. */
const OF_THE_APP: readonly SavedKey[] = ['calendar', 'calendarMirror', 'cloudBackup', ...NOTICES];

/** What a merge changed of the stored data. */
export function changedKeys(before: StoreState, after: StoreState): SavedKey[] {
  return SAVED_KEYS.filter((key) => before[key] !== after[key]);
}

/** The part of it that must still be as the merge left it for the merge to be taken back. */
export function mergedPart(state: StoreState, keys: readonly string[]): Snapshot {
  const part = SAVED_KEYS.filter((key) => keys.includes(key) && !OF_THE_APP.includes(key));
  return Object.fromEntries(part.map((key) => [key, state[key]]));
}

/**
 * Whether other records name more of what a merge added than they did before it, as a trip does
 * that was entered since for a shift from there. Taking that back would leave it without its shift.
 */
export function isBuiltUpon(keys: readonly string[], stored: Snapshot): boolean {
  const state: Snapshot = useStore.getState();
  const merged = BACKUP_COLLECTION_KEYS.filter((key) => keys.includes(key));
  const others = BACKUP_COLLECTION_KEYS.filter((key) => !keys.includes(key));
  const known = new Set(merged.flatMap((key) => idsIn(stored[key])));
  const ids = merged.flatMap((key) => idsIn(state[key]));
  const added = new Set(ids.filter((id) => !known.has(id)));
  return others.some((key) => {
    const named = timesNamed(state[key], added);
    return named > 0 && named > timesNamed(stored[key], added);
  });
}

/** Also those of what a record holds, such as the invoices of an assignment. */
function idsIn(value: unknown): string[] {
  if (typeof value !== 'object' || value === null) return [];
  const { id } = objectOf(value);
  return [...(typeof id === 'string' ? [id] : []), ...Object.values(value).flatMap(idsIn)];
}

function timesNamed(value: unknown, ids: ReadonlySet<string>): number {
  if (typeof value === 'string') return ids.has(value) ? 1 : 0;
  if (typeof value !== 'object' || value === null) return 0;
  return Object.values(value).reduce<number>((sum, part) => sum + timesNamed(part, ids), 0);
}

/** Gives what a merge changed the values from before it, which `stored` has as a load takes them. */
export function revertMerge(keys: readonly string[], stored: Snapshot): void {
  useStore.setState((state) => {
    const { calendar, cloudBackup } = state;
    const { syncDeletions } = objectOf(stored.cloudBackup) as StoreState['cloudBackup'];
    const values = SAVED_KEYS.filter(
      (key) => keys.includes(key) && !NOTICES.includes(key) && stored[key] !== undefined,
    );
    return changesOf(state, {
      ...Object.fromEntries(values.map((key) => [key, stored[key]])),
      // Both have gone on since. The next run reads the calendars whole and finds its place again.
      calendar: withoutCursors(calendar),
      cloudBackup: { ...cloudBackup, syncDeletions },
    });
  });
}
