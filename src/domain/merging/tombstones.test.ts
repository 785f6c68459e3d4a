/*
 * Runs removals and expiry of tombstones against small hand-made states, with fixed times in place
 * of a clock. The expected lists pin down content and order, while `toBe` checks that an untouched
 * list or object comes back as the same reference, which callers can use to tell that nothing
 * changed.
 */
import { describe, expect, it } from 'vitest';
import { pruneDeletedRecords, trackRemovals } from './tombstones';

const NOW = '2026-03-01T12:00:00.000Z';
const EARLIER = '2026-02-01T12:00:00.000Z';
/**
 * These records carry no edit time later than NOW, so the deletion time and the edit time both
 * come out as NOW.
 */
const gone = { deletedAt: NOW, userEditedAt: NOW };

describe('trackRemovals', () => {
  const hospitals = [{ id: 'h1', name: 'Mercy' }, { id: 'h2' }];
  const merchantRules = [
    { merchantKey: 'uber', hospitalId: 'h1' },
    { merchantKey: 'uber' },
    { merchantKey: 'uber', assignmentId: 'a1' },
  ];
  const state = { hospitals, merchantRules, shifts: [{ id: 's1' }] };

  it('keeps a tombstone of every removed record, the newest last', () => {
    const deleted = {
      hospitals: [
        { id: 'h1', deletedAt: EARLIER },
        { id: 'h0', deletedAt: EARLIER },
      ],
      receipts: [{ id: 'r1', deletedAt: EARLIER }],
    };
    // h2 keeps its id, so renaming it is no removal. Emptying `shifts` leaves no tombstone either,
    // since that collection is not among the tracked ones.
    const change = { hospitals: [{ id: 'h2', name: 'Renamed' }], shifts: [] };
    const tracked = trackRemovals(deleted, state, change, NOW);
    // The earlier tombstone of h1 gives way to the new one, which goes behind h0, so an identity
    // is not listed twice.
    expect(tracked).toEqual({
      hospitals: [
        { id: 'h0', deletedAt: EARLIER },
        {
          id: 'h1',
          name: 'Mercy',
          ...gone,
          partsEditedAt: expect.objectContaining({ of: NOW, rest: null, pay: null }),
        },
      ],
      receipts: deleted.receipts,
    });
    expect(tracked.receipts).toBe(deleted.receipts);
  });

  it('knows records by what makes them the same, not always by an id', () => {
    // The first entry takes the place of the plain uber rule, as both have the same identity; the
    // rule for h1 has no such successor and counts as removed.
    const change = {
      merchantRules: [{ merchantKey: 'uber', category: 'travel' }, merchantRules[2]],
    };
    expect(trackRemovals({}, state, change, NOW)).toEqual({
      merchantRules: [{ merchantKey: 'uber', hospitalId: 'h1', ...gone }],
    });
    // Without an identity the object itself is the key, so the second note stays just because the
    // very same object is passed on.
    const nameless = [{ note: 'a' }, { note: 'b' }];
    expect(trackRemovals({}, { drafts: nameless }, { drafts: [nameless[1]] }, NOW)).toEqual({
      drafts: [{ note: 'a', ...gone }],
    });
  });

  it('gives back the very same lists when nothing is removed', () => {
    const deleted = {};
    const change = { hospitals: [...hospitals, { id: 'h3' }], merchantRules, receipts: [] };
    expect(trackRemovals(deleted, state, change, NOW)).toBe(deleted);
  });
});

describe('pruneDeletedRecords', () => {
  const deletedAt = (time: string) => ({ id: time, deletedAt: time });
  const old = deletedAt('2025-12-01T11:59:59.999Z');
  // Ninety days before NOW is 2025-12-01T12:00:00.000Z, and a tombstone of exactly that age stays.
  // An unreadable time parses to NaN, which is not less than the cutoff, so it stays as well.
  const kept = [deletedAt('2025-12-01T12:00:00.000Z'), deletedAt('once'), { id: 'x' }, 'odd'];

  it('drops tombstones after 90 days', () => {
    // `newer` keeps its old entry because pruning visits the tracked collections, not whatever
    // keys the object has.
    expect(pruneDeletedRecords({ trips: [old, ...kept], newer: [old] }, NOW)).toEqual({
      trips: kept,
      newer: [old],
    });
  });

  it('gives back the very same lists when none is that old, or when now is no time', () => {
    const deleted = { trips: kept, offers: 'odd' };
    expect(pruneDeletedRecords(deleted, NOW)).toBe(deleted);
    const withOld = { trips: [old] };
    // An unreadable now makes the cutoff NaN, and every comparison with it is false, so nothing is
    // dropped.
    expect(pruneDeletedRecords(withOld, 'now')).toBe(withOld);
  });
});
