/**
 * The position of the first entry of a sorted list that has reached a point, or the list's length.
 * Entries after one that has must have reached it too.
 */
export function firstIndex<Entry>(
  sorted: readonly Entry[],
  hasReached: (entry: Entry) => boolean,
): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (hasReached(sorted[middle]!)) high = middle;
    else low = middle + 1;
  }
  return low;
}
