/*
 * Checks the order in which dialogs get the single slot of `dialog.ts`, without drawing any. The
 * slot is shared by both tests, so each answers its dialogs until none is left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  answerDialog,
  showDialog,
  showDialogLater,
  showLastingDialog,
  useDialogSlot,
} from './dialog';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const title = () => useDialogSlot.getState().dialog?.title;

/**
 * Presses the first button, then runs the timers, because a waiting dialog takes the freed slot
 * only in a later timer.
 */
function answer(): void {
  const { dialog } = useDialogSlot.getState();
  if (dialog) answerDialog(dialog, dialog.buttons[0]);
  vi.runAllTimers();
}

// Closing "Delete?" wakes both waiting questions, but "Deleted" opens within the press, before
// their timers run, so they wait again.
test('what can wait is asked after all else, one by one', () => {
  showDialogLater('Always?');
  showDialogLater('And this one?');
  showDialog('Delete?', undefined, [{ text: 'Yes', onPress: () => showDialog('Deleted') }]);
  vi.runAllTimers();
  expect(title()).toBe('Delete?');
  answer();
  expect(title()).toBe('Deleted');
  answer();
  expect(title()).toBe('Always?');
  answer();
  expect(title()).toBe('And this one?');
  answer();
  expect(title()).toBeUndefined();
});

test('what would be lost with its dialog makes way for no other', () => {
  showLastingDialog('The only copy', 'of a link', [{ text: 'Done' }]);
  vi.runAllTimers();
  showDialog('Connection lost');
  vi.runAllTimers();
  expect(title()).toBe('The only copy');
  answer();
  expect(title()).toBe('Connection lost');
  answer();
  expect(title()).toBeUndefined();
});
