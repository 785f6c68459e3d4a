import {
  isDeleted,
  isSnapshotRecord,
  listOf,
  objectOf,
  withMembers,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { justAfter } from './edit-times';

/** The ids that records go by from now on, by those that they had. */
export type NewIds = ReadonlyMap<unknown, unknown>;

/** These lists of a state, in which all that names a record by its old id names it by the new one. */
export function movedReferences(
  state: Snapshot,
  newIds: NewIds,
  keys: readonly string[],
): Record<string, readonly unknown[]> {
  const lists: Record<string, readonly unknown[]> = {};
  if (newIds.size === 0) return lists;
  for (const key of keys) {
    const before = listOf(state[key]);
    const after = before.map((record) => movedRecord(record, newIds));
    if (after.some((record, at) => record !== before[at])) lists[key] = after;
  }
  return lists;
}

/** To name another record is no edit of one, yet other phones have to take it. */
function movedRecord(record: unknown, newIds: NewIds): unknown {
  // Of thousands of records, few name any of them.
  if (!namesAny(record, newIds)) return record;
  const moved = withNewIds(record, newIds);
  if (moved === record) return record;
  const { updatedAt } = objectOf(moved);
  return updatedAt === undefined ? moved : { ...objectOf(moved), updatedAt: justAfter(updatedAt) };
}

function namesAny(value: unknown, newIds: NewIds): boolean {
  if (typeof value !== 'object' || value === null) return newIds.has(value);
  for (const name in value) {
    if (namesAny(Reflect.get(value, name), newIds)) return true;
  }
  return false;
}

/** A value with these ids in place of others; the very same where it holds none. */
function withNewIds(value: unknown, newIds: NewIds): unknown {
  if (Array.isArray(value)) return listWithNewIds(value, newIds);
  if (!isSnapshotRecord(value)) return newIds.get(value) ?? value;
  const members = Object.entries(value).map(([name, member]) => [name, withNewIds(member, newIds)]);
  return withMembers(value, Object.fromEntries(members));
}

/**
 * What lists two records that are one by now, as a timesheet or an invoice may, names the second by
 * its old id: it is a line of work that is no longer there.
 */
function listWithNewIds(entries: readonly unknown[], newIds: NewIds): readonly unknown[] {
  const named = new Set(entries.flatMap(namesIn));
  const after = entries.map((entry) => {
    const next = namesIn(entry).flatMap((id) => newIds.get(id) ?? []);
    if (next.some((id) => named.has(id))) return entry;
    next.forEach((id) => named.add(id));
    return withNewIds(entry, newIds);
  });
  return after.some((entry, at) => entry !== entries[at]) ? after : entries;
}

function namesIn(entry: unknown): readonly unknown[] {
  return isSnapshotRecord(entry) ? Object.values(entry as SnapshotRecord) : [entry];
}

/**
 * The same for shifts. A receipt that was split between two shifts which are one by now gives that
 * one the sum.
 */
export function movedToShifts(
  state: Snapshot,
  newIds: NewIds,
  keys: readonly string[],
): Record<string, readonly unknown[]> {
  const lists = movedReferences(state, newIds, keys);
  const { allocations } = lists;
  return allocations === undefined
    ? lists
    : { ...lists, allocations: withSharesUnited(allocations) };
}

/** A share that was cut with its receipt gets back what both held before. */
function unitedShare(first: SnapshotRecord, second: SnapshotRecord): SnapshotRecord {
  const sum = (centsOf: (share: SnapshotRecord) => unknown) =>
    Number(centsOf(first)) + Number(centsOf(second));
  const wasCut = (first.uncutCents ?? second.uncutCents) !== undefined;
  return {
    ...first,
    amountCents: sum(({ amountCents }) => amountCents),
    ...(wasCut && { uncutCents: sum(({ amountCents, uncutCents }) => uncutCents ?? amountCents) }),
  };
}

function withSharesUnited(allocations: readonly unknown[]): readonly unknown[] {
  const united = new Map<string, SnapshotRecord>();
  const others: unknown[] = [];
  for (const share of allocations) {
    if (!isSnapshotRecord(share) || isDeleted(share)) {
      others.push(share);
      continue;
    }
    const key = JSON.stringify([share.receiptId, share.shiftId]);
    const known = united.get(key);
    const [first, second] =
      known && String(known.id) < String(share.id) ? [known, share] : [share, known];
    united.set(key, second ? unitedShare(first, second) : first);
  }
  return united.size + others.length === allocations.length
    ? allocations
    : [...united.values(), ...others];
}
