/*
 * Follows an offer from its entry through acceptance to the assignment, hospital and three draft
 * shifts that come of it. Every step runs through the actions of the real store, on a clock set by
 * hand. Later tests edit or delete those records, accept the offer again, or merge the states of
 * two phones, to show that the same work is never counted twice and that the user's corrections
 * last.
 */
import { expect, test } from 'vitest';
import { toBackupState } from '@/domain/backup/backup-state';
import { syncMergeSnapshots } from '@/domain/merging/sync-merge';
import { withReimbursedCategories } from '@/domain/receipts/classification';
import { listOf } from '@/domain/values/snapshot';
import { useStore } from '../../store';
import { hotel, LATER, NOW, setClock, startFresh, state } from '../../test-store';
import { offer as directOffer } from '../../test-world/two-phones';
import type { OfferFields } from './offers';

startFresh();

const offer: OfferFields = { ...directOffer, agency: 'Acme' };

test('an offer that the user entered raises no notice, and saving it keeps its status', () => {
  const id = state().saveOffer(offer);
  expect(id).toMatch(/^offer_/);
  state().setOfferStatus(id, 'declined');
  setClock(LATER);
  // This save carries no status. It has to come from the stored offer, or the declined offer would
  // fall back to `open`.
  state().saveOffer({ ...offer, id, rateCents: 26_000 });
  expect(state().offers).toMatchObject([
    { id, status: 'declined', rateCents: 26_000, createdAt: NOW, userEditedAt: LATER },
  ]);
  // Only the first save came without an id, so the key is there once.
  expect(state().notificationSuppressedKeys).toEqual([`offer_received:${id}`]);

  state().deleteOffer(id);
  // Later than the last edit, though it is the same moment.
  expect(state().deletedRecords.offers).toMatchObject([
    { id, deletedAt: LATER.replace('000Z', '001Z') },
  ]);
});

test('an accepted offer becomes an assignment with draft shifts, once', () => {
  // The odd capitals must not keep acceptance from finding this hospital: there is still one
  // afterwards.
  const hospitalId = state().saveHospital({ name: 'HARBOUR hospital' });
  const id = state().saveOffer(offer);
  const assignmentId = state().acceptOffer(id);
  // The second call finds the assignment that the offer already names and returns its id before
  // anything is saved.
  expect(state().acceptOffer(id)).toBe(assignmentId);
  expect(state().acceptOffer('unknown')).toBeUndefined();
  expect(state().hospitals).toHaveLength(1);
  expect(state().assignments).toMatchObject([{ id: assignmentId, hospitalId, status: 'active' }]);
  expect(state().shifts).toMatchObject([1, 2, 3].map(() => ({ assignmentId, hospitalId })));
  expect(state().offers).toMatchObject([{ status: 'accepted', assignmentId }]);

  // A deleted assignment comes back when another phone has edited it since.
  state().setOfferStatus(id, 'declined');
  state().setOfferStatus(id, 'open');
  // A change of status leaves `assignmentId` in place. Through it the next acceptance finds the
  // earlier assignment, sets only the status, and adds no drafts to the three.
  expect(state().offers).toMatchObject([{ status: 'open', assignmentId }]);
  expect(state().acceptOffer(id)).toBe(assignmentId);
  expect(state().offers).toMatchObject([{ status: 'accepted', assignmentId }]);
  expect(state().shifts).toHaveLength(3);
});

test('a hospital known by its name alone learns from an offer where it lies', () => {
  const named = state().saveHospital({ name: 'Harbour Hospital', agency: 'Blue' });
  state().acceptOffer(state().saveOffer({ ...offer, location: 'Portland', state: 'ME' }));
  expect(state().hospitals).toMatchObject([
    { id: named, agency: 'Blue', location: 'Portland', state: 'ME' },
  ]);
  // Without a town the offer still fits by name and state, and must not wipe out the town learned
  // before.
  state().acceptOffer(state().saveOffer({ ...offer, location: undefined, state: 'ME' }));
  expect(state().hospitals).toMatchObject([{ id: named, location: 'Portland', state: 'ME' }]);
});

test('work at a hospital stays where it was when one of its name elsewhere makes an offer', () => {
  const hospitalId = state().saveHospital({ name: 'Harbour Hospital' });
  const hours = { start: '2026-02-10T13:00:00.000Z', end: '2026-02-11T01:00:00.000Z' };
  const location = 'Harbour Hospital, Salem, OR';
  // The hospital's record has no state, but this shift places it in Oregon. Filling in Maine from
  // the offer would move work already done there, so the offer gets a second hospital.
  state().saveShift({ title: 'ED', source: 'manual', hospitalId, location, ...hours });
  state().acceptOffer(state().saveOffer({ ...offer, location: 'Portland', state: 'ME' }));
  expect(state().hospitals).toMatchObject([{ id: hospitalId }, { state: 'ME' }]);
  expect(state().hospitals[0]).not.toHaveProperty('state');
});

test('what was corrected outlives its assignment, and is among the shifts of the next one', () => {
  const id = state().saveOffer(offer);
  const standing = () => state().shifts.filter(({ deletedAt }) => !deletedAt);
  const first = state().acceptOffer(id)!;
  const [, second] = state().shifts;
  setClock(LATER);
  // The new start makes this shift the user's own. Deleting the assignment then removes the two
  // untouched drafts and only unlinks this one.
  const corrected = state().saveShift({ ...second!, start: '2026-04-05T13:00:00.000Z' });
  state().deleteAssignment(first);
  expect(standing()).toMatchObject([{ id: corrected }]);
  expect(standing()[0]).not.toHaveProperty('assignmentId');

  const again = state().acceptOffer(id);
  // `acceptedIds` builds on the offer's `assignmentId` where there is one, and skips ids in use,
  // so that a deleted record does not come back under its old id.
  expect(again).not.toBe(first);
  // The corrected shift counts as one of the three, so only two new drafts join it.
  expect(standing()).toMatchObject([1, 2, 3].map(() => ({ assignmentId: again })));
  expect(standing()[0]).toMatchObject({ id: corrected, start: '2026-04-05T13:00:00.000Z' });
});

test('a draft with a receipt stays where it is when the assignment ends earlier', () => {
  state().acceptOffer(state().saveOffer(offer));
  const [first, second, third] = state().shifts;
  const receiptId = state().saveReceipt(hotel);
  // Money is now tied to the first draft, so planning the assignment anew may not replace it.
  state().setAllocations(receiptId, [{ shiftId: first!.id, amountCents: hotel.amountCents }]);
  setClock(LATER);
  const [assignment] = state().assignments;
  state().saveAssignment({ ...assignment!, endDate: '2026-04-05' });
  // Compared whole: even a new `updatedAt` on the first two would fail. The third stays in the
  // list, marked as deleted.
  expect(state().shifts).toEqual([first, second, { ...third, deletedAt: LATER, updatedAt: LATER }]);
});

test('an offer that two phones accept before they sync becomes one assignment', () => {
  state().saveOffer(offer);
  const before = state();
  const accepted = [NOW, LATER].map((now) => {
    setClock(now);
    // `true` replaces the whole state instead of merging into it, so the second round knows
    // nothing of the first, like a phone that has not synced.
    useStore.setState(before, true);
    state().acceptOffer(before.offers[0]!.id);
    return toBackupState(state());
  });
  const { assignments, hospitals, shifts } = syncMergeSnapshots(accepted[0]!, accepted[1]!);
  // The ids come from the offer: its id with `-hospital`, with `-assignment`, and with the start
  // of each shift in milliseconds. Both phones therefore bring the same five ids, and the merge
  // gives 1, 1 and 3 records, not 2, 2 and 6.
  expect([assignments, hospitals, shifts].map((records) => listOf(records).length)).toEqual([
    1, 1, 3,
  ]);
});

test('accepting an offer again on a phone that has not synced keeps what was corrected', () => {
  const offerId = state().saveOffer(offer);
  const before = state();
  const assignmentId = state().acceptOffer(offerId);
  const [assignment] = state().assignments;
  const [hospital] = state().hospitals;
  const [first, second] = state().shifts;
  setClock('2026-03-02T16:00:01.000Z');
  state().saveAssignment({ ...assignment!, pay: { rateCents: 31_000, unit: 'hour' } });
  state().saveHospital({ ...hospital!, name: 'Harbor Hospital' });
  state().saveShift({ ...first!, notes: 'Gate 4' });
  state().deleteShift(second!.id);
  const corrected = toBackupState(state());

  // Back to the moment before acceptance: this phone makes the same records afresh, without the
  // corrections.
  useStore.setState(before, true);
  setClock(LATER);
  expect(state().acceptOffer(offerId)).toBe(assignmentId);
  const accepted = toBackupState(state());
  // Merged both ways round, since the outcome may not depend on which phone does it.
  for (const [own, other] of [
    [corrected, accepted],
    [accepted, corrected],
  ] as const) {
    const merged = syncMergeSnapshots(own, other);
    expect(merged.assignments).toMatchObject([{ pay: { rateCents: 31_000 } }]);
    expect(merged.hospitals).toMatchObject([{ name: 'Harbor Hospital' }]);
    // The second shift stays deleted although the other phone has just drafted it under the same
    // id. The empty object asks nothing of the third.
    const shifts = [{ notes: 'Gate 4' }, { deletedAt: expect.any(String) }, {}];
    expect(merged.shifts).toMatchObject(shifts);
  }
});

test('a shift that already stands in the calendar is not paid twice', () => {
  const hospitalId = state().saveHospital({ name: 'Harbour Hospital' });
  // Same hospital and hours as one of the offer's shifts, so it should join the assignment in
  // place of a draft.
  const planned = state().saveShift({
    title: 'Harbour Hospital',
    start: '2026-04-01T12:00:00.000Z',
    end: '2026-04-02T00:00:00.000Z',
    source: 'google',
    hospitalId,
  });
  // It says nothing of where it is worked, and may be another job.
  const other = state().saveShift({
    title: 'Day shift',
    start: '2026-04-02T12:00:00.000Z',
    end: '2026-04-03T00:00:00.000Z',
    source: 'google',
  });
  const assignmentId = state().acceptOffer(state().saveOffer(offer));
  const shifts = state().shifts.filter(({ id }) => id !== other);
  expect(state().shifts.find(({ id }) => id === other)).not.toHaveProperty('assignmentId');
  // The planned shift and two new drafts make three.
  expect(shifts.map((shift) => shift.assignmentId)).toEqual([1, 2, 3].map(() => assignmentId));
  expect(shifts.filter(({ start }) => start.startsWith('2026-04-01'))).toMatchObject([
    { id: planned },
  ]);
});

test('an accepted offer goes on claiming what was usual then', () => {
  const assignmentId = state().acceptOffer(state().saveOffer(offer));
  const [shift] = state().shifts;
  // Changed only after acceptance. The receipt still counts as reimbursable, because the
  // assignment carries rules of its own from when the offer was accepted.
  state().setGlobalRules(withReimbursedCategories(state().globalRules, []));
  const id = state().saveReceipt(hotel);
  state().setAllocations(id, [{ shiftId: shift!.id, amountCents: hotel.amountCents }]);
  expect(state().receipts).toMatchObject([{ classification: 'reimbursable' }]);

  // Another hospital of the same assignment changes nothing about it.
  const [assignment] = state().assignments;
  state().saveAssignment({ ...assignment!, hospitalId: state().saveHospital({ name: 'Birch' }) });
  expect(state().assignments).toMatchObject([{ id: assignmentId, rules: assignment!.rules }]);
});
