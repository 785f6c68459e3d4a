/*
 * Lays stored snapshots over one shared in-memory base and compares the resulting state and issues
 * with what is expected. The cases run from nothing stored, through a single replaced key, to
 * unreadable records and the repairs made on loading. The clock is passed in as a fixed NOW, so
 * the age of a tombstone doesn't depend on the day of the run.
 */
import { describe, expect, it } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { mergePersistedSnapshot, type MergeBase } from './merge-persisted-snapshot';

const AT = '2026-03-02T16:00:00.000Z';
const NOW = '2026-06-01T12:00:00.000Z';
const hospital = { id: 'h1', createdAt: AT, updatedAt: AT, name: 'Harbour Hospital' };
const receipt = receiptOf();
const allocation = allocationOf({ amountCents: 1000 });

describe('mergePersistedSnapshot', () => {
  const current: MergeBase & { trips: string[]; hapticsEnabled: boolean } = {
    deletedRecords: {},
    quarantinedRecords: [],
    receipts: [],
    allocations: [],
    trips: ['in memory'],
    hapticsEnabled: true,
  };

  it('gives the very same state when nothing is stored', () => {
    // Identity is compared, so even an equal copy of the current state would fail here.
    expect(mergePersistedSnapshot(undefined, current, NOW).state).toBe(current);
    expect(mergePersistedSnapshot(null, current, NOW).state).toBe(current);
  });

  it('replaces what the snapshot holds, and only that', () => {
    const { state } = mergePersistedSnapshot({ hapticsEnabled: false }, current, NOW);
    expect(state).toEqual({ ...current, hapticsEnabled: false });
  });

  it('quarantines what it can’t read and keeps the newest 200', () => {
    const earlier = Array.from({ length: 195 }, (_, i) => ({ key: `old ${i}`, message: 'Odd' }));
    const stored = {
      receipts: [receipt, ...Array.from({ length: 9 }, () => 'odd')],
      drives: [{ id: 'd1' }],
      quarantinedRecords: earlier,
    };
    const { state, issues } = mergePersistedSnapshot(stored, current, NOW);
    expect(issues).toHaveLength(10);
    // Drives are parsed after the other keys, so their issue comes last.
    expect(issues.at(-1)).toMatchObject({ key: 'drives', index: 0 });
    expect(state.receipts).toEqual([receipt]);
    // Nine odd receipts and one bad drive make 10 issues. With the 195 earlier entries that is
    // 205, so the 5 oldest leave.
    expect(state.quarantinedRecords).toEqual([...earlier.slice(5), ...issues]);
  });

  it('mends shares, drops old tombstones and moves the older automatic-adding setting', () => {
    // Deleted 92 days before NOW and so dropped, while the tombstone below is 31 days old and
    // stays.
    const old = { ...hospital, deletedAt: '2026-03-01T00:00:00.000Z' };
    const fresh = { ...hospital, id: 'h2', deletedAt: '2026-05-01T00:00:00.000Z' };
    const filterRules = {
      includeKeywords: [],
      excludeKeywords: [],
      calendarIds: [],
      locationKeywords: [],
      minDurationHours: 4,
      maxDurationHours: 30,
      autoAdd: { enabled: true },
    };
    const { state, issues } = mergePersistedSnapshot(
      {
        receipts: [receipt],
        allocations: [{ ...allocation, amountCents: 1900 }],
        deletedRecords: { hospitals: [old, fresh] },
        filterRules,
      },
      current,
      NOW,
    );
    expect(issues).toEqual([]);
    // The share was stored as 1900 and comes back as 1000, without an issue being raised.
    expect(state.allocations).toEqual([allocation]);
    expect(state.deletedRecords).toEqual({ hospitals: [fresh] });
    expect(state).toMatchObject({ calendarAutoAdd: { enabled: true } });
  });
});
