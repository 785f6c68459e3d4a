/*
 * Applies hand-made patches to a small stored state and looks at what remains. The cases cover
 * records that are unknown or already stored, decisions made while a sync was running, and
 * refusals that follow an event to its new id. In each, the stored record and the update differ in
 * just the fields that decide which of them wins.
 */
import { describe, expect, it } from 'vitest';
import { applySyncPatch, type SyncedCollections } from './sync-patch';
import type { SyncPatch } from './sync-records';
import { candidateOf, eventOf, shiftOf } from './test-world/records';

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
    const patch: SyncPatch = {
      ...nothing,
      updatedShifts: [shiftOf(eventOf({ externalId: 'gone' }))],
      autoAddedShifts: [{ ...shift, title: 'Again' }],
      notices: [{ shiftId: shift.id, kind: 'moved', hasLinkedReceipts: false }],
    };
    // The notice names an id that is already listed, so even changedShiftIds stays the same.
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
    // A deleted shift doesn't take over the cancellation either.
    expect(after(deleted).shifts).toEqual([deleted]);
    // The edit time differs from the update's, so the title stays and only the cancellation comes
    // through.
    expect(after(edited).shifts).toEqual([{ ...edited, sourceState: 'cancelled' }]);
    expect(after(shift).candidates).toEqual([candidate]);
  });

  it('takes what the user refused along to the event that theirs goes on as', () => {
    const deleted = { ...shift, deletedAt: '2025-02-20T00:00:00.000Z' };
    const ignored = candidateOf(event, { status: 'ignored', ignoredBy: 'user' });
    const patch: SyncPatch = {
      ...nothing,
      updatedShifts: [{ ...deleted, externalId: 'g2' }],
      updatedCandidates: [{ ...ignored, event: { ...event, externalId: 'g2' } }],
    };
    // Here deletedAt and the status are equal on both sides, so nothing was decided meanwhile and
    // the updates are taken whole.
    const after = applySyncPatch({ ...stored, shifts: [deleted], candidates: [ignored] }, patch);
    expect(after).toMatchObject({
      shifts: patch.updatedShifts,
      candidates: patch.updatedCandidates,
    });
  });
});
