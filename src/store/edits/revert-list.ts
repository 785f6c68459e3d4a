import { isSame } from '@/domain/values/is-same';

/** A decision about a drive has no id but that of its drive. */
function idOf(record: object): string | undefined {
  const id = 'id' in record ? record.id : 'driveId' in record ? record.driveId : undefined;
  return typeof id === 'string' ? id : undefined;
}

/** What is put back counts as an edit of the user, made now, and so wins over older copies. */
function restored<Item extends object>(record: Item, at: string): Item {
  if ('updatedAt' in record) return { ...record, updatedAt: at, userEditedAt: at };
  // What notes when it was saved gets that time with its assignment.
  if ('savedAt' in record) return record;
  // Lines of a statement and shares of receipts know only of the user's edits.
  const isStored = 'importedAt' in record || 'createdAt' in record;
  return isStored ? { ...record, userEditedAt: at } : record;
}

/** The record as it is now, with the fields that the change has set as they were before it. */
export function revertFields<Item extends object>(before: Item, after: Item, now: Item): Item {
  const reverted = { ...now };
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)])) {
    if (isSame(Reflect.get(before, name), Reflect.get(after, name))) continue;
    if (name in before) Reflect.set(reverted, name, Reflect.get(before, name));
    else Reflect.deleteProperty(reverted, name);
  }
  return reverted;
}

/**
 * The list as it is now, less what a change did to it: `before` and `after` are the list around
 * that change. Whatever else has happened to the list and its records since stays, and so does a
 * later removal. `revertRecord` does the same to one record.
 */
export function revertList<Item extends object>(
  before: Item[],
  after: Item[],
  now: Item[],
  at: string,
  revertRecord: (before: Item, after: Item, now: Item) => Item = revertFields,
): Item[] {
  if (before === after) return now;
  // Records without an id can't be followed from list to list, so their list goes back whole.
  if ([...before, ...after].some((record) => idOf(record) === undefined)) return before;

  const earlier = new Map(before.map((record) => [idOf(record), record]));
  const later = new Map(after.map((record) => [idOf(record), record]));
  const current = new Set(now.map(idOf));
  const removed = before.filter((record) => !later.has(idOf(record)) && !current.has(idOf(record)));
  const isTouched = (record: Item) => earlier.get(idOf(record)) !== later.get(idOf(record));
  if (removed.length === 0 && !now.some(isTouched)) return now;

  const kept = now.flatMap((record) => {
    const original = earlier.get(idOf(record));
    const changed = later.get(idOf(record));
    if (original === changed) return record;
    if (!original) return [];
    // Removed by the change, and back since: that came later.
    if (!changed) return record;
    const reverted = revertRecord(original, changed, record);
    if (reverted === record) return record;
    // A record that stays deleted isn't deleted anew: another phone may have brought it back since.
    const staysDeleted = [record, reverted].every((one) => Reflect.get(one, 'deletedAt'));
    return staysDeleted ? reverted : restored(reverted, at);
  });
  return [...kept, ...removed.map((record) => restored(record, at))];
}
