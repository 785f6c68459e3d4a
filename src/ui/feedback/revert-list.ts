function idOf(record: object): string | undefined {
  return 'id' in record && typeof record.id === 'string' ? record.id : undefined;
}

/** What is put back counts as an edit of the user, made now, and so wins over older copies. */
function restored<Item extends object>(record: Item, at: string): Item {
  return 'updatedAt' in record ? { ...record, updatedAt: at, userEditedAt: at } : record;
}

/**
 * The list as it is now, less what a change did to it: `before` and `after` are the list around
 * that change. Whatever else has happened to the list since stays.
 */
export function revertList<Item extends object>(
  before: Item[],
  after: Item[],
  now: Item[],
  at: string,
): Item[] {
  if (before === after) return now;
  // Records without an id can't be followed from list to list, so their list goes back whole.
  if ([...before, ...after].some((record) => idOf(record) === undefined)) return before;

  const earlier = new Map(before.map((record) => [idOf(record), record]));
  const later = new Map(after.map((record) => [idOf(record), record]));
  const touched = new Set(
    [...earlier.keys(), ...later.keys()].filter((id) => earlier.get(id) !== later.get(id)),
  );
  if (touched.size === 0) return now;

  const reverted: Item[] = [];
  const missing = new Set(touched);
  for (const record of now) {
    const id = idOf(record);
    if (!touched.has(id)) {
      reverted.push(record);
      continue;
    }
    missing.delete(id);
    const original = earlier.get(id);
    if (original) reverted.push(restored(original, at));
  }
  for (const id of missing) {
    const original = earlier.get(id);
    if (original) reverted.push(restored(original, at));
  }
  return reverted;
}
