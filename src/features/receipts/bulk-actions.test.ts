/*
 * Checks the actions on several receipts against the real store, with the dialog and toast slots
 * read directly in place of a rendered screen. Each test fills the store, takes receipt views from
 * it, runs an action and answers the dialog by the text of a button. The outcome is then read from
 * the store again, as statuses or as shares per shift.
 */
import { expect, test, vi } from 'vitest';
import { allocationOf, receiptOf, shiftOn } from '@/domain/receipts/test-records';
import type { Id } from '@/domain/values/id';
import { selectReceiptViews } from '@/store/selectors';
import { useStore } from '@/store/store';
import { startFresh, state } from '@/store/test-store';
import { answerDialog, useDialogSlot } from '@/ui/feedback/dialog';
import { useToastSlot } from '@/ui/feedback/toast';
import { autoMatch, bulkDelete, bulkDismiss, markPaid } from './bulk-actions';
import { linkWithUndo } from './matching/link-receipt';

vi.mock('@/platform/accessibility', () => import('../../../tests/accessibility'));

startFresh();

/**
 * Reads the store at the moment of the call, so call it again after a change to see new statuses.
 * The views come in the order of the selector, not of the ids given.
 */
const selected = (...ids: Id[]) => selectReceiptViews(state()).filter(({ id }) => ids.includes(id));

function press(button: string): void {
  // Without a dialog nothing happens, and a button text that isn't there passes undefined on as
  // the answer. A misspelt button therefore shows up only in the expectations that follow.
  const { dialog } = useDialogSlot.getState();
  if (dialog) {
    answerDialog(
      dialog,
      dialog.buttons.find(({ text }) => text === button),
    );
  }
}

const toast = () => useToastSlot.getState().toast;
const title = () => useDialogSlot.getState().dialog?.title;
/**
 * The shares of one receipt as pairs of shift and cents, which makes it easy to compare them
 * before and after an action.
 */
const shares = (id: Id) =>
  state()
    .allocations.filter(({ receiptId }) => receiptId === id)
    .map(({ shiftId, amountCents }) => [shiftId, amountCents]);

/** A hotel split by hand over two shifts, a dinner, a refund, and a taxi far from any work. */
function storeReceipts(): void {
  const shifts = [shiftOn('2025-03-05'), shiftOn('2025-03-06')];
  useStore.setState({
    shifts,
    receipts: [
      receiptOf({ id: 'hotel' }),
      receiptOf({ id: 'dinner', category: 'meals', amountCents: 2_000 }),
      receiptOf({ id: 'refund', amountCents: -500 }),
      receiptOf({ id: 'taxi', category: 'ground', date: '2025-06-01' }),
    ],
    allocations: shifts.map(({ id }) => allocationOf({ id, receiptId: 'hotel', shiftId: id })),
  });
}

test('only what is unmatched is matched, and what was split by hand stays so', () => {
  storeReceipts();
  const split = shares('hotel');
  autoMatch(selected('hotel', 'dinner', 'refund', 'taxi'));
  // The hotel already has its shares and isn't counted, which leaves dinner, refund and taxi as
  // the 3. Only the dinner finds a shift.
  expect(title()).toBe('Linked 1 of 3');
  press('OK');
  expect(shares('dinner')).toEqual([['s2025-03-05', 2_000]]);
  expect(shares('hotel')).toEqual(split);

  // Both have shares by now, so no unmatched receipt is left and the action ends before it writes
  // anything.
  autoMatch(selected('hotel', 'dinner'));
  expect(title()).toBe('Nothing to match');
});

test('dismissing leaves out what has its shift, and can be undone', () => {
  storeReceipts();
  bulkDismiss(selected('hotel', 'dinner', 'taxi'));
  expect(title()).toBe('2 receipts dismissed');
  // Sorted because the order of the views is not what is tested. The hotel stays matched, which is
  // why the title counts 2 of the 3 selected.
  expect(
    selected('hotel', 'dinner', 'taxi')
      .map(({ status }) => status)
      .sort(),
  ).toEqual(['dismissed', 'dismissed', 'matched']);
  press('Undo');
  expect(selected('dinner', 'taxi').map(({ status }) => status)).toEqual([
    'unmatched',
    'unmatched',
  ]);
  bulkDismiss(selected('hotel'));
  expect(title()).toBe('Nothing to dismiss');
});

test('an earlier link can no longer be undone once its receipt is marked as paid', () => {
  storeReceipts();
  linkWithUndo(receiptOf({ id: 'dinner' }), 's2025-03-05', 'Alder');
  expect(toast()?.action?.label).toBe('Undo');
  markPaid(selected('dinner'));
  expect(toast()).toBeNull();
});

test('deleted receipts come back with their photos and shares', () => {
  storeReceipts();
  const imageUri = 'photos/dinner.jpg';
  // The photo is added to the stored dinner first, so that the undo has more than the bare record
  // to bring back.
  useStore.setState({
    receipts: state().receipts.map((one) => (one.id === 'dinner' ? { ...one, imageUri } : one)),
  });
  linkWithUndo(receiptOf({ id: 'dinner', amountCents: 2_000 }), 's2025-03-05', 'Alder');
  const before = [shares('hotel'), shares('dinner')];
  bulkDelete(selected('hotel', 'dinner'), () => undefined);
  press('Delete');
  expect(toast()?.message).toBe('2 receipts deleted');
  expect([shares('hotel'), shares('dinner')]).toEqual([[], []]);

  toast()?.action?.onPress();
  expect(selected('dinner')).toMatchObject([{ imageUri, status: 'matched' }]);
  expect([shares('hotel'), shares('dinner')]).toEqual(before);
});

test('however many receipts change, the screens look at the new lists once', () => {
  storeReceipts();
  // Without its shares the hotel is unmatched as well, so both selected receipts get linked.
  useStore.setState({ allocations: [] });
  const changed = vi.fn();
  const unsubscribe = useStore.subscribe(changed);
  autoMatch(selected('hotel', 'dinner'));
  expect(title()).toBe('Linked 2 of 2');
  // Two receipts are linked in one write to the store. A write per receipt would make this 2.
  expect(changed).toHaveBeenCalledTimes(1);
  bulkDelete(selected('hotel', 'dinner', 'taxi'), () => undefined);
  press('Delete');
  expect(state().receipts.map(({ id }) => id)).toEqual(['refund']);
  expect(state().allocations).toEqual([]);
  // The count goes on from the matching above: one write for that, and one for deleting three
  // receipts along with their shares.
  expect(changed).toHaveBeenCalledTimes(2);
  unsubscribe();
});
