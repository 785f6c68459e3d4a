import { describe, expect, it } from 'vitest';
import { allocationOf, receiptOf } from '../receipts/test-records';
import { HospitalSchema } from '../records/hospital';
import { mergePersistedSnapshot, type MergeBase } from './merge-snapshot';
import { migratePersistedStore } from './migrations';
import { parsePersistedState, persistedStateParser } from './persisted-state';

const AT = '2026-03-02T16:00:00.000Z';
const NOW = '2026-06-01T12:00:00.000Z';

const hospital = { id: 'h1', createdAt: AT, updatedAt: AT, name: 'Harbour Hospital' };
const receipt = receiptOf();
const allocation = allocationOf({ amountCents: 1000 });

describe('parsePersistedState', () => {
  it('keeps what is sound exactly as it was stored', () => {
    const stored = {
      hospitals: [{ ...hospital, fromNewerVersion: { a: 1 } }],
      taxOptions: { mealMethod: 'actual', dotHoursOfService: false, fromNewerVersion: 1 },
      reminderTemplate: { subject: ' Padded ', body: 'Text' },
      appLockEnabled: 'whatever',
      fromNewerVersion: [1, 2],
    };
    expect(parsePersistedState(stored)).toEqual({ state: stored, issues: [] });
  });

  it('moves a bad element, a bad list and a bad setting aside, each with its place', () => {
    const bad = { ...receipt, date: '2026-02-30' };
    const { state, issues } = parsePersistedState({
      receipts: [receipt, bad, null],
      hospitals: { h1: hospital },
      homeCurrency: 'dollars',
      shifts: [],
    });
    expect(state).toEqual({ receipts: [receipt], shifts: [] });
    expect(issues).toMatchObject([
      { key: 'receipts', index: 1, value: bad },
      { key: 'receipts', index: 2, value: null },
      { key: 'hospitals', message: 'Expected an array', value: { h1: hospital } },
      { key: 'homeCurrency', value: 'dollars' },
    ]);
    expect(issues[0]?.message).toContain('date');
    expect(issues[2]).not.toHaveProperty('index');
  });

  it.each([[[1]], ['text'], [undefined]])('takes nothing from a state that is %o', (stored) => {
    expect(parsePersistedState(stored)).toEqual({
      state: {},
      issues: [{ key: '', message: 'Persisted state is not an object', value: stored }],
    });
  });

  it('checks tombstones of known collections only', () => {
    const tombstone = { ...hospital, deletedAt: AT };
    const { state, issues } = parsePersistedState({
      deletedRecords: { hospitals: [tombstone, hospital], trips: 'none', shifts: 'anything' },
    });
    expect(state).toEqual({ deletedRecords: { hospitals: [tombstone], shifts: 'anything' } });
    expect(issues).toMatchObject([
      { key: 'deletedRecords.hospitals', index: 1, value: hospital },
      { key: 'deletedRecords.trips', message: 'Expected an array', value: 'none' },
    ]);
    expect(parsePersistedState({ deletedRecords: [] }).issues).toMatchObject([
      { key: 'deletedRecords', message: 'Expected an object' },
    ]);
  });

  it('takes other schemas for some collections', () => {
    const parse = persistedStateParser({ hospitals: HospitalSchema.required({ agency: true }) });
    expect(parse({ hospitals: [hospital], receipts: [receipt] }).state).toEqual({
      hospitals: [],
      receipts: [receipt],
    });
  });
});

describe('migratePersistedStore', () => {
  const start = '2026-03-02T06:00:00.000Z';
  const end = '2026-03-04T06:00:00.000Z';
  const allDay = { allDay: true, start, end };
  const dates = { startDate: '2026-03-02', endDateExclusive: '2026-03-04' };

  it('fills in what older versions did not store', () => {
    const candidates = [{ event: allDay }, { event: { ...allDay, allDay: false } }, null, 'odd'];
    const stored = { session: { userId: 'u1' }, candidates, deletedRecords: { candidates } };
    const migrated = [{ event: { ...allDay, dates } }, ...candidates.slice(1)];
    expect(migratePersistedStore(stored, 1)).toEqual({
      ...stored,
      onboarded: true,
      candidates: migrated,
      deletedRecords: { candidates: migrated },
    });
    expect(migratePersistedStore(stored, 3)).not.toHaveProperty('onboarded');
    expect(stored.candidates).toBe(candidates);
  });

  it('lets today’s and newer forms, and what is no state at all, pass', () => {
    const stored = { candidates: [{ event: allDay }] };
    expect(migratePersistedStore(stored, 4)).toEqual(stored);
    expect(migratePersistedStore(stored, 7)).toEqual(stored);
    expect(migratePersistedStore(['odd'], 1)).toEqual(['odd']);
    expect(migratePersistedStore(undefined, 1)).toEqual({ onboarded: false });
  });
});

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
    expect(issues.at(-1)).toMatchObject({ key: 'drives', index: 0 });
    expect(state.receipts).toEqual([receipt]);
    expect(state.quarantinedRecords).toEqual([...earlier.slice(5), ...issues]);
  });

  it('mends shares, drops old tombstones and moves the older automatic-adding setting', () => {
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
    expect(state.allocations).toEqual([allocation]);
    expect(state.deletedRecords).toEqual({ hospitals: [fresh] });
    expect(state).toMatchObject({ calendarAutoAdd: { enabled: true } });
  });
});
