import { isSame } from './is-same';

/** A stored state or a part of one, as it came from a file or a backup: any key, any value. */
export type Snapshot = { readonly [key: string]: unknown };

/** One record of a snapshot, not checked against a schema. */
export type SnapshotRecord = Snapshot;

export function isSnapshotRecord(value: unknown): value is SnapshotRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** What a stored value holds by name, nothing when it is no object. */
export function objectOf(value: unknown): Snapshot {
  return isSnapshotRecord(value) ? value : {};
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/** The records of one collection. Whatever is no record is left out. */
export function recordsOf(snapshot: Snapshot, collection: string): SnapshotRecord[] {
  return listOf(snapshot[collection]).filter(isSnapshotRecord);
}

/** A tombstone, or a record that was deleted in its place. */
export function isDeleted(record: SnapshotRecord): boolean {
  return record.deletedAt !== undefined;
}

/** The records of one collection that are not deleted. */
export function liveRecordsOf(snapshot: Snapshot, collection: string): SnapshotRecord[] {
  return recordsOf(snapshot, collection).filter((record) => !isDeleted(record));
}

/** The record with these members; the very same when it has them already. */
export function withMembers(record: SnapshotRecord, members: Snapshot): SnapshotRecord {
  const changed = Object.entries(members).filter(([name, value]) => !isSame(record[name], value));
  return changed.length === 0 ? record : { ...record, ...Object.fromEntries(changed) };
}
