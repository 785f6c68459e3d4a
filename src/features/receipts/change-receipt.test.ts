/*
 * Checks that changeReceipt edits a stored receipt and returns its id, but gives undefined and
 * stores nothing once that receipt is deleted.
 */
import { expect, test } from 'vitest';
import { receiptOf } from '@/domain/receipts/test-records';
import { useStore } from '@/store/store';
import { startFresh, state } from '@/store/test-store';
import { changeReceipt } from './change-receipt';

startFresh();

test('a tap on the closing screen of a deleted receipt does not bring it back', () => {
  useStore.setState({ receipts: [receiptOf()] });
  expect(changeReceipt('r1', { classification: 'personal' })).toBe('r1');
  expect(state().receipts).toMatchObject([{ classification: 'personal', amountCents: 1000 }]);

  state().deleteReceipt('r1');
  // The same id is used again after the delete: a save that went through would put a receipt back
  // into the list.
  expect(changeReceipt('r1', { classification: 'reimbursable' })).toBeUndefined();
  expect(state().receipts).toEqual([]);
});
