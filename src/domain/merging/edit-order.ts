import type { BackupCollection } from '../storage/stored-data';
import { changedEntries } from '../values/changed-entries';
import { once } from '../values/once';
import {
  isSnapshotRecord,
  listOf,
  objectOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { timestampAfter, toTimestamp, type Timestamp } from '../values/timestamp';
import { BACKUP_COLLECTION_KEYS, BACKUP_COLLECTIONS } from './backup-keys';
import { recordEditTime, timeOf } from './edit-times';
import { partNoting } from './part-noting';
import { deletionsOfTombstones, joinSyncDeletions, storedSyncDeletions } from './sync-deletions';

/**
 * A change of the state whose edits are later than what they change. Records also come from phones
 * whose clocks are ahead: an edit made now would look older than they are, and the next merge would
 * take it back. So it would with a record that is there again after its deletion.
 */
export function inEditOrder<Change extends object>(
  state: Snapshot,
  change: Change,
  now: Timestamp,
): Change {
  const ordered: Record<string, unknown> = {};
  for (const key of BACKUP_COLLECTION_KEYS) {
    const after: unknown = Reflect.get(change, key);
    if (!Array.isArray(after) || after === state[key]) continue;
    const { added, removed } = changedEntries(listOf(state[key]), after);
    if (added.length === 0) continue;

    const { identity } = BACKUP_COLLECTIONS[key];
    const before = new Map(removed.filter(isSnapshotRecord).map((old) => [identity(old), old]));
    const deletedMs = deletionSearch(state, key);
    const withParts = partNoting(state, change, key);
    const late = new Map<unknown, SnapshotRecord>();
    for (const record of added.filter(isSnapshotRecord)) {
      const id = identity(record);
      const old = before.get(id);
      const edited = old ? afterVersion(record, old) : afterDeletion(record, deletedMs(id), now);
      const next = withParts(edited, old);
      if (next !== record) late.set(record, next);
    }
    if (late.size > 0) ordered[key] = after.map((record: unknown) => late.get(record) ?? record);
  }
  return Object.keys(ordered).length === 0 ? change : { ...change, ...ordered };
}

function afterVersion(record: SnapshotRecord, old: SnapshotRecord): SnapshotRecord {
  const isEdit = record.userEditedAt !== old.userEditedAt && record.userEditedAt !== undefined;
  const lastMs = recordEditTime(old);
  const edited =
    isEdit && recordEditTime(record) <= lastMs
      ? { ...record, userEditedAt: timeAfter(record.userEditedAt, lastMs) }
      : record;
  const updatedMs = timeOf(old.updatedAt);
  return record.updatedAt !== old.updatedAt && timeOf(record.updatedAt) <= updatedMs
    ? { ...edited, updatedAt: timeAfter(record.updatedAt, updatedMs) }
    : edited;
}

function afterDeletion(record: SnapshotRecord, deletedMs: number, now: Timestamp): SnapshotRecord {
  if (deletedMs === -Infinity || timeOf(record.userEditedAt) > deletedMs) return record;
  // Rules of merchants know no other time than that of their last change.
  const field = record.createdAt === undefined && record.updatedAt ? 'updatedAt' : 'userEditedAt';
  return { ...record, [field]: timestampAfter(deletedMs, now) };
}

/**
 * Two phones may each edit what a third, whose clock is ahead, has made: at one time, both edits
 * would stay, as two records. The milliseconds of the real time keep them apart.
 */
function timeAfter(time: unknown, lastMs: number): string {
  const editedMs = Math.max(0, timeOf(time));
  return timestampAfter(lastMs + (editedMs % 1000), toTimestamp(new Date(editedMs)));
}

/** When a record that is not there was deleted, on whichever phone; -Infinity if it never was. */
function deletionSearch(state: Snapshot, key: BackupCollection): (identity: unknown) => number {
  const times = once(() => {
    const known = joinSyncDeletions(
      storedSyncDeletions(state),
      deletionsOfTombstones(objectOf(state.deletedRecords)),
    );
    return new Map(Object.entries(known[key] ?? {}));
  });
  return (identity) => timeOf(times().get(String(identity)));
}
