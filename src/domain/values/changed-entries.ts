/**
 * The entries in which two versions of a list differ. The store changes a list by making a new one
 * that holds all other entries as they were, so comparing them one by one is enough, and fast.
 */
export function changedEntries<Entry>(
  before: readonly Entry[],
  after: readonly Entry[],
): { removed: Entry[]; added: Entry[] } {
  if (before === after) return { removed: [], added: [] };
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let beforeEnd = before.length;
  let afterEnd = after.length;
  while (beforeEnd > start && afterEnd > start && before[beforeEnd - 1] === after[afterEnd - 1]) {
    beforeEnd -= 1;
    afterEnd -= 1;
  }

  const removed = before.slice(start, beforeEnd);
  const added = after.slice(start, afterEnd);
  if (removed.length !== added.length) return { removed, added };
  return {
    removed: removed.filter((entry, at) => entry !== added[at]),
    added: added.filter((entry, at) => entry !== removed[at]),
  };
}
