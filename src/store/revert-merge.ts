import { withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import { objectOf, type Snapshot } from '@/domain/storage/snapshot';
import { changesOf } from './changes-of';
import { SAVED_KEYS } from './saved-keys';
import type { StoreState } from './state';
import { useStore } from './store';

type SavedKey = (typeof SAVED_KEYS)[number];

/** What the app itself goes on writing: it says nothing of what the user did since a merge. */
const OF_THE_APP: readonly SavedKey[] = [
  'calendar',
  'calendarMirror',
  'cloudBackup',
  'closeoutNoticeIds',
  'overdueNoticeIds',
  'retirementReminderKeys',
  'timesheetNoticeKeys',
];

/** What a merge changed of the stored data. */
export function changedKeys(before: StoreState, after: StoreState): SavedKey[] {
  return SAVED_KEYS.filter((key) => before[key] !== after[key]);
}

/** The part of it that must still be as the merge left it for the merge to be taken back. */
export function mergedPart(state: StoreState, keys: readonly string[]): Snapshot {
  const part = SAVED_KEYS.filter((key) => keys.includes(key) && !OF_THE_APP.includes(key));
  return Object.fromEntries(part.map((key) => [key, state[key]]));
}

/** Gives what a merge changed the values from before it, which `stored` has as a load takes them. */
export function revertMerge(keys: readonly string[], stored: Snapshot): void {
  useStore.setState((state) => {
    const { calendar, cloudBackup } = state;
    const { syncDeletions } = objectOf(stored.cloudBackup) as StoreState['cloudBackup'];
    const values = SAVED_KEYS.filter((key) => keys.includes(key) && stored[key] !== undefined);
    return changesOf(state, {
      ...Object.fromEntries(values.map((key) => [key, stored[key]])),
      // Both have gone on since. The next run reads the calendars whole and finds its place again.
      calendar: withoutCursors(calendar),
      cloudBackup: { ...cloudBackup, syncDeletions },
    });
  });
}
