/*
 * Checks which migrations run for which stored version, and that they leave alone what they don't
 * recognise. Version 1 gets both changes, version 3 only the dates, and version 4 or later none.
 */
import { describe, expect, it } from 'vitest';
import { migratePersistedStore } from './migrations';

describe('migratePersistedStore', () => {
  const start = '2026-03-02T06:00:00.000Z';
  const end = '2026-03-04T06:00:00.000Z';
  const allDay = { allDay: true, start, end };
  // The 48 hours from 2 March cover the 2nd and the 3rd, so the exclusive end is the 4th.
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
    // The change builds new objects, so the stored one still holds its own list.
    expect(stored.candidates).toBe(candidates);
  });

  it('lets today’s and newer forms, and what is no state at all, pass', () => {
    const stored = { candidates: [{ event: allDay }] };
    expect(migratePersistedStore(stored, 4)).toEqual(stored);
    expect(migratePersistedStore(stored, 7)).toEqual(stored);
    expect(migratePersistedStore(['odd'], 1)).toEqual(['odd']);
    // Nothing stored counts as an empty state, and without a session onboarded becomes false.
    expect(migratePersistedStore(undefined, 1)).toEqual({ onboarded: false });
  });
});
