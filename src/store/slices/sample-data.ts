import type { InboxItem } from '@/domain/records/inbox-item';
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
        if (ids.length === 0) continue;
        change = { ...change, [collection]: withoutListed(state[collection], ids) };
      }
      const shiftIds = new Set(plan.shifts);
      if (shiftIds.size > 0) {
        change.shifts = state.shifts.map((shift) =>
          shiftIds.has(shift.id) && !shift.deletedAt
            ? edited({ ...shift, deletedAt: now }, now)
            : shift,
        );
      }
      const removed = withRemovals(state, change, now);
      return { ...removed, notificationInbox: withoutNewsOfDeleted({ ...state, ...removed }) };
    }),
});

/** The inbox without what tells of deleted records alone, also of those that the user has deleted. */
function withoutNewsOfDeleted(state: StoreState): InboxItem[] {
  const { notificationInbox, assignments, shifts, deletedRecords } = state;
  const deleted: SnapshotRecord[] = [
    ...TOMBSTONE_COLLECTIONS.flatMap((collection) => recordsOf(deletedRecords, collection)),
    ...shifts.filter(({ deletedAt }) => deletedAt),
  ];
  const gone = new Set<unknown>([
    ...deleted.flatMap((record) => [record, ...recordsOf(record, 'invoices')].map(({ id }) => id)),
    ...[...assignments, ...deleted].flatMap((record) =>
      Object.keys(objectOf(record.removedInvoiceIds)),
    ),
  ]);
  // A key names the kind of the news, the record and, if need be, the occasion.
  const isAboutGone = (key: string) => key.split(':').some((part) => gone.has(part));
  return notificationInbox.filter(({ keys }) => keys.length === 0 || !keys.every(isAboutGone));
}

function withoutListed(records: readonly object[], ids: readonly string[]): object[] {
  const listed = new Set<unknown>(ids);
  return records.filter((record) => !('id' in record && listed.has(record.id)));
}
