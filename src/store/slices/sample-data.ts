/*
 * Keeps the note of what the demo added and takes those records out of the store again. The
 * removal is one `set`: listed records are filtered out of the tombstone collections, listed
 * shifts are only marked as deleted, and `withRemovals` makes the final change of the two. The
 * notification inbox then loses the news of what is gone, and the seed is cleared in the same
 * step.
 */
import { withoutNewsOf } from '@/domain/notifications/inbox';
import type { SampleSeed } from '@/domain/records/sample-seed';
import type { SampleRemovalPlan } from '@/domain/sample-removal';
import { TOMBSTONE_COLLECTIONS } from '@/domain/storage/stored-data';
import { objectOf, recordsOf, type SnapshotRecord } from '@/domain/values/snapshot';
import { nowIso } from '@/platform/clock';
import { edited, withRemovals } from '../edits/records';
import type { CreateSlice } from '../slice';
import type { StoreState } from '../state';

export type SampleDataSlice = {
  /** What the demo added, until it is taken away again. */
  sampleSeed: SampleSeed | null;
  setSampleSeed(seed: SampleSeed | null): void;
  removeSampleRecords(plan: SampleRemovalPlan): void;
};

export const createSampleDataSlice: CreateSlice<SampleDataSlice> = (set) => ({
  sampleSeed: null,
  setSampleSeed: (sampleSeed) => set({ sampleSeed }),

  removeSampleRecords: (plan) =>
    set((state) => {
      const now = nowIso();
      let change: Partial<StoreState> = { sampleSeed: null };
      for (const collection of TOMBSTONE_COLLECTIONS) {
        const ids = plan[collection] ?? [];
        // A collection with nothing listed stays out of `change` and keeps its array.
        if (ids.length === 0) continue;
        change = { ...change, [collection]: withoutListed(state[collection], ids) };
      }
      const shiftIds = new Set(plan.shifts);
      if (shiftIds.size > 0) {
        // A shift that was deleted before keeps its `deletedAt`; a new one would make the deletion
        // look later than it was.
        change.shifts = state.shifts.map((shift) =>
          shiftIds.has(shift.id) && !shift.deletedAt
            ? edited({ ...shift, deletedAt: now }, now)
            : shift,
        );
      }
      const removed = withRemovals(state, change, now);
      // Reads the ids with `removed` laid over the state, so that tombstones made just now count
      // too.
      const gone = new Set([
        ...Object.values(plan).flat(),
        ...deletedIds({ ...state, ...removed }),
      ]);
      return { ...removed, notificationInbox: withoutNewsOf(state.notificationInbox, gone) };
    }),
});

/** The ids of what was deleted, also by the user, and of deleted invoices. */
function deletedIds({ assignments, shifts, deletedRecords }: StoreState): unknown[] {
  const deleted: SnapshotRecord[] = [
    ...TOMBSTONE_COLLECTIONS.flatMap((collection) => recordsOf(deletedRecords, collection)),
    ...shifts.filter(({ deletedAt }) => deletedAt),
  ];
  // An assignment that still stands may have lost invoices, so `removedInvoiceIds` is read from
  // those as well.
  return [
    ...deleted.flatMap((record) => [record, ...recordsOf(record, 'invoices')].map(({ id }) => id)),
    ...[...assignments, ...deleted].flatMap((record) =>
      Object.keys(objectOf(record.removedInvoiceIds)),
    ),
  ];
}

function withoutListed(records: readonly object[], ids: readonly string[]): object[] {
  const listed = new Set<unknown>(ids);
  return records.filter((record) => !('id' in record && listed.has(record.id)));
}
