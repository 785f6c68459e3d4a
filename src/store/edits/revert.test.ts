/*
 * Deletes one kind of record at a time from a sample store, takes the deletion back, and compares
 * the store's lists before and after. Each case starts by putting the same stored records in
 * place, so the cases don't depend on one another. The comparison leaves out list order and edit
 * marks, since taking back a deletion may change both.
 */
import { expect, test } from 'vitest';
import { physician } from '../../../tests/physician';
import type { StoreState } from '../state';
import { useStore } from '../store';
import { startFresh, state } from '../test-store';
import { applyRevertibly } from './revert';

startFresh();

const stored = physician('2026-03-02', 6);
/**
 * An empty invoice list doesn't count here, as its length is 0: the invoice case takes the first
 * entry without checking.
 */
const invoiced = stored.assignments.find(({ invoices }) => invoices?.length)!;
const receiptIds = stored.receipts.slice(0, 3).map(({ id }) => id);

/** What is noted for merges: it tells of the deletion, and of the later edit that took it back. */
const MARKS = new Set([
  'createdAt',
  'updatedAt',
  'userEditedAt',
  'partsEditedAt',
  'savedAt',
  'removedInvoiceIds',
]);

/** All lists of records that the user can delete. */
function contents(): unknown {
  const { assignments, allocations, cmeActivities, credentials, deposits, offers } = state();
  const { receipts, timeOff, timesheets, trips } = state();
  const lists = { assignments, allocations, cmeActivities, credentials, deposits, offers };
  // Sorted by id, because revertList puts returning records at the end: [a, b, c] without a comes
  // back as [b, c, a]. The replacer drops the marks at every depth, so those of invoices inside
  // assignments go too.
  const text = JSON.stringify(
    Object.values({ ...lists, receipts, timeOff, timesheets, trips }).map(
      (list: { id: string }[]) => list.toSorted((a, b) => (a.id < b.id ? -1 : 1)),
    ),
    (name, value) => (MARKS.has(name) ? undefined : value),
  );
  // Parsed again so that records compare by field: a field that was put back may stand last in its
  // record, which would make the texts differ.
  return JSON.parse(text);
}

test.each<[string, (actions: StoreState) => void]>([
  ['receipts', (actions) => actions.deleteReceipts(receiptIds)],
  ['a trip', (actions) => actions.deleteTrip(stored.trips[0]!.id)],
  ['an assignment', (actions) => actions.deleteAssignment(invoiced.id)],
  ['an invoice', (actions) => actions.deleteInvoice(invoiced.id, invoiced.invoices![0]!.id)],
  ['a timesheet', (actions) => actions.deleteTimesheet(stored.timesheets[0]!.id)],
  ['a credential', (actions) => actions.deleteCredential(stored.credentials[0]!.id)],
  ['a course', (actions) => actions.deleteCmeActivity(stored.cmeActivities[0]!.id)],
  ['an offer', (actions) => actions.deleteOffer(stored.offers[0]!.id)],
  ['time off', (actions) => actions.deleteTimeOff(stored.timeOff[0]!.id)],
])('%s can be deleted, and comes back whole', (_, remove) => {
  useStore.setState(stored);
  const before = contents();
  // The removal has to run inside the callback, as the state is read just before and just after
  // it.
  const undo = applyRevertibly(() => remove(state()));
  // Without this, a removal that did nothing would pass the test.
  expect(contents()).not.toEqual(before);
  undo();
  expect(contents()).toEqual(before);
});
