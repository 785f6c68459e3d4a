/*
 * Runs linkWithUndo against the real store, dialog slot and toast slot, to show when linking leads
 * to a question about a merchant rule. Each test seeds and links through linkTwo, then moves a
 * fake clock past the time for undoing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { receiptOf, shiftOn } from '@/domain/receipts/test-records';
import { useStore } from '@/store/store';
import { NOW, startFresh, state } from '@/store/test-store';
import { answerDialog, showDialog, useDialogSlot } from '@/ui/feedback/dialog';
import { useToastSlot } from '@/ui/feedback/toast';
import { linkWithUndo } from './link-receipt';

vi.mock('@/platform/accessibility', () => import('../../../../tests/accessibility'));

startFresh();
// Must come before linkTwo, so that the timers it starts are on the clock that the tests move.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const dialog = () => useDialogSlot.getState().dialog;
const close = () => {
  const open = dialog();
  if (open) answerDialog(open, undefined);
};

/** Links two rides filed as meals, where all others are filed as rides: that is a habit. */
function linkTwo(): void {
  const shift = shiftOn('2025-03-05', { hospitalId: 'h1' });
  const receipts = ['r1', 'r2'].map((id) => receiptOf({ id, merchant: 'Uber', category: 'meals' }));
  const merchantRules = [{ merchantKey: 'uber', category: 'ground' as const, updatedAt: NOW }];
  const hospitals = [{ id: 'h1', name: 'Alder', createdAt: NOW, updatedAt: NOW }];
  useStore.setState({ shifts: [shift], receipts, merchantRules, hospitals });
  for (const receipt of receipts) linkWithUndo(receipt, shift.id, 'ED day');
}

test('a link that stands may lead to a rule, once nothing else is asked', () => {
  linkTwo();
  // Nothing is asked at 4.9 seconds. At 5.9 the other dialog still holds its place, and the
  // question follows within 0.1 seconds of its closing.
  vi.advanceTimersByTime(4_900);
  expect(dialog()).toBeNull();
  showDialog('Delete receipt?');
  vi.advanceTimersByTime(1_000);
  expect(dialog()?.title).toBe('Delete receipt?');
  close();
  vi.advanceTimersByTime(100);
  expect(dialog()?.title).toBe('Always treat Uber as Meals at Alder?');
  close();
});

test('a link that was undone leads to none', () => {
  linkTwo();
  // The toast is that of the last link, so this takes back r2 alone.
  useToastSlot.getState().toast?.action?.onPress();
  vi.advanceTimersByTime(20_000);
  expect(dialog()).toBeNull();
  // The length of the array is compared too, so r2 has no allocation left.
  expect(state().allocations).toMatchObject([{ receiptId: 'r1' }]);
});
