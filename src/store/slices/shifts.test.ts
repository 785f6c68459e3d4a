/*
 * Runs the actions for hospitals, assignments and shifts against the store and reads the outcome
 * back through `state()`. Moving the clock to `LATER` between two actions shows which records the
 * second one stamped. Several tests tell `updatedAt`, which also moves when the app adapts a
 * record, from `userEditedAt`, which then stays.
 */
import { describe, expect, it } from 'vitest';
import type { Shift } from '@/domain/records/shift';
import type { RecordInput } from '../edits/records';
import { applyRevertibly } from '../edits/revert';
import { useStore } from '../store';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

startFresh();

const block = {
  title: 'February block',
  startDate: '2026-02-01',
  endDate: '2026-02-28',
  status: 'active',
} as const;

const day: RecordInput<Shift> = {
  title: 'Day shift',
  start: '2026-02-10T13:00:00.000Z',
  end: '2026-02-11T01:00:00.000Z',
  source: 'manual',
};

/**
 * Finds deleted shifts too, as they stay in the list; an unknown id gives undefined.
 */
const shift = (id: string) => state().shifts.find((stored) => stored.id === id);

describe('records', () => {
  it('a save stamps both times, keeps what it does not name and clears what it empties', () => {
    const id = state().saveHospital({ name: 'Harbour', agency: 'Acme', location: 'Duluth' });
    setClock(LATER);
    // `agency` is named with undefined and so is cleared; `location` is not named and keeps
    // 'Duluth'.
    state().saveHospital({ id, name: 'Harbour', agency: undefined });
    const [hospital] = state().hospitals;
    expect(hospital).toMatchObject({ id, createdAt: NOW, updatedAt: LATER, userEditedAt: LATER });
    expect(hospital).toMatchObject({ location: 'Duluth', agency: undefined });
  });

  it('what the app named after a hospital follows its name', () => {
    const hospitalId = state().saveHospital({ name: 'Praire Lakes' });
    // The hospital's name and the days of `block`, 02-01 to 02-28, make up this title, so it
    // counts as the app's own.
    const title = 'Praire Lakes · 02-01–02-28';
    const made = state().saveAssignment({ ...block, title, hospitalId });
    state().saveAssignment({ ...block, hospitalId });
    const named = state().saveShift({ ...day, title: 'Praire Lakes', assignmentId: made });
    // A title that merely begins with the hospital's name is the user's, and the renaming must not
    // touch it.
    const own = state().saveShift({ ...day, title: 'Praire Lakes ICU', assignmentId: made });
    setClock(LATER);
    state().saveHospital({ id: hospitalId, name: 'Prairie Lakes' });
    expect(state().assignments.map((each) => each.title)).toEqual([
      'Prairie Lakes · 02-01–02-28',
      block.title,
    ]);
    // It is no edit of the shift.
    expect(shift(named)).toMatchObject({
      title: 'Prairie Lakes',
      updatedAt: LATER,
      userEditedAt: NOW,
    });
    expect(shift(own)).toMatchObject({ title: 'Praire Lakes ICU', updatedAt: NOW });
  });

  it('a record with an unknown id is new', () => {
    expect(state().saveHospital({ id: 'h9', name: 'Elsewhere' })).toBe('h9');
    expect(state().hospitals).toMatchObject([{ id: 'h9', createdAt: NOW, userEditedAt: NOW }]);
  });

  it('removed, restored and removed again, a record leaves one tombstone', () => {
    const id = state().saveAssignment({ ...block, hospitalId: 'h1' });
    const [assignment] = state().assignments;
    state().deleteAssignment(id);
    // Saving under the old id brings the assignment back while its first tombstone exists. The
    // deletion at `LATER` has to end in one tombstone with the later time, not in two.
    if (assignment) state().saveAssignment(assignment);
    setClock(LATER);
    state().deleteAssignment(id);
    expect(state().deletedRecords.assignments).toMatchObject([
      { id, title: block.title, deletedAt: LATER, userEditedAt: LATER },
    ]);
  });

  it('removing what is not there changes nothing', () => {
    state().saveAssignment({ ...block, hospitalId: 'h1' });
    const before = state();
    state().deleteAssignment('unknown');
    state().setAssignmentStatus('unknown', 'closed');
    state().deleteInvoice('unknown', 'unknown');
    // `toBe` compares the state object itself, so a write that puts equal contents into a new
    // object would fail as well.
    expect(state()).toBe(before);
  });
});

describe('shifts', () => {
  it('note which fields the user changed, and not what only reads differently', () => {
    const id = state().saveShift(day);
    expect(shift(id)).not.toHaveProperty('userEditedFields');
    // The title differs by outer spaces only, and 07:00 at -06:00 is 13:00 UTC, the start already
    // stored. Neither counts as a change.
    state().saveShift({ ...day, id, title: ' Day shift ', start: '2026-02-10T07:00:00-06:00' });
    expect(shift(id)).not.toHaveProperty('userEditedFields');
    // `start` returns to its first spelling here, which again is no change, so the list holds only
    // the title and the location.
    state().saveShift({ ...day, id, location: 'Duluth', title: 'Night shift' });
    expect(shift(id)?.userEditedFields).toEqual(['title', 'location']);
  });

  it('follow their calendar when nothing that it says was edited', () => {
    const added = ['s1', 's2', 's3'].map((id) => ({
      ...day,
      id,
      source: 'google' as const,
      assignmentId: 'a1',
      createdAt: NOW,
      updatedAt: NOW,
    }));
    // Put in directly, because `saveShift` would stamp the shifts as edited by the user before the
    // test begins.
    useStore.setState({ shifts: added });
    state().saveAssignment({ ...block, id: 'a1', hospitalId: 'h1' });
    setClock(LATER);
    // Each shift is touched in its own way: s1 gets a note, s2 is deleted, and the removal of the
    // assignment then loosens s1 and s3.
    state().saveShift({ ...day, id: 's1', source: 'google', assignmentId: 'a1', notes: 'Gate 4' });
    state().deleteShift('s2');
    state().deleteAssignment('a1');
    // An empty list is not the same as a missing one: the shift was edited, but in nothing that
    // its calendar says.
    expect(state().shifts.map(({ userEditedFields }) => userEditedFields)).toEqual([[], [], []]);
    // A second deletion would win over whoever brings the shift back.
    expect(shift('s2')).toMatchObject({ assignmentId: 'a1', userEditedAt: LATER });
  });

  it('move to the hospital of their assignment without counting as edited', () => {
    const assignmentId = state().saveAssignment({ ...block, hospitalId: 'h1' });
    const id = state().saveShift({ ...day, assignmentId, hospitalId: 'h1' });
    setClock(LATER);
    state().saveAssignment({ ...block, id: assignmentId, hospitalId: 'h2' });
    expect(shift(id)).toMatchObject({ hospitalId: 'h2', updatedAt: LATER, userEditedAt: NOW });

    // Saving the same hospital again must leave the array of shifts itself in place, which a
    // comparison of contents would not show.
    const { shifts } = state();
    state().saveAssignment({ ...block, id: assignmentId, hospitalId: 'h2' });
    expect(state().shifts).toBe(shifts);

    // Unlike the move to h2, this counts as an edit of the shift by the user, so `userEditedAt`
    // goes to `LATER` too. The hospital stays although the assignment is gone.
    state().deleteAssignment(assignmentId);
    expect(shift(id)).toMatchObject({ hospitalId: 'h2', updatedAt: LATER, userEditedAt: LATER });
    expect(shift(id)).not.toHaveProperty('assignmentId');
  });

  it('that stood twice give their timesheet lines to the other one, until that is undone', () => {
    const assignmentId = state().saveAssignment({ ...block, hospitalId: 'h1' });
    const kept = state().saveShift({ ...day, assignmentId });
    // The twin has the times of the kept shift and names it in `sameJobAs`, so its timesheet line
    // has somewhere to go when it is deleted.
    const twin = { ...day, assignmentId, sourceState: 'cancelled', sameJobAs: kept } as const;
    const shiftId = state().saveShift(twin);
    const { start, end } = day;
    const line = { id: 'line', shiftId, start, end, breakMinutes: 0, callHours: 0 };
    const week = { periodStart: '2026-02-08', periodEnd: '2026-02-14' };
    state().saveTimesheet({ ...week, assignmentId, lines: [line] });
    // The deletion changes a shift and a timesheet at once, and the one undo has to bring back
    // both: the line points to the twin again, and the twin is no longer deleted.
    const undo = applyRevertibly(() => state().deleteShift(shiftId));
    expect(state().timesheets[0]?.lines).toMatchObject([{ shiftId: kept }]);
    undo();
    expect(state().timesheets[0]?.lines).toEqual([line]);
    expect(shift(shiftId)).not.toHaveProperty('deletedAt');
  });

  it('stay in their list when deleted, without their receipts', () => {
    const shiftId = state().saveShift(day);
    const receiptId = state().saveReceipt({
      merchant: 'Harbour Inn',
      amountCents: 100,
      date: '2026-02-10',
      category: 'lodging',
      source: 'manual',
    });
    // All 100 cents go to the shift, so its deletion must empty the allocations and leave one
    // tombstone for this share.
    state().setAllocations(receiptId, [{ shiftId, amountCents: 100 }]);
    setClock(LATER);
    state().deleteShift(shiftId);
    const deleted = { deletedAt: LATER, updatedAt: LATER, userEditedAt: LATER };
    expect(shift(shiftId)).toMatchObject(deleted);
    expect(state().allocations).toEqual([]);
    expect(state().deletedRecords.allocations).toMatchObject([{ shiftId, deletedAt: LATER }]);
  });
});
