import { nowIso } from '@/platform/clock';
import { useStore, type StoreState } from '@/store';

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

type Tombstones = StoreState['deletedRecords'];

/** The revertible collections whose removed records leave a tombstone. Shifts are only marked. */
const WITH_TOMBSTONES = [
  'receipts',
  'allocations',
  'assignments',
  'merchantRuleCandidates',
] as const;

function revertTombstones(
  before: Tombstones,
  after: Tombstones,
  now: Tombstones,
  at: string,
): Tombstones {
  const reverted = { ...now };
  for (const name of WITH_TOMBSTONES) {
    if (before[name] === after[name]) continue;
    reverted[name] = revertList(before[name] ?? [], after[name] ?? [], now[name] ?? [], at);
  }
  return reverted;
}

/** Runs a change of the store and gives the action that takes back just that change, later. */
export function applyRevertibly(change: () => void): () => void {
  const before = useStore.getState();
  change();
  const after = useStore.getState();

  return () => {
    const now = useStore.getState();
    const at = nowIso();
    const revert = <Item extends object>(list: (state: StoreState) => Item[]) =>
      revertList(list(before), list(after), list(now), at);

    useStore.setState({
      receipts: revert((state) => state.receipts),
      allocations: revert((state) => state.allocations),
      assignments: revert((state) => state.assignments),
      shifts: revert((state) => state.shifts),
      merchantRuleCandidates: revert((state) => state.merchantRuleCandidates),
      deletedRecords: revertTombstones(
        before.deletedRecords,
        after.deletedRecords,
        now.deletedRecords,
        at,
      ),
    });
  };
}
