import type { Id } from './id';
import type { Timestamp } from './timestamp';

type Edited = { updatedAt: Timestamp; userEditedAt?: Timestamp };

/** The version of a record that the user edited last; the first when they tie. */
export function pickLatest<T extends Edited>(a: T, b: T): T {
  return (b.userEditedAt ?? b.updatedAt) > (a.userEditedAt ?? a.updatedAt) ? b : a;
}

/** The records whose ids none of the others has. */
export function notAmong<T extends { id: Id }>(
  records: readonly T[],
  others: readonly { id: Id }[],
): T[] {
  const ids = new Set(others.map(({ id }) => id));
  return records.filter(({ id }) => !ids.has(id));
}

/** One list with one record per id, in the order in which the ids first appear. */
export function mergeById<T extends Edited & { id: Id }>(
  existing: readonly T[],
  incoming: readonly T[],
): T[] {
  const merged = new Map(existing.map((record) => [record.id, record]));
  for (const record of incoming) {
    const known = merged.get(record.id);
    merged.set(record.id, known ? pickLatest(known, record) : record);
  }
  return [...merged.values()];
}

/** One record for each id: the last one, at the place of the first. */
export function lastById<T extends { id?: Id }>(records: readonly T[]): T[] {
  return [...new Map(records.map((record) => [record.id, record])).values()];
}
