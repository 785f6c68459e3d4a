import type { SyncDeletions } from '../records/cloud-backup-settings';
import { isDeleted, objectOf, type SnapshotRecord } from '../storage/snapshot';
import type { BackupCollection } from '../storage/stored-data';
import { TimestampSchema } from '../values/timestamp';
import { BACKUP_COLLECTIONS, TOMBSTONED_BACKUP_COLLECTIONS } from './backup-keys';
import { recordEditTime } from './edit-times';

/** In the id of a copy that a sync made of a record edited on two phones at once. */
export const SYNC_CONFLICT_MARK = '~conflict-';

/** The valid part of the deletions that a backup or the settings hold. */
export function parseSyncDeletions(value: unknown): SyncDeletions {
  const deletions: SyncDeletions = {};
  const stored = objectOf(value);
  for (const collection of TOMBSTONED_BACKUP_COLLECTIONS) {
    const valid: [string, string][] = [];
    for (const [identity, entry] of Object.entries(objectOf(stored[collection]))) {
      const deletedAt = TimestampSchema.safeParse(entry).data;
      if (deletedAt !== undefined) valid.push([identity, deletedAt]);
    }
    if (valid.length > 0) deletions[collection] = Object.fromEntries(valid);
  }
  return deletions;
}

/** Whether a live record was deleted on some phone after its last edit. */
export function isSyncDeleted(
  deletions: SyncDeletions,
  collection: BackupCollection,
  record: SnapshotRecord,
): boolean {
  const entries = deletions[collection];
  const identity = BACKUP_COLLECTIONS[collection].identity(record);
  if (!entries || identity === undefined || isDeleted(record)) return false;
  // A conflict copy goes with the record that it was copied from.
  const mark = identity.indexOf(SYNC_CONFLICT_MARK);
  const identities = mark < 0 ? [identity] : [identity, identity.slice(0, mark)];
  const editTime = recordEditTime(record);
  return identities.some(
    (id) => Object.hasOwn(entries, id) && Date.parse(entries[id] ?? '') > editTime,
  );
}
