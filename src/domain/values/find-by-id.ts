import type { Id } from './id';
import { remembered } from './remembered';

const recordsById = remembered((records: readonly { id: Id }[]) => {
  const index = new Map<Id, { id: Id }>();
  for (const record of records) index.set(record.id, record);
  return index;
});

/** For rules that look up one record after the other in a long list of the store. */
export function findById<T extends { id: Id }>(
  records: readonly T[],
  id: Id | undefined,
): T | undefined {
  return id === undefined ? undefined : (recordsById(records).get(id) as T | undefined);
}
