import type { Id } from './id';
import { remembered } from './remembered';

const indexOf = remembered((records: readonly { id: Id }[]) => {
  const index = new Map<Id, unknown>();
  // The first of two with one id counts, as it does for `find`.
  for (const record of records) if (!index.has(record.id)) index.set(record.id, record);
  return index;
});

/** The records of a list by their ids. The index is made once for as long as the list lives. */
export function recordsById<Item extends { id: Id }>(
  records: readonly Item[],
): ReadonlyMap<Id, Item> {
  return indexOf(records) as ReadonlyMap<Id, Item>;
}
