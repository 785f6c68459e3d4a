/*
 * Runs the whole reconciliation with a detector that calls every event a candidate at a score the
 * test picks, and follows one or two events from there: added as a shift, left to the user,
 * doubted later, undone or moved. Later runs are fed the shifts and candidates that an earlier run
 * put out, so what is carried from one run to the next is checked as well.
 */
import { expect, it } from 'vitest';
import { CALENDAR_POLICY } from '../policy';
import { reconcileCalendar } from '../reconcile-calendar';
import { reinstateAutoAddStep, undoAutoAddStep } from '../review/candidates';
import type { SyncState } from '../sync-records';
import { contextAt, eventOf, NOW, shiftOf, stateOf } from '../test-world/records';

const policy = { ...CALENDAR_POLICY, autoAdd: { ...CALENDAR_POLICY.autoAdd, enabled: true } };
const hospitalId = { value: 'hosp', confidence: 1, needsReview: false, reason: '' };
const day = eventOf({ externalId: 'day' });
const evening = eventOf({
  externalId: 'evening',
  start: '2025-03-10T18:00:00.000Z',
  end: '2025-03-11T06:00:00.000Z',
});

/**
 * As `state` is spread last, a test can switch automatic adding off or hand in stored records.
 */
function sync(state: Partial<SyncState> = {}, score = 0.9, events = [day, evening]) {
  return reconcileCalendar(
    events,
    stateOf({ autoAdd: true, ...state }),
    contextAt(),
    { detect: () => ({ isCandidate: true, score, reasons: [] }), infer: () => ({ hospitalId }) },
    policy,
  );
}

it('adds sure shifts that overlap no other, and leaves the rest to the user', () => {
  const patch = sync();
  expect(patch.autoAddedShifts).toMatchObject([{ id: 'shift_google_day', hospitalId: 'hosp' }]);
  expect(patch.autoAddedShifts?.[0]).not.toHaveProperty('confirmedAt');
  expect(patch.newCandidates.map(({ status }) => status)).toEqual(['accepted', 'pending']);

  // Shifts that merely touch don't overlap: this one begins at the instant `day` ends. Both orders
  // are tried, since the result must not depend on which event comes first.
  const next = { ...evening, start: day.end };
  expect(sync({}, 0.9, [day, next]).autoAddedShifts).toHaveLength(2);
  expect(sync({}, 0.9, [next, day]).autoAddedShifts).toHaveLength(2);

  expect(sync({ autoAdd: false }).autoAddedShifts).toBeUndefined();
  expect(sync({}, 0.89).autoAddedShifts).toBeUndefined();
  const longPast = eventOf({ start: '2025-02-20T07:00:00.000Z', end: '2025-02-20T19:00:00.000Z' });
  expect(sync({}, 0.9, [longPast]).autoAddedShifts).toBeUndefined();
  // It has the default hours, as `day` does, so this shows that a deleted shift doesn't keep its
  // hours taken.
  const deleted = shiftOf(eventOf({ externalId: 'other' }), { deletedAt: NOW });
  expect(sync({ shifts: [deleted] }).autoAddedShifts).toHaveLength(1);
});

it('asks about an added shift once its event looks like none, and only once', () => {
  const { autoAddedShifts: shifts = [], newCandidates: candidates } = sync({}, 0.9, [day]);
  const patch = sync({ shifts, candidates }, 0.4, [day]);
  expect(patch.notices).toMatchObject([{ shiftId: 'shift_google_day', kind: 'changed' }]);
  expect(patch.updatedCandidates).toMatchObject([
    { status: 'accepted', reasons: ['Confidence dropped'], autoAdded: { demotedAt: NOW } },
  ]);
  // The stored `demotedAt` makes `confidenceDrop` stop before it evaluates the event, so an even
  // lower score tells nothing new.
  const again = sync({ shifts, candidates: patch.updatedCandidates }, 0.3, [day]);
  expect(again.notices).toEqual([]);
  // These candidates were never demoted, so only the confirmation can hold the notice back here.
  const confirmed = shifts.map((shift) => ({ ...shift, confirmedAt: NOW }));
  expect(sync({ shifts: confirmed, candidates }, 0.3, [day]).notices).toEqual([]);
});

it('learns from an undo, and from taking it back', () => {
  const { autoAddedShifts = [], newCandidates } = sync({}, 0.9, [day]);
  const shift = autoAddedShifts[0]!;
  const undone = undoAutoAddStep(newCandidates, shift, NOW);
  expect(undone.candidates).toMatchObject([{ status: 'ignored', ignoredBy: 'user' }]);
  expect(undone.corrections).toMatchObject([{ kind: 'undoneAutoAdd' }]);
  expect(undoAutoAddStep(undone.candidates, shift, NOW).corrections).toEqual([]);
  expect(reinstateAutoAddStep(undone.candidates, shift)).toMatchObject({
    candidates: newCandidates,
    corrections: [{ kind: 'accepted' }],
  });
});

it('shows what waits at its new time, also when its calendar never says that it changed', () => {
  const { newCandidates: candidates } = sync({ autoAdd: false }, 0.9, [day]);
  // Every other field is copied from `day`, any change stamp included, so the new times alone must
  // give the move away.
  const moved = { ...day, start: evening.start, end: evening.end };
  const { updatedCandidates } = sync({ autoAdd: false, candidates }, 0.9, [moved]);
  expect(updatedCandidates.map(({ event }) => event.start)).toEqual([evening.start]);
  expect(sync({ autoAdd: false, candidates }, 0.9, [day]).updatedCandidates).toEqual([]);
});
