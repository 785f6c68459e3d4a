import { DAY_MS } from '../dates/durations';
import { TOMBSTONE_COLLECTIONS } from '../storage/stored-data';
import { changedEntries } from '../values/changed-entries';
import {
  isSnapshotRecord,
  listOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { timestampAfter, type Timestamp } from '../values/timestamp';
import { recordIdentity, ruleOf } from './backup-keys';
import { copiedId, SYNC_CONFLICT_MARK } from './conflict-copies';
import { recordEditTime, timeOf } from './edit-times';
import type { MergeRule, RecordIdentity } from './merge-rule';
import { withPartTimes } from './record-parts';

/** Longer than a phone usually stays away from its backups. */
export const TOMBSTONE_RETENTION_DAYS = 90;

/** The tombstones of each collection, under its name. */
export type DeletedRecords = Snapshot;

/**
 * What stays of a removed record. Its deletion counts as the user's last edit, also where it
 * comes from a phone whose clock is ahead.
 */
export function tombstone(
  record: SnapshotRecord,
  now: Timestamp,
  rule: Pick<MergeRule, 'parts'> = {},
): SnapshotRecord {
  const deletedAt = timestampAfter(recordEditTime(record), now);
  return withPartTimes({ ...record, deletedAt, userEditedAt: deletedAt }, record, rule);
}

/**
 * Adds a tombstone for every record that a change of the state removes. Gives the very same lists
 * when it removes none.
 */
export function trackRemovals<Lists extends DeletedRecords>(
  deletedRecords: Lists,
  before: Snapshot,
  change: Snapshot,
  deletedAt: Timestamp,
): Lists {
  let tracked = deletedRecords;
  for (const collection of TOMBSTONE_COLLECTIONS) {
    if (!Array.isArray(change[collection]) || change[collection] === before[collection]) continue;
    const identityOf = recordIdentity(collection);
    const removed = removedRecords(
      listOf(before[collection]),
      listOf(change[collection]),
      identityOf,
    );
    if (removed.length === 0) continue;

    const replaced = new Set(removed.map(identityOf));
    const earlier = recordsOf(deletedRecords, collection).filter((record) => {
      const identity = identityOf(record);
      return identity === undefined || !replaced.has(identity);
    });
    const rule = ruleOf(collection);
    const added = removed.map((record) => tombstone(record, deletedAt, rule));
    const kept = [...earlier, ...added].slice(-(rule.mostTombstones ?? Infinity));
    tracked = { ...tracked, [collection]: kept };
  }
  return tracked;
}

/**
 * A copy that a sync made goes with its record, unless it was edited as late as that was deleted.
 * So a change that removes a record stamps the copies that stay: the user chose between them.
 */
export function withKeptCopies<Change extends object>(
  deletedBefore: DeletedRecords,
  deletedAfter: DeletedRecords,
  change: Change,
): Change {
  if (deletedAfter === deletedBefore) return change;
  const stamped: Record<string, unknown> = {};
  for (const collection of TOMBSTONE_COLLECTIONS) {
    const records: unknown = Reflect.get(change, collection);
    const earlier = new Set(listOf(deletedBefore[collection]));
    const added = recordsOf(deletedAfter, collection).filter((record) => !earlier.has(record));
    if (!Array.isArray(records) || added.length === 0) continue;
    const deletions = new Map(added.map(({ id, userEditedAt }) => [id, userEditedAt]));
    const isCopy = (record: unknown) =>
      isSnapshotRecord(record) && String(record.id).includes(SYNC_CONFLICT_MARK);
    if (!records.some(isCopy)) continue;
    stamped[collection] = records.map((record: SnapshotRecord) => {
      const deletedAt = isCopy(record) && deletions.get(copiedId(String(record.id)));
      return deletedAt && recordEditTime(record) < timeOf(deletedAt)
        ? { ...record, userEditedAt: deletedAt }
        : record;
    });
  }
  return { ...change, ...stamped };
}

function removedRecords(
  before: readonly unknown[],
  after: readonly unknown[],
  identityOf: RecordIdentity,
): SnapshotRecord[] {
  // A tap changes a few of many thousand records: only for those is it worth reading identities.
  const { added, removed } = changedEntries(before, after);
  if (removed.length === 0) return [];
  const keyOf = (entry: unknown) =>
    (isSnapshotRecord(entry) ? identityOf(entry) : undefined) ?? entry;
  const gone = (among: readonly unknown[], staying: readonly unknown[]) => {
    const keys = new Set(staying.map(keyOf));
    return among.filter(isSnapshotRecord).filter((record) => !keys.has(keyOf(record)));
  };
  // Two records may have one identity, as two rules for one merchant.
  const missing = gone(removed, added);
  return missing.length === 0 ? missing : gone(missing, after);
}

/** Drops the tombstones that have served their time; the very same lists when there is none. */
export function pruneDeletedRecords<Lists extends DeletedRecords>(
  deletedRecords: Lists,
  now: Timestamp,
  retentionDays: number = TOMBSTONE_RETENTION_DAYS,
): Lists {
  const cutOff = Date.parse(now) - retentionDays * DAY_MS;
  const isOld = (entry: unknown) =>
    isSnapshotRecord(entry) &&
    typeof entry.deletedAt === 'string' &&
    Date.parse(entry.deletedAt) < cutOff;

  let pruned = deletedRecords;
  for (const collection of TOMBSTONE_COLLECTIONS) {
    const tombstones = listOf(deletedRecords[collection]);
    if (!tombstones.some(isOld)) continue;
    pruned = { ...pruned, [collection]: tombstones.filter((entry) => !isOld(entry)) };
  }
  return pruned;
}
