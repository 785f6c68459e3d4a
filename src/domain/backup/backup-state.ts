import {
  BACKUP_COLLECTIONS,
  BACKUP_KEYS,
  SYNC_DELETIONS_KEY,
  TOMBSTONED_BACKUP_COLLECTIONS,
} from '../merging/backup-keys';
import { isDecidedCandidate } from '../merging/merge-rules';
import type { DeletedRecords } from '../merging/tombstones';
import { withoutStoredEventDescriptions } from '../records/stored-event';
import {
  isDeleted,
  isSnapshotRecord,
  listOf,
  objectOf,
  recordsOf,
  type Snapshot,
} from '../values/snapshot';

/** What of the stored state goes into a backup. Tombstones travel among the records. */
export function toBackupState(state: Snapshot): Snapshot {
  const backup: Record<string, unknown> = {};
  for (const key of BACKUP_KEYS) {
    if (state[key] !== undefined) backup[key] = state[key];
  }

  const { deletedRecords, cloudBackup } = state;
  if (isSnapshotRecord(deletedRecords)) {
    for (const collection of TOMBSTONED_BACKUP_COLLECTIONS) {
      if (listOf(deletedRecords[collection]).length === 0) continue;
      const { identity } = BACKUP_COLLECTIONS[collection];
      // A record that was made anew hides what is left of its former self.
      const live = new Set(recordsOf(state, collection).map(identity));
      const tombstones = recordsOf(deletedRecords, collection).filter((record) => {
        // What waits for review is each phone's own. That its event has gone from the calendar says
        // nothing against a phone that has accepted it.
        if (collection === 'candidates' && !isDecidedCandidate(record)) return false;
        const id = identity(record);
        return id === undefined || !live.has(id);
      });
      backup[collection] = [...listOf(state[collection]), ...tombstones];
    }
  }

  const deletions = objectOf(objectOf(cloudBackup)[SYNC_DELETIONS_KEY]);
  if (Object.keys(deletions).length > 0) backup[SYNC_DELETIONS_KEY] = deletions;
  return withoutStoredEventDescriptions(backup);
}

/** Takes the tombstones back out of the records of a merged backup state. */
export function splitTombstones(merged: Snapshot): {
  state: Snapshot;
  deletedRecords: DeletedRecords;
} {
  const state: Record<string, unknown> = { ...merged };
  const deletedRecords: Record<string, unknown> = {};
  for (const collection of TOMBSTONED_BACKUP_COLLECTIONS) {
    const entries = merged[collection];
    if (!Array.isArray(entries)) continue;
    const isTombstone = (entry: unknown) => isSnapshotRecord(entry) && isDeleted(entry);
    state[collection] = entries.filter((entry) => !isTombstone(entry));
    deletedRecords[collection] = entries.filter(isTombstone);
  }
  return { state, deletedRecords };
}
