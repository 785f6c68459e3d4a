/*
 * Tests that a shift from the calendar takes the place of one draft when it is given to an
 * assignment, so that the work isn't counted twice. An accepted offer makes three shifts, and the
 * tests mostly compare that number after the night was given, taken away or given again. They also
 * cover where no draft may come back: on days the assignment has left, and beside a bill for the
 * shift.
 */
import { expect, test, vi } from 'vitest';
import { invoiceOf } from '@/domain/billing/test-records';
import { findById } from '@/domain/values/find-by-id';
import { LATER, setClock, startFresh, state } from '@/store/test-store';
import { offer } from '@/store/test-world/two-phones';
import { useToastSlot } from '@/ui/feedback/toast';
import { replaceDraft } from './replaced-draft';

// Vitest lifts this call above the imports, so the modules imported before it get the replacement
// too.
vi.mock('@/platform/accessibility', () => import('../../../tests/accessibility'));

startFresh();

/** A shift of the calendar that says nothing of its hospital, on a day without a draft. */
const saveNight = () =>
  state().saveShift({
    title: 'ED night',
    start: '2026-04-05T23:00:00.000Z',
    end: '2026-04-06T11:00:00.000Z',
    source: 'ics',
    externalId: 'night',
    calendarId: 'feed',
    origin: 'calendar_auto',
  });

/** Accepts an offer of three shifts. */
const accept = (facility: string = offer.facility) =>
  state().acceptOffer(state().saveOffer({ ...offer, facility }))!;

/** Gives the shift to an assignment, as its editor does. */
function give(id: string, assignmentId: string | undefined): void {
  // Must be read before the save: replaceDraft is given the shift as it was, while the store
  // already holds its new assignment.
  const before = findById(state().shifts, id)!;
  state().saveShift({ ...before, assignmentId });
  replaceDraft(before);
}

/**
 * A deleted shift can stay in the list with its deletedAt set, so it has to be left out of the
 * count.
 */
const countIn = (assignmentId: string) =>
  state().shifts.filter((shift) => shift.assignmentId === assignmentId && !shift.deletedAt).length;

test.each(['earlier', 'later'])(
  'a shift that came %s than the offer takes the place of one draft, however often it is given',
  (when) => {
    // In the 'earlier' case the night exists before the offer is accepted; otherwise it is saved
    // after the clock has moved on.
    const known = when === 'earlier' ? saveNight() : undefined;
    setClock(LATER);
    const assignmentId = accept();
    setClock('2026-03-04T16:00:00.000Z');
    const id = known ?? saveNight();
    give(id, assignmentId);
    // Two drafts and the night. Without the replacement there would be four.
    expect(countIn(assignmentId)).toBe(3);
    // The draft may be work that no calendar tells of.
    give(id, undefined);
    // The night has left, so three only holds if its draft came back.
    expect(countIn(assignmentId)).toBe(3);
    give(id, assignmentId);
    state().confirmAutoAddedShift(id);
    expect(countIn(assignmentId)).toBe(3);
  },
);

test.each(['earlier', 'later'])(
  'a shift that came %s and was first given to another assignment takes the place of a draft of its own',
  (when) => {
    const known = when === 'earlier' ? saveNight() : undefined;
    setClock(LATER);
    const [wrong, right] = [accept('Alder Clinic'), accept()];
    setClock('2026-03-04T16:00:00.000Z');
    const id = known ?? saveNight();
    give(id, wrong);
    give(id, right);
    // The first assignment has its three drafts again, and the second counts two and the night.
    expect([wrong, right].map(countIn)).toEqual([3, 3]);
  },
);

test('no draft comes back on a day that its assignment has left', () => {
  const assignmentId = accept();
  setClock(LATER);
  const id = saveNight();
  give(id, assignmentId);
  const assignment = findById(state().assignments, assignmentId)!;
  // The new dates lie wholly in May, so the April day whose draft was replaced is no longer part
  // of the assignment.
  state().saveAssignment({ ...assignment, startDate: '2026-05-01', endDate: '2026-05-10' });
  give(id, undefined);
  const days = state().shifts.flatMap((shift) =>
    shift.assignmentId === assignmentId && !shift.deletedAt ? shift.start.slice(0, 7) : [],
  );
  // The two drafts that were left now lie in May, and no third one has come back.
  expect(days).toEqual(['2026-05', '2026-05']);
});

test('no draft comes back beside the bill for the shift that took its place', () => {
  const assignmentId = accept();
  setClock(LATER);
  const id = saveNight();
  give(id, assignmentId);
  const assignment = findById(state().assignments, assignmentId)!;
  const { end, start } = findById(state().shifts, id)!;
  const billedShifts = [{ id, start, end }];
  // The invoice bills the night itself, by its id and times.
  state().saveAssignment({ ...assignment, invoices: [invoiceOf('april', { billedShifts })] });
  give(id, undefined);
  // A returning draft would stand for work that is already billed, so two remain. Giving the night
  // back makes three again and removes no further draft.
  expect(countIn(assignmentId)).toBe(2);
  give(id, assignmentId);
  expect(countIn(assignmentId)).toBe(3);
});

test('“Undo” brings back the draft alone, beside a shift that the offer didn’t tell of', () => {
  const assignmentId = accept();
  setClock(LATER);
  const id = saveNight();
  give(id, assignmentId);
  // Presses the toast's action as the user would.
  useToastSlot.getState().toast?.action?.onPress();
  expect(findById(state().shifts, id)).toMatchObject({ assignmentId });
  // Three drafts and the night, which keeps its assignment. Confirming it afterwards must not take
  // a draft away again.
  expect(countIn(assignmentId)).toBe(4);
  state().confirmAutoAddedShift(id);
  expect(countIn(assignmentId)).toBe(4);
});

test('a shift that the offer has counted takes the place of no draft when it is given back', () => {
  const id = saveNight();
  const hospitalId = state().saveHospital({ name: offer.facility });
  // The night names the offer's hospital before the offer is accepted, so it becomes one of the
  // three shifts instead of standing beside them.
  state().saveShift({ ...findById(state().shifts, id)!, hospitalId });
  setClock(LATER);
  const assignmentId = accept();
  expect(countIn(assignmentId)).toBe(3);
  give(id, undefined);
  // No draft was ever replaced by the night, so none comes back when it leaves, and none may go
  // when it returns.
  expect(countIn(assignmentId)).toBe(2);
  give(id, assignmentId);
  expect(countIn(assignmentId)).toBe(3);
});
