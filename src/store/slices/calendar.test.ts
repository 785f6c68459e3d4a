/*
 * Runs the calendar actions against the real store and checks the state they leave behind. The
 * tests put records straight into the store with setState, call an action through state(), and
 * read state() again, since each change makes a new state object. They cover changed shifts, the
 * choice of calendars, sync results, removal of the sample, cursors that are dropped when rules
 * change, and suggested assignments. Times compare with the fixed NOW and LATER, so a stamp shows
 * which step wrote it.
 */
import { expect, test } from 'vitest';
import { blockOf } from '@/domain/calendar/test-world/records';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import type { Shift } from '@/domain/records/shift';
import { wholeDays } from '@/domain/shifts/shift-days';
import { assignmentOf, hospitalOf } from '@/domain/shifts/test-records';
import { useStore } from '../store';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

startFresh();

/**
 * The user edited both title and location, but the calendar disagrees about the title alone. That
 * difference lets a test tell a field that is taken over from one that stays the user's.
 */
const changed: Shift = {
  id: 's1',
  title: 'Mine',
  start: '2026-03-10T13:00:00.000Z',
  end: '2026-03-11T01:00:00.000Z',
  source: 'google',
  createdAt: NOW,
  updatedAt: NOW,
  userEditedFields: ['title', 'location'],
  sourceState: 'changed',
  sourceConflicts: [{ field: 'title', calendar: 'Theirs' }],
};

test('a changed shift keeps the values of the user or takes those of the calendar', () => {
  useStore.setState({ shifts: [changed, { ...changed, id: 's2' }], changedShiftIds: ['s1', 's2'] });
  // The fixtures carry NOW, so moving the clock on proves that the LATER stamps below come from
  // the two actions.
  setClock(LATER);
  state().confirmShiftChange('s1');
  state().takeCalendarVersion('s2');
  expect(state().changedShiftIds).toEqual([]);
  // s1 keeps 'Mine' and is merely settled. s2 takes 'Theirs', so title leaves its
  // userEditedFields, while location stays in because the calendar had no conflict there.
  expect(state().shifts).toMatchObject([
    { title: 'Mine', sourceState: 'active', updatedAt: LATER },
    { title: 'Theirs', sourceState: 'active', userEditedFields: ['location'], userEditedAt: LATER },
  ]);
});

test('whole days that a shift takes from its calendar are no hours of work', () => {
  // The end date is exclusive: 10 to 12 March covers the 10th and the 11th, which is why wholeDays
  // is expected to give '2026-03-11' as the last day.
  const dates = { startDate: '2026-03-10', endDateExclusive: '2026-03-12' };
  const times = { start: '2026-03-10T05:00:00.000Z', end: '2026-03-12T05:00:00.000Z' };
  const calendar = { provider: 'google', calendarId: 'family' } as const;
  const event = { externalId: 'e', title: 'Mercy nights', ...times, dates };
  // The conflicts hold only instants, which look like a shift of 48 hours. That these are whole
  // days is recorded in the mirrored event's dates, and the shift shares its externalId and
  // calendarId with that event.
  const asked: Shift = {
    ...changed,
    externalId: 'e',
    calendarId: 'family',
    userEditedFields: ['start', 'end'],
    sourceConflicts: [
      { field: 'start', calendar: times.start },
      { field: 'end', calendar: times.end },
    ],
  };
  const calendarMirror = [{ ...calendar, events: [event], seenAt: NOW }];
  useStore.setState({ shifts: [asked], calendarMirror });
  state().takeCalendarVersion('s1');
  expect(state().shifts.map(wholeDays)).toEqual([{ from: '2026-03-10', to: '2026-03-11' }]);
});

test('the calendars to read follow the choice, which is no edit of the shared rules', () => {
  const calendars = ['a', 'b'].map((id) => ({ id, name: id, selected: false }));
  state().setCalendarConnection({ provider: 'google', calendars });
  state().toggleCalendar('b');
  // Chosen after 'b' on purpose: the expected ids are ['a', 'b'], so they follow the order of the
  // calendar list and not the order of the choices.
  state().toggleCalendar('a');
  expect(state().filterRules.calendarIds).toEqual(['a', 'b']);
  state().toggleCalendar('b');
  expect(state().filterRules.calendarIds).toEqual(['a']);
  expect(state().calendar.provider).toBe('google');
  // Three toggles have rewritten filterRules by now without a stamp. The keyword edit that follows
  // is a real edit of the rules and does get one.
  expect(state().settingStamps).toEqual({});
  state().setFilterRules({ includeKeywords: ['er'] });
  expect(state().settingStamps).toEqual({ filterRules: NOW });
});

test('a sync result comes with the connection and puts changes up for review once', () => {
  // s1 already waits for review before the sync reports it again, so a plain append would list it
  // twice.
  useStore.setState({ shifts: [changed], changedShiftIds: ['s1'] });
  const notice = { shiftId: 's1', kind: 'changed', hasLinkedReceipts: false } as const;
  const after = { ...state().calendar, lastSyncAt: NOW };
  let changes = 0;
  // Each write to the store calls the listener once, so the counter shows how many steps the sync
  // result took. It is detached before the expectations.
  const unsubscribe = useStore.subscribe(() => (changes += 1));
  state().applySyncResult(
    { newCandidates: [], updatedCandidates: [], updatedShifts: [], notices: [notice] },
    after,
  );
  unsubscribe();
  expect(state().calendar).toEqual(after);
  expect(state().changedShiftIds).toEqual(['s1']);
  // Were the app to end between two changes, the calendar's news would be saved without its cursor.
  expect(changes).toBe(1);
});

test('the receipts of a shift that a sync moves go by the rules of its new assignment', () => {
  const rules = { reimbursableCategories: ['lodging'], taxDeductibleCategories: [] } as const;
  const block = { title: 'Block', startDate: '2026-04-01', endDate: '2026-04-02' } as const;
  const assign = (fields: object) =>
    state().saveAssignment({ ...block, hospitalId: 'h', status: 'active', ...fields });
  const before = assign({});
  // The two assignments differ in their rules for lodging alone: the first is saved without rules
  // of its own, the second reimburses no category.
  const after = assign({ rules: { ...rules, reimbursableCategories: [] } });
  const shift = { ...changed, assignmentId: before };
  useStore.setState({ shifts: [shift] });
  const amounts = { amountCents: 9000, merchant: 'Inn', date: '2026-03-10' };
  const id = state().saveReceipt({ ...amounts, category: 'lodging', source: 'manual' });
  // The whole 9000 cents go to s1, so the receipt's class depends on the assignment of that one
  // shift.
  state().setAllocations(id, [{ shiftId: 's1', amountCents: 9000 }]);
  expect(state().receipts[0]?.classification).toBe('reimbursable');

  // A new object with another assignmentId stands for the move. The receipt itself is not part of
  // the sync result, yet has to go from 'reimbursable' to 'personal'.
  const updatedShifts = [{ ...shift, assignmentId: after }];
  const nothing = { newCandidates: [], updatedCandidates: [], notices: [] };
  state().applySyncResult({ ...nothing, updatedShifts }, state().calendar);
  expect(state().receipts[0]?.classification).toBe('personal');
});

test('the sample leaves with its shifts, their receipts stay, and the next one begins anew', () => {
  // The sample shift is s1, made from the same fixture but with source 'demo' and no conflicts.
  // Its google twin s2 shows that real findings survive.
  const { sourceConflicts: _none, ...shift } = { ...changed, source: 'demo' as const };
  const mirrorOf = (provider: 'demo' | 'google') => ({
    provider,
    calendarId: 'work',
    seenAt: NOW,
    events: [],
  });
  useStore.setState({
    shifts: [shift, { ...changed, id: 's2' }],
    changedShiftIds: ['s1', 's2'],
    calendarMirror: [mirrorOf('demo'), mirrorOf('google')],
  });
  const inn = {
    amountCents: 9000,
    merchant: 'Inn',
    date: '2026-03-10',
    category: 'lodging',
  } as const;
  const id = state().saveReceipt({ ...inn, source: 'manual' });
  state().setAllocations(id, [{ shiftId: 's1', amountCents: 9000 }]);

  state().removeSampleFindings();
  // toMatchObject compares the length of arrays too, so these lists also prove that the sample's
  // entries are gone. The receipt stays while its allocation to s1 goes.
  expect(state()).toMatchObject({
    shifts: [{ id: 's2' }],
    changedShiftIds: ['s2'],
    calendarMirror: [{ provider: 'google' }],
    receipts: [{ id }],
    allocations: [],
  });
});

test('events turned down before are asked for again once the rules would admit them', () => {
  const window = { from: NOW, to: LATER };
  const cursor = { kind: 'google', syncToken: 't', window } as const;
  const calendars = [{ id: 'a', name: 'a', selected: true, cursor }];
  const source = { provider: 'outlook', calendars, lastSyncAt: null, lastError: null } as const;
  const pattern = { id: 'p', kind: 'title', value: 'call', createdAt: NOW } as const;
  // Puts the pattern and both connections back with their cursors, makes one change, and gives the
  // cursor of the first calendar of the main connection and of each further one. Rules and
  // hospitals are not reset between calls, so the order of the expectations below matters.
  const cursors = (change: () => void) => {
    useStore.setState({ ignorePatterns: [pattern] });
    state().setCalendarConnection({ provider: 'google', calendars, connections: [{ ...source }] });
    change();
    const { calendar } = state();
    return [calendar, ...(calendar.connections ?? [])].map(({ calendars: [one] }) => one?.cursor);
  };
  // Choosing calendars does not alter which events the rules admit, so both cursors stay and the
  // next sync can go on from them.
  expect(cursors(() => state().setFilterRules({ calendarIds: ['a'] }))).toEqual([cursor, cursor]);
  const gone = [undefined, undefined];
  expect(cursors(() => state().setFilterRules({ includeKeywords: ['new'] }))).toEqual(gone);
  expect(cursors(() => state().setAvailabilityRules({ skipFreeEvents: true }))).toEqual(gone);
  expect(cursors(() => state().removeIgnorePattern('p'))).toEqual(gone);
  // The same setting was already turned on two expectations earlier. Setting it to the value it
  // has changes nothing, so the cursors stay.
  const again = () => state().setAvailabilityRules({ skipFreeEvents: true });
  expect(cursors(again)).toEqual([cursor, cursor]);
  // Saving a hospital for the first time drops the cursors. Saving it again with just an agency
  // added keeps them, which relies on the first save still being in the store.
  const hospital = { id: 'h', name: 'Larkspur' };
  expect(cursors(() => state().saveHospital(hospital))).toEqual(gone);
  expect(cursors(() => state().saveHospital({ ...hospital, agency: 'Northstar' }))).toEqual([
    cursor,
    cursor,
  ]);
});

test('a suggested assignment is made once, or widens one that exists', () => {
  const suggestion = (id: string, startDate: string, endDateExclusive: string) =>
    ({
      id,
      event: blockOf(startDate, endDateExclusive, { externalId: id, title: 'Waco block' }),
      reasons: [],
      status: 'pending',
      discoveredAt: NOW,
    }) satisfies AssignmentSuggestion;
  // A shift of ten hours that belongs to no assignment. It is built from picked fields, so the
  // conflicts and the edited fields of the fixture stay out.
  const loose = (id: string, day: string) => {
    const { title, source, createdAt, updatedAt } = changed;
    const times = { start: `${day}T13:00:00.000Z`, end: `${day}T23:00:00.000Z` };
    return { id, title, source, createdAt, updatedAt, ...times };
  };
  useStore.setState({
    shifts: [loose('s1', '2026-03-10'), loose('s2', '2026-03-17'), loose('s3', '2026-03-21')],
    assignmentSuggestions: [
      suggestion('one', '2026-03-09', '2026-03-14'),
      suggestion('two', '2026-03-16', '2026-03-21'),
    ],
  });

  const pay = { rateCents: 20_000, unit: 'hour' } as const;
  // An earlier assignment at the same hospital, whose pay the new one is expected to take over.
  const last = assignmentOf('last', { hospitalId: 'h1', startDate: '2026-02-02', pay });
  useStore.setState({ hospitals: [hospitalOf('h1')], assignments: [last] });
  const id = state().createAssignmentFromSuggestion('one', 'h1');
  // The first call accepted the suggestion, so it is no longer pending. The second call gives null
  // and must not create another assignment.
  expect(state().createAssignmentFromSuggestion('one', 'h1')).toBeNull();
  const own = () => state().shifts.filter(({ assignmentId }) => assignmentId === id).length;
  state().attachSuggestionToAssignment('two', id ?? '');
  // Their shifts join in a step of its own, which the user can take back.
  expect(own()).toBe(0);
  // The start comes from suggestion 'one'. The end comes from 'two', whose exclusive end of 21
  // March makes 20 March the last day. The earlier assignment stays as it was, and no third one
  // appears.
  expect(state().assignments).toMatchObject([
    last,
    { id, title: 'Waco block', startDate: '2026-03-09', endDate: '2026-03-20', pay },
  ]);
  expect(state().assignmentSuggestions).toMatchObject([
    { status: 'accepted', assignmentId: id },
    { status: 'accepted', assignmentId: id },
  ]);
});
