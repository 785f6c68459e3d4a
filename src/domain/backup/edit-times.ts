import { isDeleted, type SnapshotRecord } from '../storage/snapshot';
import type { MergeRule } from './merge-rules';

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

/**
 * Above 0 when the first of two versions of a record was edited later, 0 when both were at once.
 */
export function compareEdits(
  first: SnapshotRecord,
  second: SnapshotRecord,
  rule: MergeRule,
): number {
  if (rule.imported && !isDeleted(first) && !isDeleted(second)) {
    const byUser = Number(isPresent(first.userEditedAt)) - Number(isPresent(second.userEditedAt));
    if (byUser !== 0) return byUser;
  }
  return compareTimes(recordEditTime(first), recordEditTime(second));
}

/** For versions that the user edited at once, but that the app may have changed since. */
export function compareUpdates(first: SnapshotRecord, second: SnapshotRecord): number {
  return compareTimes(timeOf(first.updatedAt), timeOf(second.updatedAt));
}

/** Two missing times are equal, though their difference is no number. */
function compareTimes(first: number, second: number): number {
  return first === second ? 0 : first - second;
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null;
}

function timeOf(value: unknown): number {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}
