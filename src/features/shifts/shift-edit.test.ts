/*
 * Checks what an edit in the form makes of a shift. The first tests call the functions for times
 * directly. Those for saving go through the real store: they set up its lists, save, and read back
 * what is stored. The expected times are written by the wall clock here and hold only where that
 * is US Central time, as the comparison with Boston and the nights of the clock changes show.
 */
import { beforeEach, expect, test } from 'vitest';
import { sharesByShift } from '@/domain/receipts/matching/shift-shares';
import { allocationOf, receiptOf } from '@/domain/receipts/test-records';
import type { Shift } from '@/domain/records/shift';
import {
  allDayShiftOf,
  assignmentOf,
  hospitalOf,
  local,
  shiftOf,
} from '@/domain/shifts/test-records';
import { useStore } from '@/store/store';
import { endForStart, lostReceiptsText, saveShiftEdit, timeAtHospital } from './shift-edit';
import { shiftFormDefaults, shiftFormSchema } from './shift-form';

/**
 * Twelve hours within one day, the shift as it was before the user picked a new start.
 */
const DAY_SHIFT = { start: local('2026-03-06 07:00'), end: local('2026-03-06 19:00') };

// In the first case the new start is still before the old end, so the end stays and the shift just
// gets shorter. In the next two it is at or past the end, and in the last on an earlier day: there
// the shift moves as a whole and keeps its twelve hours.
test.each([
  ['2026-03-06 18:00', '2026-03-06 19:00'],
  ['2026-03-06 19:00', '2026-03-07 07:00'],
  ['2026-03-10 18:00', '2026-03-11 06:00'],
  // Yesterday's shift, written down today, isn't one of two days.
  ['2026-03-04 19:00', '2026-03-05 07:00'],
])('a day shift that now starts %s ends %s', (start, end) => {
  expect(endForStart(DAY_SHIFT, local(start))).toBe(local(end));
});

test('a night ends at seven also when the clocks change in it', () => {
  // The clocks go forward on March 8 and back on November 1, so these nights really last eleven
  // and thirteen hours. Adding twelve elapsed hours would end them at 8:00 and 6:00, which is why
  // the length is counted on the wall clock.
  const night = { start: local('2026-03-14 19:00'), end: local('2026-03-15 07:00') };
  expect(endForStart(night, local('2026-03-07 19:00'))).toBe(local('2026-03-08 07:00'));
  expect(endForStart(DAY_SHIFT, local('2026-10-31 19:00'))).toBe(local('2026-11-01 07:00'));
});

test('a shift that is moved past its end keeps its length', () => {
  // Eight hours, to tell the shift's own length from the default of twelve. A start exactly at the
  // old end already counts as past it: 15:00 plus eight hours is 23:00.
  const short = { ...DAY_SHIFT, end: local('2026-03-06 15:00') };
  expect(endForStart(short, local('2026-03-06 15:00'))).toBe(local('2026-03-06 23:00'));
});

test('the first start of a shift of whole days ends it twelve hours later', () => {
  const allDay = allDayShiftOf('s', ['2026-03-06', '2026-03-07'], '-06:00');
  // An unchanged start gives back the old end, even for whole days. That check must come before
  // the one for whole days, or the end would become noon.
  expect(endForStart(allDay, allDay.start)).toBe(allDay.end);
  expect(endForStart(allDay, local('2026-03-06 08:00'))).toBe(local('2026-03-06 20:00'));
});

// The end was given a time first, so it may still stand on March 7, the day after the whole day.
// It moves back to March 6 only if its time of day is later than the start's: 18:00 against 8:00
// does, 7:00 against 19:00 is a night and stays. Equal times stay too, as a shift of 24 hours.
test.each([
  ['2026-03-06 18:00', '2026-03-06 08:00', '2026-03-06 18:00'],
  // Only the time was picked: the date is still the one after the whole day.
  ['2026-03-07 18:00', '2026-03-06 08:00', '2026-03-06 18:00'],
  ['2026-03-07 07:00', '2026-03-06 19:00', '2026-03-07 07:00'],
  ['2026-03-07 08:00', '2026-03-06 08:00', '2026-03-07 08:00'],
])('a whole day that first ends %s and then starts %s ends %s', (ended, start, end) => {
  const before = { start: local('2026-03-06 00:00'), end: local(ended) };
  const days = { from: '2026-03-06', to: '2026-03-06' };
  expect(endForStart(before, local(start), days)).toBe(local(end));
});

test('a time is told by the hospital’s clock too where that differs', () => {
  const boston = hospitalOf('harbor', { name: 'Harbor General', location: 'Boston, MA' });
  const at = (time: string, hospital = boston) => timeAtHospital(local(time), hospital);
  // The time is held together by non-breaking spaces, which are made plain here so that the
  // expected texts can be typed as usual.
  const words = (text?: string) => text?.replaceAll('\u00a0', ' ');
  expect(words(at('2026-03-06 07:00'))).toBe('8:00 AM at Harbor General');
  // 23:30 here is already half past midnight in Boston, so the day is told along with the time.
  expect(words(at('2026-03-06 23:30'))).toBe('Sat, Mar 7, 12:30 AM at Harbor General');
  expect(at('2026-03-06 07:00', hospitalOf('near', { location: 'Duluth, MN' }))).toBeUndefined();
  expect(at('2026-03-06 07:00', hospitalOf('somewhere'))).toBeUndefined();
});

/**
 * Its type is the one that its hours would give it anyway. The test of types further down depends
 * on that.
 */
const stored = shiftOf('s', '2026-03-06 07:00', '2026-03-06 19:00', {
  type: 'day',
  hospitalId: 'alder',
  notes: 'Gate 4',
});

// The store outlives each test, and `setState` merges, so only these four lists are put back. The
// shift starts out with an open change of the calendar, so that a test can see whether a save
// settles it.
beforeEach(() =>
  useStore.setState({
    shifts: [stored],
    assignments: [assignmentOf('birch-block', { hospitalId: 'birch' })],
    hospitals: [hospitalOf('alder'), hospitalOf('birch', { name: 'Birch' })],
    changedShiftIds: ['s'],
  }),
);

/** Saves these changes, as the form gives them. */
function save(changes: Partial<ReturnType<typeof shiftFormSchema.parse>>, seen?: Shift) {
  // The form is filled from the constant and not from the store, so a test can let the two drift
  // apart, as a sync does while the form is open. `changes` is also passed alone, since only those
  // fields are written to a stored shift.
  const all = { ...shiftFormSchema.parse(shiftFormDefaults(stored, new Date())), ...changes };
  saveShiftEdit('s', changes, all, seen);
  return useStore.getState().shifts.find(({ id }) => id === 's');
}

test('a save changes what was changed in the form, and what follows from it', () => {
  useStore.setState({ shifts: [{ ...stored, title: 'Moved by a sync' }] });
  expect(save({ notes: undefined })).toMatchObject({
    title: 'Moved by a sync',
    hospitalId: 'alder',
  });
  // These saves build on each other. The assignment brings its hospital along, leaving it keeps
  // that hospital, and an emptied title falls back to the default, here the hospital's name.
  expect(save({ assignmentId: 'birch-block' })).toMatchObject({ hospitalId: 'birch' });
  expect(save({ assignmentId: undefined })).toMatchObject({ hospitalId: 'birch' });
  expect(save({ title: '' })?.title).toBe('Birch');
});

test('a shift that leaves its assignment is at the hospital that its location names', () => {
  const hospitals = ['Alder Clinic', 'Birch Hospital'].map((name) => hospitalOf(name, { name }));
  const assignments = [assignmentOf('block', { hospitalId: 'Birch Hospital' })];
  const own = { ...stored, assignmentId: 'block', hospitalId: 'Birch Hospital' };
  useStore.setState({ hospitals, assignments, shifts: [own] });
  expect(save({ location: 'Alder Clinic' })).toMatchObject({ hospitalId: 'Birch Hospital' });
  // The key counts even though its value is undefined: a field is changed if it is in `changes`.
  // With the location alone, as above, the hospital isn't touched.
  const moved = save({ location: 'Alder Clinic', assignmentId: undefined });
  expect(moved).toMatchObject({ hospitalId: 'Alder Clinic', assignmentId: undefined });
});

test('a save keeps what was called off, but not the copy of a job that stands twice', () => {
  const off = { ...stored, sourceState: 'cancelled' } as const;
  const twin = { ...off, sameJobAs: 'kept' };
  for (const seen of [off, twin]) {
    useStore.setState({ shifts: [seen, { ...stored, id: 'kept' }] });
    const saved = save({ notes: 'Gate 5' }, seen);
    expect(saved).toMatchObject({ notes: 'Gate 5' });
    // `keptAt` is set for the cancelled shift, whose save says that it is still on. For the twin
    // it stays unset, since keeping both would have one job paid twice.
    expect(saved?.keptAt === undefined).toBe(seen === twin);
  }
});

test('an assignment that was deleted after it was chosen is none', () => {
  expect(save({ assignmentId: 'gone' })?.assignmentId).toBeUndefined();
  const all = shiftFormSchema.parse(shiftFormDefaults(undefined, new Date()));
  saveShiftEdit('new', all, { ...all, assignmentId: 'gone' }, undefined);
  const added = useStore.getState().shifts.find(({ id }) => id === 'new');
  expect(added).toMatchObject({ assignmentId: undefined, source: 'manual' });
});

test('a shift keeps the type that its title gave it, and none that its old times gave it', () => {
  const night = { start: local('2026-03-06 19:00'), end: local('2026-03-07 07:00') };
  // "day" was no more than what the old hours gave, so it goes with them. "call" below differs
  // from what the hours say, so it must have come from elsewhere and survives the same move.
  expect(save(night)?.type).toBeUndefined();
  useStore.setState({ shifts: [{ ...stored, type: 'call' }] });
  expect(save(night)?.type).toBe('call');
});

test('whether a shift is on call is told by the title of a new one, and then by the user', () => {
  const typeOf = (fields: Partial<Parameters<typeof shiftFormSchema.parse>[0]>) => {
    const form = { ...shiftFormDefaults(undefined, new Date(stored.start)), ...fields };
    const all = shiftFormSchema.parse(form);
    saveShiftEdit('new', all, all, undefined);
    const { shifts } = useStore.getState();
    // Taken out again, or the next call would edit this shift instead of adding one.
    useStore.setState({ shifts: shifts.filter(({ id }) => id !== 'new') });
    const added = shifts.find(({ id }) => id === 'new');
    // `onCall` exists only in the form; what is stored is the type.
    expect(added).not.toHaveProperty('onCall');
    return added?.type;
  };
  expect(typeOf({ title: 'GI call' })).toBe('call');
  // Neither the user nor the title says anything here, so no type is stored. An explicit "no", as
  // in the last case, does store one, by the hours.
  expect(typeOf({ title: 'GI' })).toBeUndefined();
  expect(typeOf({ title: 'GI', onCall: true })).toBe('call');
  expect(typeOf({ title: 'GI call', onCall: false })).toBe('day');

  expect(save({ onCall: true })).toMatchObject({ type: 'call' });
  expect(save({ title: 'GI call' })?.type).toBe('call');
  // Off again, it has the type of its hours, and not none: only a type is learned.
  const night = { start: local('2026-03-06 19:00'), end: local('2026-03-07 07:00') };
  expect(save({ onCall: false, ...night })?.type).toBe('night');
});

test('a shift of whole days that was synced elsewhere begins and ends at midnight here', () => {
  const allDay = allDayShiftOf('s', ['2026-03-06', '2026-03-07'], '-08:00');
  useStore.setState({ shifts: [allDay] });
  const form = shiftFormDefaults(allDay, new Date());
  // Midnight at -08:00 is 2:00 here. The form goes by the dates of the shift instead and shows
  // midnight on this clock.
  expect([form.start, form.end]).toEqual(['2026-03-06 00:00', '2026-03-07 00:00'].map(local));

  const all = shiftFormSchema.parse(form);
  saveShiftEdit('s', { notes: 'Gate 5' }, { ...all, notes: 'Gate 5' }, undefined);
  expect(useStore.getState().shifts[0]).toMatchObject({ start: allDay.start, end: allDay.end });
  const start = local('2026-03-06 07:00');
  // Only the start was changed, but the end is written with it as the form showed it. Otherwise
  // the shift would keep the end of the other zone, 2:00 on March 7 here.
  saveShiftEdit('s', { start }, { ...all, start }, undefined);
  expect(useStore.getState().shifts[0]).toMatchObject({ start, end: local('2026-03-07 00:00') });
});

test('only a change of the calendar that was seen is settled', () => {
  save({ notes: 'Gate 5' });
  expect(useStore.getState().changedShiftIds).toEqual(['s']);
  useStore.setState({ shifts: [{ ...stored, sourceState: 'cancelled' }] });
  // The form had opened before the event was cancelled, so the user can't have answered that, and
  // the change stays open. Only the next save has seen the shift as it is stored.
  save({ notes: 'Gate 5' }, stored);
  expect(useStore.getState().changedShiftIds).toEqual(['s']);
  save({ notes: 'Gate 6' }, { ...stored, sourceState: 'cancelled' });
  expect(useStore.getState().changedShiftIds).toEqual([]);
});

test('a shift that the calendar cancelled is back once the user saves it', () => {
  const cancelled = { ...stored, deletedAt: stored.createdAt };
  useStore.setState({ shifts: [cancelled] });
  expect(save({ notes: 'Still on' }, cancelled)).toMatchObject({ notes: 'Still on' });
  expect(useStore.getState()).toMatchObject({ changedShiftIds: [] });
  expect(useStore.getState().shifts[0]?.deletedAt).toBeUndefined();
});

test('a deleted shift leaves only those receipts unmatched that no other shift holds', () => {
  const receipts = ['whole', 'split'].map((id) => receiptOf({ id }));
  // Both receipts are linked to the shift "s", but "split" is shared with another one.
  const allocations = [
    allocationOf({ id: 'a', receiptId: 'whole', shiftId: 's' }),
    allocationOf({ id: 'b', receiptId: 'split', shiftId: 's' }),
    allocationOf({ id: 'c', receiptId: 'split', shiftId: 'other' }),
  ];
  const textFor = (shiftId: string) =>
    lostReceiptsText(sharesByShift({ receipts, allocations }).get(shiftId) ?? [], allocations);
  // Of two receipts one is also held elsewhere, which leaves 2 - 1 = 1 to become unmatched. For
  // "other" that is 1 - 1 = 0, so the first sentence is left out, and without receipts there is no
  // text at all.
  expect(textFor('s')).toBe(
    '1 linked receipt will become unmatched. 1 split receipt loses this shift’s share.',
  );
  expect(textFor('other')).toBe('1 split receipt loses this shift’s share.');
  expect(textFor('none')).toBeUndefined();
});
