/*
 * Runs store actions that have nothing to do and checks that the state object itself survives.
 * Each row of the table names an action and calls it on a state prepared with one record of each
 * kind it might touch. It is the identity of the state that counts, since a copy with equal
 * contents would still pass for a change.
 */
import { expect, test } from 'vitest';
import { allocationOf } from '@/domain/receipts/test-records';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { shiftOf } from '@/domain/shifts/test-records';
import type { StoreState } from './state';
import { useStore } from './store';
import { NOW, startFresh, state } from './test-store';

startFresh();

const shift = shiftOf('s1', '2026-02-10 07:00', '2026-02-10 19:00', { source: 'google' });
const share = allocationOf({ id: 'al1', amountCents: 100 });
const line = {
  id: 't1',
  date: '2026-02-20',
  description: 'INN',
  amountCents: 100,
  importedAt: NOW,
};
/**
 * Without the declared type, the object below would widen its provider to a plain string.
 */
const provider: CalendarProviderId = 'google';
const calendar = { provider, calendarId: 'work' };

test.each<[string, (actions: StoreState) => unknown]>([
  ['accepting', (actions) => actions.acceptCandidates(['gone'])],
  ['ignoring', (actions) => actions.ignoreCandidates(['gone'], 'title')],
  ['restoring', (actions) => actions.restoreCandidate('gone')],
  ['settling a change', (actions) => actions.confirmShiftChange('gone')],
  ['keeping a shift', (actions) => actions.keepCancelledShift('gone')],
  ['answering a hold', (actions) => actions.releaseCalendarHold(calendar, 'keep')],
  ['confirming an automatic shift', (actions) => actions.confirmAutoAddedShift('s1')],
  ['deleting a shift', (actions) => actions.deleteShift('gone')],
  ['deleting a receipt', (actions) => actions.deleteReceipt('gone')],
  ['dismissing a receipt', (actions) => actions.setDismissed(['gone'], true)],
  ['submitting a receipt', (actions) => actions.markSubmitted(['gone'], { on: '2026-03-01' })],
  ['ignoring a statement line', (actions) => actions.ignoreTransaction('gone')],
  ['a hint seen before', (actions) => actions.markHintSeen('swipe')],
])('%s changes nothing where there is nothing to change', (_what, act) => {
  // The id 'gone' matches nothing here, while shift s1, the calendar and the hint 'swipe' do
  // exist, so their rows test an answer that alters nothing.
  useStore.setState({
    shifts: [shift],
    changedShiftIds: ['s1'],
    allocations: [share],
    transactions: [line],
    calendarMirror: [{ ...calendar, seenAt: NOW, events: [] }],
    seenHints: ['swipe'],
  });
  const before = state();
  act(before);
  // toEqual would let a rebuilt state through; toBe does not.
  expect(state()).toBe(before);
});
