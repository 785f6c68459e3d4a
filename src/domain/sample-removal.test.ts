/*
 * Checks which sample records are given up and which stay. A record that stays holds on to what
 * its fields name: s1 names a1, and a1 names h1, so an edit of s1 keeps all three, while r1 and
 * s2, to which nothing refers, still go.
 */
import { describe, expect, it } from 'vitest';
import { sampleRecordsToRemove } from './sample-removal';

const SEEDED_AT = '2026-03-01T10:00:00.000Z';
const seed = {
  seededAt: SEEDED_AT,
  ids: ['h1', 'a1', 's1', 's2', 'r1', 'r2'],
  calendar: true,
};
const sample = {
  hospitals: [{ id: 'h1', userEditedAt: SEEDED_AT }],
  assignments: [{ id: 'a1', hospitalId: 'h1', userEditedAt: SEEDED_AT }],
  receipts: [{ id: 'r1' }, { id: 'r2', deletedAt: '2026-03-02T10:00:00.000Z' }],
  shifts: [{ id: 's1', assignmentId: 'a1' }, { id: 's2' }],
};

describe('sampleRecordsToRemove', () => {
  it('removes every sample record that nobody touched, but none that is deleted already', () => {
    expect(sampleRecordsToRemove(sample, seed)).toEqual({
      hospitals: ['h1'],
      assignments: ['a1'],
      receipts: ['r1'],
      shifts: ['s1', 's2'],
    });
  });

  // A single millisecond after the seeding is enough. A time that can't be read counts as an edit
  // too.
  it.each([
    ['edited later', '2026-03-01T10:00:00.001Z'],
    ['with an edit time that is no time', 'soon'],
    ['with an edit time that is no text', 5],
  ])('keeps a record %s and all that it leads to', (_case, userEditedAt) => {
    const shifts = [{ id: 's1', assignmentId: 'a1', userEditedAt }, { id: 's2' }];
    expect(sampleRecordsToRemove({ ...sample, shifts }, seed)).toEqual({
      receipts: ['r1'],
      shifts: ['s2'],
    });
  });

  it.each([
    ['notes of a shift', 'notes', { shifts: ['s2'] }],
    ['place of a shift', 'place', { shifts: ['s1', 's2'], assignments: ['a1'] }],
  ])('tells whether the %s are an edit of its own', (_what, part, removed) => {
    const later = '2026-03-02T10:00:00.000Z';
    const parts = {
      rest: null,
      pay: null,
      notes: null,
      place: null,
      itself: null,
      [part]: undefined,
    };
    // JSON drops the part that is undefined and keeps those that are null, so exactly one part is
    // absent from the record.
    const partsEditedAt = JSON.parse(JSON.stringify({ of: later, ...parts }));
    const shifts = [
      { id: 's1', assignmentId: 'a1', userEditedAt: later, partsEditedAt },
      { id: 's2' },
    ];
    // Only shifts and assignments are compared, as the edit is one of a shift.
    const {
      hospitals: _hospitals,
      receipts: _receipts,
      ...plan
    } = sampleRecordsToRemove({ ...sample, shifts }, seed);
    expect(plan).toEqual(removed);
  });

  it("keeps what the user's own records refer to, however deep in their fields", () => {
    // This allocation is not among the seeded ids, so it stays, and with it s1, a1 and h1.
    const allocations = [{ id: 'mine', shares: [{ target: { shiftId: 's1' } }] }];
    expect(sampleRecordsToRemove({ ...sample, allocations }, seed)).toEqual({
      receipts: ['r1'],
      shifts: ['s2'],
    });
  });
});
