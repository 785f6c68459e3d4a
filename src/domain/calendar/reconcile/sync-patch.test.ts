/*
 * Pins down what a sync and an acceptance must leave alone. The first group lays patches over
 * `stored` with `applySyncPatch`, where unknown or doubled records add nothing and the user's
 * later changes stay. The second gives candidates and the existing shifts to `shiftsToAccept`,
 * which must not make a second shift for an event that has one, even a deleted one.
 */
import { describe, expect, it } from 'vitest';
import { shiftsToAccept } from './accepted-shifts';
import { applySyncPatch, type SyncedCollections } from './sync-patch';
import type { SyncPatch } from './sync-records';
import { candidateOf, eventOf, NOW, shiftOf } from './test-records';

const event = eventOf();
const shift = shiftOf(event);
const stored: SyncedCollections = {
  shifts: [shift],
  candidates: [],
  changedShiftIds: [shift.id],
  calendarMirror: [],
};
const nothing: SyncPatch = {
  newCandidates: [],
  updatedCandidates: [],
  updatedShifts: [],
  notices: [],
};

describe('the patch of a sync', () => {
  it('creates no record by an update and adds none twice', () => {
    // Each entry is idle for its own reason: the updated shift isn't stored, the added one has a
    // stored id, and `changedShiftIds` already lists the notice's shift.
    const patch: SyncPatch = {
      ...nothing,
      updatedShifts: [shiftOf(eventOf({ externalId: 'gone' }))],
      autoAddedShifts: [{ ...shift, title: 'Again' }],
      notices: [{ shiftId: shift.id, kind: 'moved', hasLinkedReceipts: false }],
    };
    expect(applySyncPatch(stored, patch)).toEqual(stored);
  });

  it('undoes nothing that the user did while the sync was fetching', () => {
    const later = '2025-03-01T11:59:00.000Z';
    const deleted = { ...shift, deletedAt: later };
    const edited = { ...shift, title: 'Mine', userEditedAt: later };
    const candidate = candidateOf(event, { status: 'accepted' });
    const patch: SyncPatch = {
      ...nothing,
      updatedShifts: [{ ...shift, title: 'Moved', sourceState: 'cancelled' }],
      updatedCandidates: [{ ...candidate, status: 'removed' }],
    };
    const after = (one: typeof shift) =>
      applySyncPatch({ ...stored, shifts: [one], candidates: [candidate] }, patch);
    expect(after(deleted).shifts).toEqual([deleted]);
    // An edit guards the title but not the state: `Moved` is dropped, while the cancellation still
    // arrives.
    expect(after(edited).shifts).toEqual([{ ...edited, sourceState: 'cancelled' }]);
    expect(after(shift).candidates).toEqual([candidate]);
  });
});

describe('accepting candidates', () => {
  const candidate = candidateOf(event);

  it('makes one shift of an event in two calendars', () => {
    const copy = candidateOf({ ...event, calendarId: 'home' });
    expect(shiftsToAccept([candidate, copy], [], NOW)).toMatchObject([
      { id: 'shift_google_g1', sourceLinks: ['google:home:g1', 'google:work:g1'] },
    ]);
  });

  it('makes no second shift, not even of a deleted one', () => {
    expect(shiftsToAccept([candidate], [{ ...shift, deletedAt: NOW }], NOW)).toEqual([]);
    // The shift keeps the id `shift_google_g1` though it now follows `g2`, so comparing ids alone
    // would let a second shift through.
    const followed = { ...shift, externalId: 'g2' };
    const target = candidateOf(eventOf({ externalId: 'g2' }));
    expect(shiftsToAccept([target], [followed], NOW)).toEqual([]);
  });

  it('makes a new shift of an event that came back after its shift had followed another', () => {
    // No shift follows `g1` any more, but its old id is still taken, hence the suffix `_2`.
    const followed = { ...shift, externalId: 'g2' };
    expect(shiftsToAccept([candidate], [followed], NOW)).toMatchObject([
      { id: 'shift_google_g1_2', externalId: 'g1' },
    ]);
  });
});
