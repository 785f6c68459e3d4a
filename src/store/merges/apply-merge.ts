import { nowIso } from '@/platform/clock';
import { changesOf } from '../changes-of';
import { useStore } from '../store';
import { mergedState, type IncomingIssues, type Merge } from './merged-state';

/**
 * Takes over what a merge makes of this phone's data and that of a backup, of another phone or of a
 * file: `merge` gets the data of this very moment. No other way leads data from elsewhere into the
 * store, and unlike an action, this one leaves the times of edits and deletions as they are.
 */
export function applyBackupMerge(merge: Merge, incoming: IncomingIssues = { issues: [] }): void {
  useStore.setState((state) => changesOf(state, mergedState(state, merge, incoming, nowIso())));
}
