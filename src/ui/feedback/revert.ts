/*
 * Lets a change of the store be taken back later without losing what has happened since.
 * `applyRevertibly` keeps the state from before and after the change, and its undo compares both
 * with the state of that moment through `revertList`.
 */
import { nowIso } from '@/platform/clock';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { revertList } from './revert-list';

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
    // Also keeps a collection absent if it was absent throughout, where the fallbacks below would
    // make it an empty list.
    if (before[name] === after[name]) continue;
    reverted[name] = revertList(before[name] ?? [], after[name] ?? [], now[name] ?? [], at);
  }
  return reverted;
}

/** Runs a change of the store and gives the action that takes back just that change, later. */
export function applyRevertibly(change: () => void): () => void {
  // Both states are kept by reference and compared by identity, so `change` must replace records
  // rather than mutate them, and finish before it returns.
  const before = useStore.getState();
  change();
  const after = useStore.getState();

  return () => {
    const now = useStore.getState();
    const at = nowIso();
    const revert = <Item extends object>(list: (state: StoreState) => Item[]) =>
      revertList(list(before), list(after), list(now), at);

    // Merged into the store, so fields not named here keep their present values.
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
