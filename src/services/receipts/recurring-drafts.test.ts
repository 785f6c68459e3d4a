/*
 * Follows one monthly cost past its due date, to show that a draft id made of merchant and month
 * keeps the same draft from coming twice.
 */
import { expect, test } from 'vitest';
import { setClock, startFresh, state } from '@/store/test-store';
import { addDueRecurringDrafts } from './recurring-drafts';

startFresh();

const drafts = () => state().drafts.map(({ id }) => id);

test('a cost that falls due brings one draft, and none again once that was discarded', () => {
  setClock('2026-03-02T16:00:00.000Z');
  const cost = {
    merchantKey: 'uptodate',
    merchant: 'UpToDate',
    cadence: 'monthly',
    category: 'licensing',
    typicalCents: 4_900,
    count: 3,
    lastDate: '2026-02-10',
    nextDueDate: '2026-03-10',
  } as const;
  state().setRecurringAutoAdd(cost, true);
  addDueRecurringDrafts('2026-03-09T16:00:00.000Z');
  expect(drafts()).toEqual([]);
  addDueRecurringDrafts('2026-03-10T16:00:00.000Z');
  addDueRecurringDrafts('2026-03-10T20:00:00.000Z');
  expect(drafts()).toEqual(['autoadd:uptodate:2026-03']);

  // The draft has left the list, so from here on only its id among `knownDraftIds` can hold it
  // back.
  state().consumeDraft('autoadd:uptodate:2026-03');
  addDueRecurringDrafts('2026-03-11T16:00:00.000Z');
  expect(drafts()).toEqual([]);
  // With no series left on `autoAdd`, the function returns before it looks at a date.
  state().setRecurringAutoAdd(cost, false);
  addDueRecurringDrafts('2026-04-11T16:00:00.000Z');
  expect(drafts()).toEqual([]);
});
