import { isDeleted, type SnapshotRecord } from '../values/snapshot';
import { timestampAfter, toTimestamp, type Timestamp } from '../values/timestamp';
import type { MergeRule } from './merge-rule';

/** The first of these that a record holds tells when it was last changed. */
const EDIT_TIME_FIELDS = ['userEditedAt', 'updatedAt', 'createdAt', 'importedAt'];

/** The first of these tells when a record came about. */
const FIRST_TIME_FIELDS = ['createdAt', 'discoveredAt', 'importedAt'];

/**
 * When a record was last edited, in milliseconds; -Infinity when it doesn't say. Deleting or
 * ignoring it is an edit too.
 */
export function recordEditTime(record: SnapshotRecord): number {
  return Math.max(
    firstTimeOf(record, EDIT_TIME_FIELDS),
    timeOf(record.deletedAt),
    timeOf(record.ignoredAt),
  );
}

/**
 * Above 0 when the first of two versions of a record was edited later, 0 when both were at once.
 * Where records also come about without the user, what the user did goes before what nobody
 * touched, and of two untouched versions the one made first goes first.
 */
export function compareEdits(
  first: SnapshotRecord,
  second: SnapshotRecord,
  rule: MergeRule,
): number {
  if (rule.priority) {
    const priority = rule.priority(first);
    const order = priority - rule.priority(second);
    if (order !== 0) return order;
    if (priority === 0) {
      return compareTimes(
        firstTimeOf(second, FIRST_TIME_FIELDS),
        firstTimeOf(first, FIRST_TIME_FIELDS),
      );
    }
  }
  return compareTimes(recordEditTime(first), recordEditTime(second));
}

/** For versions that the user edited at once, but that the app may have changed since. */
export function compareUpdates(first: SnapshotRecord, second: SnapshotRecord): number {
  const order = compareTimes(timeOf(first.updatedAt), timeOf(second.updatedAt));
  return order === 0 ? Number(isDeleted(second)) - Number(isDeleted(first)) : order;
}

/** Two missing times are equal, though their difference is no number. */
export function compareTimes(first: number, second: number): number {
  return first === second ? 0 : first - second;
}

function firstTimeOf(record: SnapshotRecord, fields: readonly string[]): number {
  const field = fields.find((name) => isPresent(record[name]));
  return field === undefined ? Number.NEGATIVE_INFINITY : timeOf(record[field]);
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null;
}

/** A time that makes what is joined newer than all it was joined of, by as little as can be. */
export function justAfter(...times: readonly unknown[]): Timestamp | undefined {
  const lastMs = Math.max(...times.map(timeOf));
  return lastMs === Number.NEGATIVE_INFINITY
    ? undefined
    : timestampAfter(lastMs, toTimestamp(new Date(0)));
}

/** The milliseconds of a timestamp; -Infinity for whatever is none. */
export function timeOf(value: unknown): number {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN;
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}
