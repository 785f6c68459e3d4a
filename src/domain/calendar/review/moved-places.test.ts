/*
 * Checks how a shift follows its event when the calendar changes its location or title. Most cases
 * call `followPlace` directly with the shift before and after the change, and expect one of three
 * results: the hospital and assignment that the new text tells of, neither of them, or those that
 * it had. The cases that go through `syncOf` check what a whole sync makes of this: the updated
 * shift, and whether the user gets a notice.
 */
import { describe, expect, it, test } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { assignmentOf, shiftOf } from '../../shifts/test-records';
import { detectionContext } from '../detection/test-fixtures';
import { eventOf, shiftOf as eventShiftOf } from '../test-world/records';
import { syncOf } from '../test-world/sync-of';
import { followPlace } from './moved-places';

/**
 * `at-cedar` starts on March 5. A shift on March 9 can therefore take it over when it moves to
 * Cedar Clinic, and one on March 2 can't.
 */
const context = detectionContext({
  hospitals: [
    { id: 'pine', name: 'Pine Ridge Hospital', location: 'Duluth, MN' },
    { id: 'cedar', name: 'Cedar Clinic', location: 'Fargo, ND' },
  ],
  assignments: [
    assignmentOf('at-pine', { hospitalId: 'pine' }),
    assignmentOf('at-cedar', { hospitalId: 'cedar', startDate: '2026-03-05' }),
  ],
});

const PINE = 'Pine Ridge Hospital, Duluth, MN';
const atPine = { location: PINE, hospitalId: 'pine', assignmentId: 'at-pine' };
const atCedar = { hospitalId: 'cedar', assignmentId: 'at-cedar' };

/** Where the shift is worked once the calendar names another location. */
function placeAfter(location: string | undefined, fields: Partial<Shift> = atPine) {
  const shift = shiftOf('s', '2026-03-09 07:00', '2026-03-09 19:00', fields);
  const { hospitalId, assignmentId } = followPlace(shift, { ...shift, location }, context);
  return { hospitalId, assignmentId };
}

/**
 * `toEqual` treats an undefined field like a missing one, so these rows don't show whether the
 * fields were removed. The tests with `not.toHaveProperty` do.
 */
const NOWHERE = { hospitalId: undefined, assignmentId: undefined };
const UNMOVED = { hospitalId: 'pine', assignmentId: 'at-pine' };

// The shift goes to a stored hospital that the new location names, and loses its place when the
// text names a strange one or another town. Nothing changes for empty text, a ward, or the old
// hospital or its town. The same town alone doesn't settle it: `Lakeview Clinic` in Duluth is
// elsewhere, while `Heart Center` in Duluth may be part of the same hospital. The letters `OR`
// don't send the shift to another state.
test.each([
  ['Cedar Clinic, Fargo, ND', atCedar],
  ['Lakeview Clinic, Fargo, ND', NOWHERE],
  ['Bismarck ND', NOWHERE],
  ['Lakeview Clinic, Duluth, MN', NOWHERE],
  [undefined, UNMOVED],
  [' ', UNMOVED],
  ['ICU, 4 West', UNMOVED],
  ['Main OR', UNMOVED],
  ['Pine Ridge Hospital, OR', UNMOVED],
  ['Heart Center, Duluth, MN', UNMOVED],
  ['Duluth, MN 55805', UNMOVED],
  ['Pine Ridge Hospital, Tower B', UNMOVED],
])('a shift at a hospital in Duluth that moves to %j', (location, place) => {
  expect(placeAfter(location)).toEqual(place);
});

// Without a location, only the title can tell the place, and the old title must have pointed to
// Pine Ridge first. That is why `Diabetes clinic` clears the place after `ED Pine Ridge Hospital`
// but not after `Day shift`, where even `ED Cedar Clinic` moves nothing.
test.each([
  ['ED Pine Ridge Hospital', 'ED Cedar Clinic', atCedar],
  ['ED Pine Ridge Hospital', 'ED Lakeview Medical Center 7a-7p', NOWHERE],
  ['ED Pine Ridge Hospital', 'ED Lakeview Clinic', NOWHERE],
  ['Pine Ridge nights', 'Night shift', UNMOVED],
  ['ED Pine Ridge Hospital', 'Diabetes clinic', NOWHERE],
  ['Day shift', 'Diabetes clinic', UNMOVED],
  ['Day shift', 'ED Cedar Clinic', UNMOVED],
  ['Pine Ridge ED day', 'Stonebrook ED day', NOWHERE],
  ['Pine Ridge ED day', 'Backup ED day', UNMOVED],
])('a shift without a location at Pine Ridge, renamed from "%s" to "%s"', (from, to, place) => {
  const shift = shiftOf('s', '2026-03-09 07:00', '2026-03-09 19:00', {
    title: from,
    hospitalId: 'pine',
    assignmentId: 'at-pine',
  });
  const { hospitalId, assignmentId } = followPlace(shift, { ...shift, title: to }, context);
  expect({ hospitalId, assignmentId }).toEqual(place);
});

const CEDAR = 'Cedar Clinic, Fargo, ND';

// Short names count as well: `Pine Ridge` to `Cedar` is a full move. From `Tower B` nothing
// follows, as that text never named the hospital.
test.each([
  ['Pine Ridge', 'Stonebrook', NOWHERE],
  ['Pine Ridge ED', 'Stonebrook ER, Duluth, MN', NOWHERE],
  ['Pine Ridge', 'MICU', UNMOVED],
  ['Pine Ridge', 'Cedar', atCedar],
  ['Tower B', 'Stonebrook', UNMOVED],
])('a shift at Pine Ridge that moves from "%s" to "%s"', (from, to, place) => {
  expect(placeAfter(to, { ...atPine, location: from })).toEqual(place);
});

test('a shift leaves a hospital that is known by its initials, and comes back by its full name', () => {
  const known = {
    ...context,
    hospitals: [{ id: 'nrmc', name: 'NRMC' }],
    assignments: [assignmentOf('at-nrmc', { hospitalId: 'nrmc' })],
  };
  const location = 'Northern Regional Medical Center';
  const there = { location, hospitalId: 'nrmc', assignmentId: 'at-nrmc' };
  const shift = shiftOf('s', '2026-03-09 07:00', '2026-03-09 19:00', there);
  const moved = (from: Shift, to: string) => followPlace(from, { ...from, location: to }, known);
  expect(moved(shift, `${location}, MICU`)).toMatchObject({ assignmentId: 'at-nrmc' });
  // The last name has the same initials as the stored `NRMC`. It still has to count as elsewhere,
  // because the shift spelled out another name for them before.
  for (const elsewhere of ['Stonebrook', 'Lakeview Clinic', 'Norwood Regional Medical Center']) {
    const away = moved(shift, elsewhere);
    expect(away).not.toHaveProperty('hospitalId');
    expect(away).not.toHaveProperty('assignmentId');
    // While away, the shift has no hospital, so `followPlace` works from `NO_HOSPITAL`. The full
    // name then leads back to `NRMC` and to its assignment on that day.
    if (elsewhere === 'Lakeview Clinic') expect(moved(away, location)).toEqual(shift);
  }
});

describe('a location that the calendar only writes anew', () => {
  const street = '12 Elm Street, Duluth, MN 55801, USA';
  const nrmc = { id: 'nrmc', name: 'NRMC' };
  const full = 'Northern Regional Medical Center';

  it.each([
    ['Pine Ridge', 'Pine Ridge Hospital', false],
    ['Pine Ridge Hospital', `Pine Ridge Hospital, ${street}`, false],
    [`Pine Ridge Hospital, ${street}`, 'Pine Ridge Hospital - 12 Elm St, Duluth MN', false],
    ['Pine Ridge Hospital, ICU', `PINE RIDGE HOSPITAL, ICU, ${street}`, false],
    [undefined, PINE, false],
    ['Room 4', `Room 4, ${street}`, false],
    ['NRMC', `${full}, ${street}`, false],
    [full, 'Norwood Regional Medical Center', true],
    [PINE, undefined, true],
    ['Pine Ridge Hospital, ICU', 'Pine Ridge Hospital, ED', true],
    ['Pine Ridge Hospital, 4 West', 'Pine Ridge Hospital, 5 East', true],
    ['Pine Ridge Hospital 4W', 'Pine Ridge Hospital 5E', true],
    ['Pine Ridge Hospital', 'Pine Ridge Hospital, Hibbing, MN', true],
    ['https://video.example/1', 'https://video.example/2', true],
    ['Pine Ridge Hospital', 'Pine Ridge Clinic', true],
    [`Pine Ridge Hospital, ${street}`, 'Pine Ridge Hospital, 400 Oak Avenue, Duluth, MN', true],
    ['Duluth, MN', street, true],
    [PINE, CEDAR, true],
  ])('asks only if the place may be another: from %j to %j', (from, to, asks) => {
    const event = eventOf({ location: from });
    // Old and new text are compared in the light of the shift's hospital, so the rows that start
    // from the initials or the full name need a shift at `nrmc`.
    const hospitalId = from === 'NRMC' || from === full ? 'nrmc' : 'pine';
    const shifts = [eventShiftOf(event, { hospitalId })];
    const state = { hospitals: [...context.hospitals, nrmc], assignments: [], shifts };
    const noticesOf = (changes: Partial<CalendarEvent>) =>
      syncOf([{ ...event, location: to, ...changes }], state, []).notices.length;
    expect(noticesOf({})).toBe(asks ? 1 : 0);
    // A new end is news in itself, so a notice comes even where the location is only reworded.
    // Where the place may be another too, there is still just one.
    expect(noticesOf({ end: '2025-03-10T20:00:00.000Z' })).toBe(1);
  });
});

test('a sync takes a shift along to the hospital that its event moved to', () => {
  const event = eventOf({ location: PINE });
  const accepted = eventShiftOf(event, { hospitalId: 'pine' });
  const state = { ...context, shifts: [accepted], assignments: [] };
  const { updatedShifts } = syncOf([{ ...event, location: CEDAR }], state, []);
  expect(updatedShifts).toMatchObject([{ location: CEDAR, hospitalId: 'cedar' }]);
});

describe('a shift that moves to another hospital', () => {
  it('has the assignment there of its own day, or none', () => {
    const early = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:00', atPine);
    const moved = followPlace(early, { ...early, location: CEDAR }, context);
    expect(moved).toMatchObject({ hospitalId: 'cedar' });
    // The old assignment must not stay behind either, or the shift would be paid by Pine Ridge's
    // terms at Cedar Clinic.
    expect(moved).not.toHaveProperty('assignmentId');
  });

  it('leaves a hospital whose city and state stand apart', () => {
    const pine = { id: 'pine', name: 'Pine Ridge', location: 'Duluth', state: 'MN' as const };
    const before = shiftOf('s', '2026-03-09 07:00', '2026-03-09 19:00', {
      location: 'Pine Ridge',
      hospitalId: 'pine',
    });
    // `ED` names no hospital, so only the town can tell that the shift left. It has to be compared
    // with a city and a state from two separate fields.
    const after = { ...before, location: 'ED, Fargo, ND 58102' };
    const moved = followPlace(before, after, { ...context, hospitals: [pine], assignments: [] });
    expect(moved).not.toHaveProperty('hospitalId');
  });

  it('leaves a hospital without a town for another town than it said before', () => {
    // This hospital has no town of its own. Duluth is known only from the shift's earlier
    // location, which is what Fargo is measured against.
    const pine = { id: 'pine', name: 'Pine Ridge Hospital' };
    const before = shiftOf('s', '2026-03-09 07:00', '2026-03-09 19:00', {
      location: PINE,
      hospitalId: 'pine',
    });
    const moved = (location: string) =>
      followPlace(before, { ...before, location }, { ...context, hospitals: [pine] }).hospitalId;
    expect([moved('ED, Fargo, ND 58102'), moved('ED, Duluth, MN')]).toEqual([undefined, 'pine']);
  });

  it('keeps its pay when its calendar adds an address in a suburb to a short name', () => {
    const suburb = 'Pine Ridge, 12 Quarry Lane, Hermantown, MN 55811';
    // Hermantown isn't Duluth, but the old text gave only a short name, and the new one adds an
    // address to it. From a location that did say Duluth, the same name in Fargo is another place,
    // as the last line here shows.
    expect(placeAfter(suburb, { ...atPine, location: 'Pine Ridge ED' })).toEqual(UNMOVED);
    expect(placeAfter(CEDAR, { ...atPine, location: suburb })).toEqual(atCedar);
    expect(placeAfter('Pine Ridge, Fargo, ND', atPine)).toEqual(NOWHERE);
  });

  it('stays where its location never pointed to, or where the user sent it', () => {
    // The old location doesn't name Pine Ridge, so the hospital didn't come from it, and a new
    // location can't take it away.
    expect(placeAfter(CEDAR, { ...atPine, location: 'Agency office' })).toEqual(UNMOVED);
    // The hospital is the user's own choice here, since no assignment brought it. `followPlace`
    // then leaves the shift as it is, though the new location names a stored hospital.
    const sent = { location: PINE, hospitalId: 'pine', userEditedFields: ['hospitalId' as const] };
    expect(placeAfter(CEDAR, sent)).toEqual({ hospitalId: 'pine' });
    // Without a hospital, it was at the one that isn't stored.
    expect(placeAfter(CEDAR, { location: 'Lakeview Clinic, Duluth, MN' })).toEqual(atCedar);
  });

  it('goes on following the calendar when its hospital came with an assignment', () => {
    // `hospitalId` is listed as edited, but `at-pine` has the same hospital, so it counts as
    // brought by the assignment and doesn't hold the shift in place.
    const userEditedFields: Shift['userEditedFields'] = ['title', 'assignmentId', 'hospitalId'];
    const shift = shiftOf('s', '2026-03-09 07:00', '2026-03-09 19:00', {
      ...atPine,
      userEditedFields,
    });
    const gone = followPlace(shift, { ...shift, location: 'Bismarck, ND' }, context);
    // Both place fields leave the list along with their values, and the edited title stays
    // protected. If `hospitalId` remained listed without an assignment, it could pass for the
    // user's choice once the shift has a hospital again.
    expect(gone.userEditedFields).toEqual(['title']);
    expect(followPlace(gone, { ...gone, location: PINE }, context)).toMatchObject(UNMOVED);
  });
});
