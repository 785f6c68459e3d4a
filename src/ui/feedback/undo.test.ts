/*
 * Exercises undo and toasts together against the real store, with only the accessibility layer
 * replaced, and checks when a change is committed, taken back or left alone. Each case applies a
 * change, moves the fake clock, and reads the toast, the stored records and the spoken texts. The
 * toast slot and the pending undo live in module variables that outlast a test, so the hooks
 * around each case have to empty them. The exact milliseconds matter: most cases stop one short of
 * a limit and then step over it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { appActivity } from '@/platform/app-activity';
import { useStore } from '@/store/store';
import { setOverlaysHidden } from './overlays';
import { hideToast, showToast, toastDuration, useToastSlot } from './toast';
import { runUndoable, settleUndo } from './undo';

/**
 * Hoisted because `vi.mock` runs before the imports, and `toast.ts` already asks for the screen
 * reader while it loads. An ordinary constant wouldn't exist yet.
 */
const phone = vi.hoisted(() => ({
  said: [] as string[],
  setScreenReader: (_on: boolean) => {},
  isByKeyboard: false,
}));

vi.mock('@/platform/accessibility', () => ({
  accessibility: {
    announce: (text: string) => phone.said.push(text),
    isByKeyboard: () => phone.isByKeyboard,
    screenReader: {
      current: async () => false,
      // Keeps the listener that `toast.ts` registers at load, so `phone.setScreenReader(true)`
      // changes its setting as a real notice would.
      subscribe(listener: (on: boolean) => void) {
        phone.setScreenReader = listener;
        return () => {};
      },
    },
  },
}));

const allocation = (id: string, amountCents: number) => ({
  id,
  receiptId: 'receipt',
  shiftId: 'shift',
  amountCents,
  createdAt: '2025-03-01T08:00:00.000Z',
});

const toast = () => useToastSlot.getState().toast;
const ids = () => useStore.getState().allocations.map(({ id }) => id);
const add = (id: string) =>
  useStore.setState((state) => ({ allocations: [...state.allocations, allocation(id, 100)] }));

beforeEach(() => {
  // The fake clock moves `Date` along with the timers, which the cases that compare the stamps of
  // records depend on.
  vi.useFakeTimers();
  useStore.setState({ allocations: [] });
  phone.said.length = 0;
});

afterEach(() => {
  // Lets the toast end and a pending undo settle. Left over, it would be committed by the first
  // `runUndoable` of the next test.
  vi.runAllTimers();
  phone.setScreenReader(false);
});

it('commits a change when the time to undo it is over', () => {
  const commit = vi.fn();
  runUndoable({ message: 'Receipt linked', apply: () => add('a'), commit });
  // The message has no full stop, so one is put in before the action is named. A toast without an
  // action is read as it stands.
  expect(phone.said).toEqual(['Receipt linked. Undo available.']);

  // The limit here is the 5,000 ms of the undo itself. The toast alone would stay for 10,000, as
  // it has an action, but `settleUndo` hides it when it commits.
  vi.advanceTimersByTime(4_999);
  expect(toast()?.message).toBe('Receipt linked');
  expect(commit).not.toHaveBeenCalled();

  vi.advanceTimersByTime(1);
  expect(toast()).toBeNull();
  expect(commit).toHaveBeenCalledOnce();
  expect(ids()).toEqual(['a']);
});

it('takes back only the last change, once, and never commits it', () => {
  const commits: string[] = [];
  const onUndo = vi.fn();
  runUndoable({ message: 'One', apply: () => add('a'), commit: () => commits.push('a') });
  runUndoable({ message: 'Two', apply: () => add('b'), commit: () => commits.push('b'), onUndo });
  // The second change settles the first before it is applied, so "a" is committed at once, without
  // any time passing.
  expect(commits).toEqual(['a']);

  // Added after the change that gets undone. It must survive, so the revert can't simply put back
  // the whole list from before "b".
  add('c');
  const undo = toast()?.action?.onPress;
  undo?.();
  // The first press has cleared `pending`, so this one finds no matching toast id and returns
  // before it reverts or calls `onUndo` again.
  undo?.();
  vi.runAllTimers();

  expect(ids()).toEqual(['a', 'c']);
  expect(onUndo).toHaveBeenCalledOnce();
  expect(commits).toEqual(['a']);
  expect(phone.said.at(-1)).toBe('Undone');
});

it('lets a change stand before the next one, which nothing offers to undo', () => {
  const commit = vi.fn();
  runUndoable({ message: 'Receipt linked', apply: () => add('a'), commit });
  // Held from before the settling, like a press that arrives too late. It must not touch a change
  // that has been committed.
  const undo = toast()?.action?.onPress;
  settleUndo();
  expect(commit).toHaveBeenCalledOnce();
  expect(toast()).toBeNull();
  undo?.();
  expect(ids()).toEqual(['a']);
});

it('brings a deleted receipt back, newer than the deletion that other phones may hold', () => {
  const { saveReceipt, deleteReceipts } = useStore.getState();
  const receipt = { merchant: 'Hotel', amountCents: 18_900, date: '2025-03-01' } as const;
  const id = saveReceipt({ ...receipt, category: 'lodging', source: 'manual' });
  // Sets the saving, the deletion and the undo one second apart, so that their stamps can be told
  // from each other.
  vi.advanceTimersByTime(1_000);
  runUndoable({ message: 'Receipt deleted', apply: () => deleteReceipts([id]) });
  const deletedAt = useStore.getState().deletedRecords.receipts?.[0]?.deletedAt;
  expect(useStore.getState().receipts).toEqual([]);

  vi.advanceTimersByTime(1_000);
  toast()?.action?.onPress();
  const { receipts } = useStore.getState();
  expect(receipts).toMatchObject([{ id, ...receipt }]);
  // The receipt comes back with the time of the undo, not its old stamp: saved at 0 ms, deleted at
  // 1,000, restored at 2,000. With its old stamp it would be older than its own deletion.
  expect(Date.parse(receipts[0]?.updatedAt ?? '')).toBe(Date.parse(String(deletedAt)) + 1_000);
});

it('takes a match back: the deposit is free, and its invoice is open', () => {
  const { saveAssignment, saveInvoice, importDeposits, confirmDeposit } = useStore.getState();
  const dates = { startDate: '2025-03-01', endDate: '2025-03-31' };
  const assignmentId = saveAssignment({ hospitalId: 'h', title: 'A', status: 'active', ...dates });
  const invoice = { amountCents: 100_000, sentOn: '2025-03-08', dueOn: '2025-04-07' };
  const invoiceId = saveInvoice(assignmentId, invoice);
  const importedAt = '2025-04-01T08:00:00.000Z';
  const credit = { date: '2025-04-01', description: 'ACH', amountCents: 100_000 };
  const deposit = { id: 'd', importedAt, ...credit };
  importDeposits([deposit]);
  runUndoable({
    message: 'Matched to 1 invoice',
    apply: () => confirmDeposit('d', [{ assignmentId, invoiceId, amountCents: 100_000 }], false),
  });
  expect(useStore.getState().assignments[0]?.invoices).toMatchObject([{ paidOn: '2025-04-01' }]);

  // Saved between the match and the undo: taking the match back must leave this invoice in the
  // list.
  const later = saveInvoice(assignmentId, invoice);
  vi.advanceTimersByTime(1_000);
  toast()?.action?.onPress();
  const { assignments, deposits } = useStore.getState();
  const undoneAt = assignments[0]?.userEditedAt;
  // Has to be present, but its value isn't pinned.
  const partsEditedAt = expect.anything();
  // `toEqual` compares the whole deposit, so anything left of the match would fail here.
  expect(deposits).toEqual([{ ...deposit, userEditedAt: undoneAt, partsEditedAt }]);
  expect(assignments[0]?.invoices).toMatchObject([
    { id: invoiceId, savedAt: undoneAt },
    { id: later },
  ]);
  // Checked by itself, since `toMatchObject` above would let a leftover `paidOn` pass.
  expect(assignments[0]?.invoices?.[0]).not.toHaveProperty('paidOn');
});

it('brings back the trip of a business drive as it was edited, and the decision with it', () => {
  const { addDetectedDrives, classifyDrive, unclassifyDrive, saveTrip } = useStore.getState();
  const place = { lat: 46.8, lng: -92.1 };
  const [start, end] = ['2025-03-01T08:00:00.000Z', '2025-03-01T08:20:00.000Z'];
  addDetectedDrives(['a', 'b'].map((id) => ({ id, start, end, from: place, to: place, miles: 9 })));
  classifyDrive('a', 'business');
  const [trip] = useStore.getState().trips;
  // Edits the trip after the drive was classified. Undo has to bring back this version; a trip
  // made afresh from the drive would lack the notes and the round trip.
  saveTrip({ ...trip!, roundTrip: true, notes: 'Through the snow' });

  vi.advanceTimersByTime(1_000);
  runUndoable({ message: 'Back in drives to review', apply: () => unclassifyDrive('a') });
  expect(useStore.getState()).toMatchObject({ trips: [], driveConfirmations: [] });
  // A decision made while Undo is on offer. It stays, and the restored one for "a" comes after it
  // in the list.
  classifyDrive('b', 'personal');

  vi.advanceTimersByTime(1_000);
  toast()?.action?.onPress();
  const { trips, driveConfirmations } = useStore.getState();
  expect(trips).toMatchObject([{ id: trip!.id, roundTrip: true, notes: 'Through the snow' }]);
  expect(driveConfirmations).toMatchObject([
    { driveId: 'b', classification: 'personal' },
    { driveId: 'a', classification: 'business' },
  ]);
});

it('still commits in time when another toast has taken the place of Undo', () => {
  const commit = vi.fn();
  runUndoable({ message: 'Removed', apply: () => add('a'), commit });
  // 4,000 and 1,000 ms make up the 5,000 of the undo, whose timer runs apart from the toast's.
  // When it settles, it hides by its own toast id, so "Synced" stays.
  vi.advanceTimersByTime(4_000);
  showToast('Synced');
  vi.advanceTimersByTime(1_000);
  expect(commit).toHaveBeenCalledOnce();
  expect(toast()?.message).toBe('Synced');
});

it('leaves nothing to undo when the change fails', () => {
  // The error leaves `runUndoable` before `offerUndo` is reached, so neither a toast nor a pending
  // undo comes about.
  const fail = () => {
    throw new Error('no');
  };
  expect(() => runUndoable({ message: 'Removed', apply: fail })).toThrow('no');
  expect(toast()).toBeNull();
});

// 5,000 ms for a plain toast and 10,000 with an action, each times 3 for a screen reader.
it.each([
  ['a plain toast', false, false, 5_000],
  ['a toast with an action', true, false, 10_000],
  ['a plain toast, read aloud', false, true, 15_000],
  ['a toast with an action, read aloud', true, true, 30_000],
])('ends %s by itself', (_, withAction, readAloud, milliseconds) => {
  phone.setScreenReader(readAloud);
  showToast('Done', withAction ? { label: 'Open', onPress: () => {} } : undefined);
  vi.advanceTimersByTime(milliseconds - 1);
  expect(toast()).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(toast()).toBeNull();
});

it.each([
  ['while a screen reader is on', (on: boolean) => phone.setScreenReader(on)],
  ['after a press from a keyboard', (on: boolean) => void (phone.isByKeyboard = on)],
])('gives more time to undo %s', (_when, turn) => {
  turn(true);
  const commit = vi.fn();
  runUndoable({ message: 'Removed', apply: () => add('a'), commit });
  // Switched off again at once: the time is fixed when the undo is offered, so it stays 3 × 5,000
  // = 15,000 ms.
  turn(false);
  vi.advanceTimersByTime(14_999);
  expect(commit).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(commit).toHaveBeenCalledOnce();
});

it("never hides somebody else's later toast", () => {
  const first = showToast('First');
  vi.advanceTimersByTime(4_000);
  showToast('Second');
  hideToast(first);
  // This reaches 8,000 ms, past the 5,000 at which "First" would have ended and short of the 9,000
  // at which "Second" ends. A timer left over from "First" would show up here.
  vi.advanceTimersByTime(toastDuration(4_000));
  expect(toast()?.message).toBe('Second');
  hideToast();
  expect(toast()).toBeNull();
});

it('keeps a toast that the app lock covers until it has been seen', () => {
  showToast('Synced');
  setOverlaysHidden(true);
  // Time under the lock doesn't count, so the toast still has its full 5,000 ms afterwards.
  vi.advanceTimersByTime(60_000);
  expect(toast()?.message).toBe('Synced');
  setOverlaysHidden(false);
  vi.advanceTimersByTime(4_999);
  expect(toast()?.message).toBe('Synced');
  vi.advanceTimersByTime(1);
  expect(toast()).toBeNull();
});

it('offers Undo for its whole time after the app lock, and keeps what a sync brought until then', () => {
  const { saveShift, deleteShift } = useStore.getState();
  const times = { start: '2025-03-03T13:00:00.000Z', end: '2025-03-04T01:00:00.000Z' };
  const id = saveShift({ title: 'ED', source: 'google', ...times });
  const commit = vi.fn();
  runUndoable({ message: 'Shift removed', apply: () => deleteShift(id), commit });
  vi.advanceTimersByTime(1_000);
  setOverlaysHidden(true);
  vi.advanceTimersByTime(60_000);
  // Stands for a sync that moves the end of the shift while the app is locked. Undo takes back the
  // deletion alone; restoring the shift as it was would bring back the end at 01:00.
  const end = '2025-03-04T03:00:00.000Z';
  useStore.setState(({ shifts }) => ({ shifts: shifts.map((shift) => ({ ...shift, end })) }));
  setOverlaysHidden(false);
  // One second had already passed before the lock. With 4,999 ms more the undo is still open, so
  // the count starts afresh and doesn't go on from the 4,000 that were left.
  vi.advanceTimersByTime(4_999);
  expect(commit).not.toHaveBeenCalled();
  toast()?.action?.onPress();
  const [shift] = useStore.getState().shifts;
  expect(shift).toMatchObject({ id, end });
  expect(shift?.deletedAt).toBeUndefined();
});

it('offers Undo for its whole time after a phone call, also without an app lock', () => {
  const activity = vi.spyOn(appActivity, 'current').mockReturnValue('active');
  const listeners: (() => void)[] = [];
  vi.spyOn(appActivity, 'subscribe').mockImplementation((listener) => {
    // Reads the state when told, so `move` has to set the new one before it calls the listeners.
    listeners.push(() => listener(appActivity.current()));
    return () => {};
  });
  const move = (state: 'active' | 'background') => {
    activity.mockReturnValue(state);
    listeners.forEach((tell) => tell());
  };
  runUndoable({ message: 'Removed', apply: () => add('a') });
  vi.advanceTimersByTime(1_000);
  move('background');
  vi.advanceTimersByTime(60_000);
  move('active');
  vi.advanceTimersByTime(4_999);
  toast()?.action?.onPress();
  expect(ids()).toEqual([]);
  vi.restoreAllMocks();
});

it('reads a toast aloud only once the app lock is gone', () => {
  setOverlaysHidden(true);
  phone.said.length = 0;
  showToast('Replaced');
  // Takes the slot while both wait to be read. When the lock goes, the first finds another id in
  // the slot and stays silent.
  showToast('Paid by Lakeside Medical');
  expect(phone.said).toEqual([]);
  setOverlaysHidden(false);
  expect(phone.said).toEqual(['Paid by Lakeside Medical']);
  hideToast();
});
