/*
 * Drives the store through saving and deleting CME activities, and checks what becomes of the fee
 * receipt that goes with them. The tests vary one course by spreading it, and pass the returned id
 * back in to edit the stored activity instead of adding another.
 */
import { expect, test } from 'vitest';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';
import type { CmeActivityFields } from './cme';

startFresh();

const course: CmeActivityFields = {
  title: 'Airway course',
  completedOn: '2026-02-10',
  credits: 8,
  category: 'ama_pra_1',
  topics: [],
  feeCents: 45_000,
  addFeeReceipt: true,
};

test('an activity gets one receipt for its fee, which outlives it', () => {
  const id = state().saveCmeActivity(course);
  // The stored activity already points to a receipt that exists, so none is added, though
  // addFeeReceipt is still true.
  state().saveCmeActivity({ ...course, id, notes: 'Edited' });
  expect(state().receipts).toMatchObject([
    {
      merchant: 'Airway course',
      amountCents: 45_000,
      classification: 'tax_deductible',
      dismissedAt: NOW,
    },
  ]);
  const receiptId = state().receipts[0]?.id;
  expect(state().cmeActivities).toMatchObject([{ id, receiptId, notes: 'Edited' }]);

  setClock(LATER);
  state().deleteCmeActivity(id);
  expect(state().cmeActivities).toEqual([]);
  expect(state().receipts).toHaveLength(1);
  expect(state().deletedRecords.cmeActivities).toMatchObject([{ id, deletedAt: LATER }]);
});

test('an activity without a fee gets no receipt, nor does one whose user wants none', () => {
  state().saveCmeActivity({ ...course, feeCents: 0 });
  state().saveCmeActivity({ ...course, addFeeReceipt: false });
  expect(state().receipts).toEqual([]);
});

test('a deleted receipt is made anew if the user wants one, and else may come back', () => {
  const id = state().saveCmeActivity(course);
  const first = state().receipts[0]!.id;
  state().deleteReceipt(first);
  // Without a wish for a new receipt, the activity keeps the deleted one's id, so the link holds
  // again should that receipt return.
  state().saveCmeActivity({ ...course, id, addFeeReceipt: false });
  expect(state().receipts).toEqual([]);
  expect(state().cmeActivities).toMatchObject([{ receiptId: first }]);

  // The remembered id finds no receipt now, so a new one is made and its id replaces the old.
  state().saveCmeActivity({ ...course, id });
  expect(state().receipts).toHaveLength(1);
  expect(state().cmeActivities).toMatchObject([{ receiptId: state().receipts[0]!.id }]);
});
