/*
 * Checks what ignoring events does to the store and what the toast's “Undo” brings back. The first
 * test stays within one store and covers events swept along by their title; the second lets two
 * phones decide about the same events and sync, in both orders. Undo is pressed through the toast
 * itself, so the toast on show has to be the one raised by the ignore under test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { candidateOf, eventOf } from '@/domain/calendar/test-world/records';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { useStore } from '@/store/store';
import { LATER, NOW, startFresh, state } from '@/store/test-store';
import type { Phone } from '@/store/test-world/phone';
import { at, inBothOrders } from '@/store/test-world/two-phones';
import { hideToast, useToastSlot } from '@/ui/feedback/toast';
import { ignoreEvents } from './decide-events';

// Vitest lifts this call above the imports, so it also holds for the modules imported further up.
vi.mock('@/platform/accessibility', () => import('../../../tests/accessibility'));

startFresh();
// The toast slot is shared between tests, and the first one expects it to be empty.
beforeEach(() => hideToast());

const feed = { provider: 'ics', calendarId: 'feed' } as const;
const event = (externalId: string, title = 'Mercy', day = 10) =>
  eventOf({ ...feed, externalId, title, start: at(12, day), end: at(24, day) });
/**
 * Uses the external id as the candidate's id too, so that a test can name both by one letter.
 */
const found = (externalId: string, fields: Partial<CandidateShift> = {}) =>
  candidateOf(event(externalId), { id: externalId, ...fields });

const toast = () => useToastSlot.getState().toast;
const undo = () => toast()?.action?.onPress();

test('“Undo” brings back all that went along with a title, and none that was ignored before', () => {
  const window = { from: NOW, to: LATER };
  // Set so that the end of the test can see it gone.
  const cursor = { kind: 'google', syncToken: 'seen', window } as const;
  const calendars = [{ id: 'work', name: 'Work', selected: true, cursor }];
  state().setCalendarConnection({ provider: 'google', calendars });
  const before = [
    found('old', { status: 'ignored', ignoredBy: 'user' }),
    ...['a', 'b', 'c'].map((id) => found(id)),
    found('other', { event: event('other', 'Clinic') }),
  ];
  useStore.setState({ candidates: before });
  // With nothing chosen there is nothing to ignore, and no toast either.
  ignoreEvents([], 'title');
  expect(toast()).toBeNull();

  // Only “a” is chosen, but “b” and “c” share its title. “old” was ignored before and “other” has
  // another title, so the count is 3.
  ignoreEvents(['a'], 'title');
  expect(toast()?.message).toBe('3 events ignored');
  undo();
  expect(state().candidates).toEqual(
    before.map((one) => (one.id === 'a' ? { ...one, userEditedAt: expect.any(String) } : one)),
  );
  expect(state().ignorePatterns).toEqual([]);
  expect(state().detectionLearning.steps).toBe(0);
  // An event of that title that came meanwhile was turned down, and has to be told again.
  expect(state().calendar.calendars[0]).not.toHaveProperty('cursor');
});

test('“Undo” leaves what was decided since on another phone', () => {
  inBothOrders((sync, a, b) => {
    const events = [event('a'), event('b', 'Mercy', 11), event('c', 'Mercy', 12)];
    for (const phone of [a, b]) phone.read(at(1), feed, events);
    // Looks the id up on the phone in question by the event's external id, and does not assume
    // that both phones use the same one.
    const idOf = (phone: Phone, name: string) =>
      phone.state.candidates.find((one) => one.event.externalId === name)!.id;
    const statuses = ({ state: { candidates } }: Phone) =>
      Object.fromEntries(candidates.map((one) => [one.event.externalId, one.status]));

    a.at(at(2), () => ignoreEvents([idOf(a, 'a'), idOf(a, 'b')], 'title'));
    // Phone b goes to its store directly and not through `ignoreEvents`, so the toast that is
    // undone later is still that of phone a.
    b.at(at(3), (store) => {
      store.acceptCandidates([idOf(b, 'b')]);
      store.ignoreCandidates([idOf(b, 'c')], 'event');
    });
    sync(4);
    a.at(at(5), undo);
    // Only “a” was left undecided by phone b, so only “a” waits again; the accepted and the
    // separately ignored event keep their status.
    const decided = { a: 'pending', b: 'accepted', c: 'ignored' };
    expect(statuses(a)).toEqual(decided);
    sync(6);
    expect(statuses(a)).toEqual(decided);
    for (const { state: synced } of [a, b]) {
      expect(synced.shifts).toHaveLength(1);
      expect(synced.ignorePatterns.map(({ kind }) => kind)).toEqual(['event']);
    }
  });
});
