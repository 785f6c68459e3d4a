import type { SnapshotRecord } from '../storage/snapshot';

/** The first of these that a record holds tells when it was last changed. */
const EDIT_TIME_FIELDS = ['userEditedAt', 'updatedAt', 'createdAt', 'importedAt'];

/**
 * When a record was last edited, in milliseconds; -Infinity when it doesn't say. Deleting or
 * ignoring it is an edit too.
 */
export function recordEditTime(record: SnapshotRecord): number {
  const changedAt = EDIT_TIME_FIELDS.map((field) => record[field]).find(isPresent);
  return Math.max(timeOf(changedAt), timeOf(record.deletedAt), timeOf(record.ignoredAt));
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null;
}

function timeOf(value: unknown): number {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}
