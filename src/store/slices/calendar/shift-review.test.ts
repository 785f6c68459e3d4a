/*
 * Takes candidates through review in the real store: accepting them into shifts, ignoring and
 * restoring them, editing the shifts afterwards, and undoing those added without review. The tests
 * put candidates straight into the state, so no sync or detection runs first. What counts is the
 * store at the moment of accepting, so many tests change hospitals or assignments between the
 * finding of a candidate and its acceptance. Results are read from the shifts, the candidates, the
 * ignore patterns, the extraction rules and the number of learning steps.
 */
import { describe, expect, it } from 'vitest';
import { candidateOf, eventOf } from '@/domain/calendar/test-world/records';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { twinOf } from '@/domain/shifts/one-job';
import { useStore } from '../../store';
import { LATER, NOW, setClock, startFresh, state } from '../../test-store';

startFresh();

/**
 * Unless told otherwise, events share the same twelve hours from 10 March, which lie within the
 * assignments made below.
 */
const event = (externalId: string, fields: Partial<CalendarEvent> = {}) =>
  eventOf({
    externalId,
    start: '2026-03-10T13:00:00.000Z',
    end: '2026-03-11T01:00:00.000Z',
    ...fields,
  });
const candidate = (id: string, fields: Partial<CandidateShift> = {}) =>
  candidateOf(event(id), { id, ...fields });

/**
 * Names h1 and a1 whether or not the store has them. Confidence is high and no review is asked
 * for, so only the state of the store can stand in the way.
 */
const inference: CandidateShift['inference'] = {
  hospitalId: { value: 'h1', confidence: 0.9, reason: '', needsReview: false },
  assignmentId: { value: 'a1', confidence: 0.9, reason: '', needsReview: false },
};

/** Stores a hospital with an assignment, and gives the assignment's id. */
function saveAssignmentAt(hospitalId: string, id: string): string {
  // Saving under an id that is already stored replaces that record, so a second call with the same
  // assignment and another hospital moves the assignment.
  state().saveHospital({ id: hospitalId, name: `Hospital ${hospitalId}` });
  const dates = { startDate: '2026-03-01', endDate: '2026-03-31' };
  return state().saveAssignment({ id, hospitalId, title: id, ...dates, status: 'active' });
}

/**
 * Replaces the whole list of candidates and leaves the rest of the state alone.
 */
const review = (...candidates: CandidateShift[]) => useStore.setState({ candidates });
const places = () => state().shifts.map((shift) => [shift.assignmentId, shift.hospitalId]);

describe('accepting candidates', () => {
  it('places their shifts where the user says, and learns where that is news', () => {
    saveAssignmentAt('h1', 'a1');
    const assignmentId = saveAssignmentAt('h2', 'a2');
    review(...['inferred', 'none', 'chosen'].map((id) => candidate(id, { inference })));
    state().acceptCandidates(['inferred']);
    // `null` says that the shift has no assignment, while leaving the argument out accepts the
    // inferred one. The hospital is kept either way.
    state().acceptCandidates(['none'], null);
    expect(state().extractionRules).toEqual([]);
    state().acceptCandidates(['chosen'], assignmentId);

    expect(places()).toEqual([
      ['a1', 'h1'],
      [undefined, 'h1'],
      ['a2', 'h2'],
    ]);
    // Each acceptance is a learning step, but only the choice of a2 over the inferred a1 makes a
    // rule.
    expect(state().detectionLearning.steps).toBe(3);
    expect(state().extractionRules).toMatchObject([{ effect: { assignmentId, hospitalId: 'h2' } }]);
    expect(state().candidates).toMatchObject(
      ['inferred', 'none', 'chosen'].map((id) => ({ id, status: 'accepted', userEditedAt: NOW })),
    );
  });

  it('takes none for call that was found before the app knew better', () => {
    // The same wrong or doubtful guess for all three, as if stored by an earlier detection.
    const type = { value: 'call', confidence: 0.9, reason: '', needsReview: false } as const;
    const found = (id: string, title: string) =>
      candidate(id, { event: event(id, { title }), inference: { type } });
    review(found('e1', 'Hospitalist - No Call'), found('e2', 'GI call'), found('e3', 'ICU + call'));
    state().acceptCandidates(['e1', 'e2', 'e3']);
    // Accepting reads the titles again. "No Call" turns the first into a day shift, "GI call"
    // stands, and "ICU + call" is left without a type.
    expect(state().shifts.map((shift) => shift.type)).toEqual(['day', 'call', undefined]);
  });

  it('places none at a hospital that only has the initials of theirs', () => {
    state().saveHospital({ id: 'h1', name: 'SMH' });
    const dates = { startDate: '2026-03-01', endDate: '2026-03-31' };
    state().saveAssignment({ id: 'a1', hospitalId: 'h1', title: '', ...dates, status: 'active' });
    const names = ['Stanton Memorial Hospital', 'Sutton Memorial Hospital', 'Stanton Mem. Hosp.'];
    // The days are 10, 11 and 12 March. Accepting one at a time lets each name meet the hospital
    // as the one before it left it.
    for (const [at, location] of names.entries()) {
      const day = { start: `2026-03-1${at}T13:00:00.000Z`, end: `2026-03-1${at}T23:00:00.000Z` };
      review(candidateOf(event(location, { location, ...day }), { id: location, inference: {} }));
      state().acceptCandidates([location]);
    }
    // All three names fit the initials SMH. Once Stanton has been placed there, Sutton is refused,
    // while the shortened Stanton still fits.
    expect(places()).toEqual([
      ['a1', 'h1'],
      [undefined, undefined],
      ['a1', 'h1'],
    ]);
  });

  it('places none at an assignment that is gone', () => {
    saveAssignmentAt('h1', 'a1');
    state().deleteAssignment('a1');
    review(candidate('e1', { inference }), candidate('e2', { inference }));
    state().acceptCandidates(['e1']);
    // Even the user's explicit choice can't link a shift to a deleted assignment; only the
    // inferred hospital remains.
    state().acceptCandidates(['e2'], 'a1');
    expect(places()).toEqual([
      [undefined, 'h1'],
      [undefined, 'h1'],
    ]);
  });

  it('places none at an assignment that has moved to another hospital', () => {
    saveAssignmentAt('h1', 'a1');
    // Moves a1 from h1 to h2, while the candidate's inference still pairs it with h1.
    saveAssignmentAt('h2', 'a1');
    review(candidate('e1', { inference }));
    state().acceptCandidates(['e1']);
    // The inferred hospital stays and the assignment is dropped, as the two no longer belong
    // together.
    expect(places()).toEqual([[undefined, 'h1']]);
  });

  // Accepted without them, their shifts would earn nothing.
  it('places them at what was entered since they were found', () => {
    const found = { inference: {} };
    // Found while the store had no hospital at all, hence the empty inference.
    review(
      candidate('named', { ...found, event: event('named', { location: 'Hospital h1' }) }),
      ...['confirmed', 'open'].map((id) => candidate(id, found)),
    );
    saveAssignmentAt('h1', 'a1');
    state().confirmCandidateField('confirmed', 'assignmentId');
    state().acceptCandidates(['named', 'confirmed', 'open']);
    // The first is placed by the location of its event and the second by the user's confirmation.
    // The third gives no hint, and being the only assignment is not enough to claim it.
    expect(places()).toEqual([
      ['a1', 'h1'],
      ['a1', 'h1'],
      [undefined, undefined],
    ]);
  });

  it('asks again which assignment they are for once their hospital has another', () => {
    const named = (id: string, day: number) =>
      candidateOf(
        event(id, {
          location: 'Hospital h1',
          start: `2026-03-${day}T13:00:00.000Z`,
          end: `2026-03-${day}T23:00:00.000Z`,
        }),
        { id, inference },
      );
    saveAssignmentAt('h1', 'a1');
    const [first] = state().assignments;
    // From 13 March on, a1 and a2 run side by side at the same hospital.
    const later = { hospitalId: 'h1', title: 'a2', startDate: '2026-03-13', endDate: '2026-03-31' };
    state().saveAssignment({ id: 'a2', ...later, status: 'active' });
    // The days are 10 + 4 × position: 10, 14, 18, 22 and 26 March.
    review(...['early', 'both', 'said', 'late', 'paid'].map((id, at) => named(id, 10 + 4 * at)));
    state().confirmCandidateField('said', 'assignmentId');
    // On the 10th only a1 runs. On the 14th both do, so the inferred a1 no longer holds. On the
    // 18th both do too, but there the user has confirmed a1.
    state().acceptCandidates(['early', 'both', 'said']);
    // With a1 ending on the 12th, a2 is the only one left for the 22nd.
    state().saveAssignment({ ...first!, endDate: '2026-03-12' });
    state().acceptCandidates(['late']);
    // Gives a1 its old dates back, so that on the 26th only its closed status rules it out.
    state().saveAssignment(first!);
    state().setAssignmentStatus('a1', 'closed');
    state().acceptCandidates(['paid']);
    expect(places().map(([id]) => id)).toEqual(['a1', undefined, 'a1', 'a2', 'a2']);
  });

  it('makes one shift of an event that two calendars show', () => {
    // The same external id in another calendar. Shift ids are made without the calendar, so both
    // copies land on `shift_google_e1`, which links to each of them.
    const copy = candidate('copy', { event: event('e1', { calendarId: 'family' }) });
    review(candidate('e1'), copy);
    state().acceptCandidates(['e1', 'copy']);
    expect(state().shifts).toMatchObject([
      { id: 'shift_google_e1', sourceLinks: ['google:family:e1', 'google:work:e1'] },
    ]);
  });

  it('asks which hours hold where the user typed others', () => {
    const { start, end } = event('e');
    const typed = (title: string, hours: { start: string; end: string }) =>
      state().saveShift({ title, source: 'manual', ...hours });
    // Ends at midnight, an hour before the event does.
    const early = typed('early', { start, end: '2026-03-11T00:00:00.000Z' });
    const next = { start: '2026-03-12T13:00:00.000Z', end: '2026-03-13T01:00:00.000Z' };
    typed('same', next);
    review(candidate('e'), candidateOf(event('f', next), { id: 'f' }));
    state().acceptCandidates(['e', 'f']);
    // Each event joins the shift typed for its day: two shifts, not four.
    expect(state().shifts).toHaveLength(2);
    // Only differing hours raise a question; the second pair agrees.
    expect(state().changedShiftIds).toEqual([early]);
    state().takeCalendarVersion(early);
    // The end moves from 00:00 to 01:00, but the user's title stays.
    expect(state().shifts).toMatchObject([{ title: 'early', start, end }, next]);
    expect(state().changedShiftIds).toEqual([]);
  });

  it('asks to remove what was called off and goes on by another name', () => {
    saveAssignmentAt('h1', 'a1');
    review(candidate('d1', { inference }), candidate('d2', { inference }));
    state().acceptCandidates(['d1']);
    // Stands in for a sync that finds the event called off.
    useStore.setState(({ shifts }) => ({
      shifts: shifts.map((shift) => ({ ...shift, sourceState: 'cancelled' as const })),
    }));
    state().acceptCandidates(['d2']);
    const [old, renamed] = state().shifts;
    // The new event has another id but the same hours and place, so the called-off shift is seen
    // to stand twice.
    expect(old && twinOf(old, state().shifts)).toBe(renamed);
  });

  it('brings a deleted shift back in its place', () => {
    review(candidate('e1'), candidate('e2'));
    state().acceptCandidates(['e1', 'e2']);
    const [first] = state().shifts;
    if (!first) throw new Error('No shift');
    // Two edits of different kinds, to see which of them outlives deletion and a new acceptance.
    state().saveShift({ ...first, title: 'Own title', notes: 'Bring badge' });
    state().deleteShift(first.id);
    state().ignoreCandidates(['e1'], 'event');
    state().restoreCandidate('e1');
    expect(state().candidates[0]).toMatchObject({ status: 'pending', userEditedAt: NOW });

    setClock(LATER);
    state().acceptCandidates(['e1']);
    const untouched = { place: null, pay: null, kept: null };
    const partsEditedAt = { of: LATER, ...untouched, notes: expect.any(String) };
    const edit = { userEditedAt: LATER, userEditedFields: [], partsEditedAt };
    // The title returns to that of the event, while the notes stay. The shift is no longer deleted
    // and keeps its place ahead of the second one.
    expect(state().shifts).toEqual([
      { ...first, ...edit, notes: 'Bring badge', confirmedAt: LATER, updatedAt: LATER },
      expect.objectContaining({ id: 'shift_google_e2' }),
    ]);
  });
});

describe('ignoring candidates', () => {
  it('remembers each title once, and learns only from what was open', () => {
    review(candidate('e1'), candidate('e2'), candidate('e3', { status: 'accepted' }));
    state().ignoreCandidates(['e1', 'e2', 'e3'], 'title');
    expect(state().ignorePatterns).toMatchObject([{ kind: 'title', title: 'ER shift' }]);
    // Two steps, not three: `e3` was already accepted, so ignoring it teaches nothing, though its
    // status changes all the same.
    expect(state().detectionLearning.steps).toBe(2);
    expect(state().candidates).toMatchObject(
      ['e1', 'e2', 'e3'].map((id) => ({ id, status: 'ignored', ignoredBy: 'user' })),
    );
    const [pattern] = state().ignorePatterns;
    // The same pattern under two ids, as when two phones each made it. Removing one has to take
    // both, or the other would go on hiding the title.
    useStore.setState({ ignorePatterns: [pattern!, { ...pattern!, id: 'of another phone' }] });
    state().removeIgnorePattern(pattern?.id ?? '');
    expect(state().ignorePatterns).toEqual([]);
    expect(state().deletedRecords.ignorePatterns).toHaveLength(2);
  });

  // Each list gives the expected outcome in the order of the candidates below: the named one, one
  // with its title, one of its series, and one that shares neither.
  it.each([
    ['event', ['ignored by user', 'pending', 'pending', 'pending']],
    ['title', ['ignored by user', 'ignored by detection', 'pending', 'pending']],
    ['series', ['ignored by user', 'pending', 'ignored by detection', 'pending']],
  ] as const)('by %s sets aside what else that means', (remember, expected) => {
    const series = { recurringEventId: 'weekly' };
    review(
      candidate('named', { event: event('e1', series) }),
      candidate('same title'),
      candidate('same series', { event: event('e3', { ...series, title: 'Clinic' }) }),
      candidate('other', { event: event('e4', { title: 'Clinic' }) }),
    );
    state().ignoreCandidates(['named'], remember);
    expect(
      state().candidates.map(({ status, ignoredBy }) =>
        ignoredBy ? `${status} by ${ignoredBy}` : status,
      ),
    ).toEqual(expected);
    // What was set aside along with the named candidate is no decision of the user, so it teaches
    // nothing.
    expect(state().detectionLearning.steps).toBe(1);
  });
});

it('forgets all that would hide a restored event again, and reads the calendars anew', () => {
  const window = { from: NOW, to: LATER };
  // With a cursor, a sync would be told only of changes and might never hear of the restored event
  // again, so restoring has to drop it.
  const cursor = { kind: 'google', syncToken: 'seen', window } as const;
  const calendars = [{ id: 'work', name: 'Work', selected: true, cursor }];
  state().setCalendarConnection({ provider: 'google', calendars });
  const weekly = event('e2', { recurringEventId: 'weekly', title: 'Clinic' });
  review(candidate('e1'), candidate('e2', { event: weekly }), candidate('e3'), candidate('e4'));
  state().ignoreCandidates(['e1'], 'event');
  state().ignoreCandidates(['e2'], 'series');
  state().ignoreCandidates(['e3'], 'title');
  state().restoreCandidate('e1');
  // `e1` has the title that was ignored through `e3`, so its return removes that pattern besides
  // its own. The series pattern does not touch it and stays until `e2` is restored.
  expect(state().ignorePatterns.map(({ kind }) => kind)).toEqual(['series']);
  expect(state().calendar.calendars[0]).not.toHaveProperty('cursor');
  state().restoreCandidate('e2');
  expect(state().ignorePatterns).toEqual([]);
  expect(state().deletedRecords.ignorePatterns).toHaveLength(3);
  // What was ticked stays ignored, and what only looked like it waits for the next sync.
  expect(state().candidates).toMatchObject([
    { status: 'pending' },
    { status: 'pending' },
    { status: 'ignored', ignoredBy: 'user' },
    { status: 'ignored', ignoredBy: 'detection' },
  ]);
});

describe('editing an accepted shift', () => {
  it('teaches what was inferred wrongly, also when it is changed back', () => {
    const type = { value: 'call', confidence: 0.9, reason: '', needsReview: false } as const;
    review(candidate('e1', { inference: { ...inference, type } }));
    state().acceptCandidates(['e1']);
    // First away from the inferred type, then back to it.
    for (const chosen of ['night', 'call'] as const) {
      const [before] = state().shifts;
      if (!before) throw new Error('No shift');
      state().saveShift({ ...before, type: chosen });
      // Takes the shift as it was before the edit, so it runs after the save, when the store holds
      // the new version.
      state().learnFromShiftEdit(before);
      // Still one rule after the second round: the later choice takes the place of the earlier
      // one.
      expect(state().extractionRules).toMatchObject([{ effect: { type: chosen } }]);
    }
  });
});

describe('a shift that was added without review', () => {
  it('goes and comes back together with its candidate', () => {
    // Candidate and shift are set up by hand, tied together by the event's external id, as if
    // added without review.
    review(candidate('e1', { status: 'accepted', autoAdded: { at: NOW } }));
    const id = state().saveShift({
      id: 'shift_google_e1',
      title: 'ER shift',
      start: '2026-03-10T13:00:00.000Z',
      end: '2026-03-11T01:00:00.000Z',
      source: 'google',
      externalId: 'e1',
      origin: 'calendar_auto',
    });
    setClock(LATER);
    state().undoAutoAddedShift(id);
    expect(state().shifts).toMatchObject([{ id, deletedAt: LATER }]);
    expect(state().candidates).toMatchObject([
      { status: 'ignored', ignoredBy: 'user', autoAdded: { undoneAt: LATER }, userEditedAt: LATER },
    ]);

    // Brings back only the shift; the next call makes the candidate follow.
    state().keepCancelledShift(id);
    state().reinstateAutoAddedShift(id);
    expect(state().candidates).toMatchObject([{ status: 'accepted', autoAdded: { at: NOW } }]);
    expect(state().candidates[0]?.autoAdded).not.toHaveProperty('undoneAt');
    // The undo and its reversal each count as a learning step.
    expect(state().detectionLearning.steps).toBe(2);

    state().confirmAutoAddedShift(id);
    // Does nothing: a confirmed shift no longer awaits an answer, so the undo returns before it
    // deletes.
    state().undoAutoAddedShift(id);
    expect(state().shifts[0]).toMatchObject({ confirmedAt: LATER });
    expect(state().shifts[0]?.deletedAt).toBeUndefined();
  });
});
