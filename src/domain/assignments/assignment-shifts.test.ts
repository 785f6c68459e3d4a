/*
 * Checks which loose shifts an assignment takes in when it is saved. Days come first: a shift must
 * start within the block and be in no assignment. Then comes the hospital: a stored id decides at
 * once, and without one the shift's title and location are read beside those of shifts known to be
 * there. Most cases therefore pair a shift that is placed, or names the hospital, with one that is
 * asked about. Titles and array positions often double as ids, so a result can be read straight
 * from them.
 */
import { describe, expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import { shiftOf } from '../shifts/test-records';
import { shiftsToAutoAttach } from './assignment-shifts';

/**
 * Both days count. The hospital is a bare id here; tests that need its name or town pass a list of
 * hospitals under the same id.
 */
const block = { startDate: '2026-03-02', endDate: '2026-03-04', hospitalId: 'alder' };

test('an assignment takes in the loose shifts of its days, but none of another hospital', () => {
  // The day of the start decides, not that of the end: "before" ends on the first day and stays
  // out, "last-night" ends after the last day and is in. With no hospitals passed, no texts are
  // read, so "loose" joins without telling its place.
  const shifts = [
    shiftOf('before', '2026-03-01 19:00', '2026-03-02 07:00'),
    shiftOf('loose', '2026-03-02 07:00', '2026-03-02 19:00'),
    shiftOf('alder', '2026-03-03 07:00', '2026-03-03 19:00', { hospitalId: 'alder' }),
    shiftOf('birch', '2026-03-03 07:00', '2026-03-03 19:00', { hospitalId: 'birch' }),
    shiftOf('taken', '2026-03-03 07:00', '2026-03-03 19:00', { assignmentId: 'other' }),
    shiftOf('last-night', '2026-03-04 19:00', '2026-03-05 07:00'),
  ];
  const ids = shiftsToAutoAttach(shifts, block).map(({ id }) => id);
  expect(ids).toEqual(['loose', 'alder', 'last-night']);
});

test('of a hospital’s place, only what lies elsewhere stays out', () => {
  const at = (location: string) =>
    shiftOf(location, '2026-03-02 07:00', '2026-03-02 19:00', { location });
  // One names the hospital, one a room, one just its town, and two another town, with and without
  // the comma.
  const shifts = ['Alder, Duluth, MN', 'Main OR', 'Duluth, MN', 'Fargo, ND', 'Fargo ND'].map(at);
  const joining = (hospital: { name: string; location?: string }) =>
    shiftsToAutoAttach(shifts, block, [{ id: 'alder', ...hospital }]).map(({ id }) => id);
  const here = ['Alder, Duluth, MN', 'Main OR', 'Duluth, MN'];
  expect(joining({ name: 'Alder Hospital', location: 'Duluth, MN' })).toEqual(here);
  // Where a hospital lies that has no more than a name, the shifts there tell.
  expect(joining({ name: 'alder' })).toEqual(here);
});

test('an assignment takes in no shift that its calendar places at another hospital', () => {
  // By position: the first names this hospital, the second a house that isn't stored, the third a
  // stored one in its title, and the last tells no place. So 0 and 3 are left, whether or not the
  // hospitals have a town.
  const shifts = [
    { title: 'Day', location: 'Pine Ridge Hospital' },
    { title: 'Day', location: 'Cedar Clinic' },
    { title: 'ED Birch' },
    { title: 'ED shift' },
  ].map((texts, at) => shiftOf(`${at}`, '2026-03-02 07:00', '2026-03-02 19:00', texts));
  for (const location of [undefined, 'Duluth, MN']) {
    const hospitals = [
      { id: 'alder', name: 'Pine Ridge Hospital', location },
      { id: 'birch', name: 'Birch Hospital', location },
    ];
    const ids = shiftsToAutoAttach(shifts, block, hospitals).map(({ id }) => id);
    expect(ids).toEqual(['0', '3']);
  }
});

test('a shift like those at another hospital stays out, unless nothing is known of this one', () => {
  const titled = (id: string, title: string, hospitalId?: string) =>
    shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00', { title, hospitalId });
  const loose = [titled('clinic', 'Clinic'), titled('day', 'Day shift'), titled('late', 'Late')];
  // The known shifts go in with the loose ones, since what is known is drawn from the same array.
  // One with the id of this hospital would come back as well, so the result is cut down to the
  // loose ones.
  const joining = (...known: Shift[]) =>
    shiftsToAutoAttach([...known, ...loose], block, [{ id: 'alder', name: 'Alder Hospital' }])
      .filter((shift) => loose.includes(shift))
      .map(({ id }) => id);
  const there = [titled('1', 'clinic', 'birch'), titled('2', 'Day shift', 'birch')];
  expect(joining(...there)).toEqual(['clinic', 'day', 'late']);
  // "Day shift" is now known at both hospitals. A text known here is accepted before those
  // elsewhere are looked at, so it joins, while "Clinic" is known at the other alone.
  expect(joining(...there, titled('3', 'Day shift', 'alder'))).toEqual(['day', 'late']);
});

test('what may name another stored hospital alone stays out', () => {
  // The first two point to the second hospital alone, by its initials and by its first word. The
  // third names that one and this one together, so it may join; the fourth has this one's own
  // initials.
  const titles = ['BRH nights', 'Bryson ED', 'BRH/Lakeside nights', 'LRMC nights', 'Nights'];
  // The ward of one is no name of another.
  titles.push('Surgical ICU');
  const shifts = titles.map((title) =>
    shiftOf(title, '2026-03-02 07:00', '2026-03-02 19:00', { title }),
  );
  // Others lie in its town, too.
  shifts.push({ ...shifts[5]!, id: 'town', location: 'Bryson City, NC' });
  const hospitals = [
    { id: 'alder', name: 'Lakeside Regional Medical Center' },
    { id: 'birch', name: 'Bryson Regional Hospital', location: 'Bryson City, NC' },
    { id: 'cedar', name: 'Dunmore Surgical Hospital' },
  ];
  const ids = shiftsToAutoAttach(shifts, block, hospitals).map(({ id }) => id);
  expect(ids).toEqual([...titles.slice(2), 'town']);
});

describe('beside shifts at "Harrow Hill"', () => {
  // Tells whether the second shift joins beside the first. Both share the title "ED" unless a case
  // gives another, so what differs between them is what the case is about.
  const joins = (named: Partial<Shift>, asked: Partial<Shift>, name = 'Harrow Hill Hospital') => {
    const shifts = [named, asked].map((texts, at) =>
      shiftOf(`${at}`, '2026-03-02 07:00', '2026-03-02 19:00', { title: 'ED', ...texts }),
    );
    const hospitals = [{ id: 'alder', name }];
    const joining = shiftsToAutoAttach(shifts, block, hospitals);
    // The one for which the assignment was made tells as much.
    const first = { ...shifts[0]!, assignmentId: 'a', hospitalId: 'alder' };
    // Asks again with the first shift already placed and assigned. It is then no longer loose and
    // drops out of the result, but the answer for the second must stay the same.
    expect(shiftsToAutoAttach([first, shifts[1]!], block, hospitals)).toEqual(joining.slice(1));
    return joining.length === 2;
  };

  // What could be the name of another house stays out, also with a town or a word like "ER" after
  // it. Rooms, staff, online meetings, streets and towns say nothing against this hospital, and
  // "Harrow ED" shares a word with it.
  test.each([
    ['Stonebrook', false],
    ['Stonebrook ER', false],
    ['Stonebrook Med Ctr', false],
    ['Stonebrook, Duluth, MN', false],
    ['Main OR', true],
    ['MICU', true],
    ['Cath lab', true],
    ['Med Surg, 4 West', true],
    ['Tower B', true],
    ['Nurse station 5', true],
    ['Triage MD', true],
    ['Cardiologist', true],
    ['Zoom', true],
    ['Microsoft Teams Meeting', true],
    ['12 Elm Street', true],
    ['Duluth, MN', true],
    ['12 Elm Street, Duluth, MN 55805, USA', true],
    ['Harrow ED', true],
  ])('one at %j joins its hospital: %s', (location, answer) => {
    expect(joins({ location: 'Harrow Hill, Duluth, MN' }, { location })).toBe(answer);
    // Beside a shift whose place is just "ED", even "Stonebrook" joins: nothing there shows that
    // the schedule writes names of houses as places.
    expect(joins({ location: 'ED' }, { location })).toBe(true);
  });

  // With the words that both titles share set aside, the rest is compared: "Stonebrook" stands
  // where "Harrow Hill" did and is taken for a house, while "Backup" or "Twilight" isn't.
  // "General" alone is ordinary too, but "General Hospital" is a name.
  test.each([
    ['Harrow Hill ED day', 'Stonebrook ED day', false],
    ['ED day Harrow Hill', 'ED day Stonebrook', false],
    ['Harrow Hill ED day', 'ED day', true],
    ['Harrow Hill ED day', 'Backup ED day', true],
    ['Harrow Hill ED day', 'Twilight ED', true],
    ['Harrow Hill surgery call', 'General surgery call', true],
    ['Harrow Hill surgery call', 'General Hospital surgery call', false],
    ['Harrow Hill ED day', 'Night shift w/ resident', true],
    ['ED day Harrow Hill', 'ED day w/ Lee', true],
  ])('%j and %j both join: %s', (title, other, answer) => {
    expect(joins({ title }, { title: other })).toBe(answer);
  });

  test('one that writes out the initials of a hospital is there', () => {
    const full = { location: 'Northern Regional Medical Center' };
    expect(joins(full, { location: 'Stonebrook Medical Center' }, 'NRMC')).toBe(false);
    expect(joins(full, { location: 'Stonebrook' }, 'NRMC')).toBe(false);
    expect(joins(full, { title: 'Night Northern Regional Medical Center' }, 'NRMC')).toBe(true);
    // "Norwood Regional Medical Center" has the initials NRMC as well. The first shift, which is
    // placed, shows that they stand for "Northern" here, so the second joins and its namesake
    // doesn't.
    const shifts = ['Northern', 'Northern', 'Norwood'].map((name, at) =>
      shiftOf(`${at}`, '2026-03-02 07:00', '2026-03-02 19:00', {
        location: `${name} Regional Medical Center`,
        ...(at === 0 && { assignmentId: 'a', hospitalId: 'alder' }),
      }),
    );
    const joining = shiftsToAutoAttach(shifts, block, [{ id: 'alder', name: 'NRMC' }]);
    expect(joining.map(({ id }) => id)).toEqual(['1']);
  });
});

// "MG" gives the initials of the hospital. A title that names no house joins beside it, as "Night
// shift" does; one with another house's name stays out, even where the placed title names none, as
// "ED day".
test.each([
  ['MG 7p-7a', 'MG 7a-7p', true],
  ['MG 7p-7a', 'Night shift', true],
  ['MG 7p-7a', 'St Luke 7a-7p', false],
  ['MG 7p-7a', 'Lakeview W-2 shift', false],
  ['ED day', 'St Luke 7a-7p', false],
  ['ED day', 'Christmas ED', true],
])('beside %j, %j joins Mercy General by itself: %s', (named, other, answer) => {
  const [first, loose] = [named, other].map((title) =>
    shiftOf(title, '2026-03-02 07:00', '2026-03-02 19:00', { title }),
  );
  const hospitals = [{ id: 'alder', name: 'Mercy General' }];
  // Places the first shift, or leaves it loose when given nothing. Once it is in an assignment it
  // can't be in the result, so the loose one is all that can come back.
  const joining = (there: Partial<Shift>) =>
    shiftsToAutoAttach([{ ...first!, ...there }, loose!], block, hospitals);
  expect(joining({ assignmentId: 'a', hospitalId: 'alder' })).toEqual(answer ? [loose] : []);
  // Where none is known to be there, nothing tells how its schedule calls the house.
  expect(joining({})).toEqual([first, loose]);
});

// "St." is read as "Street", and a ward says nothing of the address. The last lies in the same
// town, but at another street than the shift that is known there.
test.each([
  ['12 Elm Street, Duluth, MN 55801', true],
  ['ICU, 12 Elm St., Duluth', true],
  ['4 West ICU', true],
  ['340 Quarry Lane, Duluth, MN 55801', false],
])('beside a shift at 12 Elm Street, one at %j joins by itself: %s', (location, answer) => {
  const shiftAt = (id: string, fields: Partial<Shift>) =>
    shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00', fields);
  const first = { location: '12 Elm Street, Duluth, MN 55801, USA', hospitalId: 'alder' };
  const shifts = [
    shiftAt('first', { ...first, assignmentId: 'a' }),
    shiftAt('loose', { location }),
  ];
  const hospitals = [{ id: 'alder', name: 'Mercy General', location: 'Duluth, MN' }];
  expect(shiftsToAutoAttach(shifts, block, hospitals)).toHaveLength(answer ? 1 : 0);
});

// In one calendar, an entry without a place still joins if its title is like those there: "ED Day"
// does, "Locum" doesn't. Typed in by hand, the same "Locum" joins, as it needn't read like the
// calendar.
test.each<[Partial<Shift>, boolean]>([
  [{ title: 'ED Night', location: '12 Elm Street, Duluth' }, true],
  [{ title: 'ED Day' }, true],
  [{ title: 'Locum' }, false],
  [{ title: 'Locum', source: 'manual' }, true],
])('beside "ED Day" at 12 Elm Street in a calendar, %j joins by itself: %s', (texts, answer) => {
  const shiftWith = (id: string, fields: Partial<Shift>) =>
    shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00', { source: 'google', ...fields });
  const there = { title: 'ED Day', location: '12 Elm Street, Duluth', hospitalId: 'alder' };
  const first = shiftWith('first', { ...there, assignmentId: 'a' });
  const loose = shiftWith('loose', texts);
  const hospitals = [{ id: 'alder', name: 'Mercy General' }];
  expect(shiftsToAutoAttach([first, loose], block, hospitals)).toEqual(answer ? [loose] : []);
  // Before the first shift there, nothing tells how its schedule reads.
  expect(shiftsToAutoAttach([loose], block, hospitals)).toEqual([loose]);
});

test('each of three employers in a calendar that tells no places gets its own shifts', () => {
  // No title names the hospital and there are no locations, so nothing but a likeness to the
  // placed shift can tell these apart.
  const titles = ['MG 7p-7a', 'Clinic Duluth', 'ED Day'];
  for (const first of titles) {
    // The title under test comes twice: once as the placed shift, at position 0, and again among
    // the three loose ones.
    const [known, ...loose] = [first, ...titles].map((title, at) =>
      shiftOf(`${at}`, '2026-03-02 07:00', '2026-03-02 19:00', { title, source: 'device' }),
    );
    const hospitals = [{ id: 'alder', name: 'Alder Hospital' }];
    // One of an earlier assignment there tells as much.
    for (const start of ['2026-03-02T07:00:00Z', '2026-01-02T07:00:00Z']) {
      // The January start lies outside the block. It still counts, because known shifts are drawn
      // from the whole array and not just from the days of the assignment.
      const there = { ...known!, start, assignmentId: 'a', hospitalId: 'alder' };
      const joining = shiftsToAutoAttach([there, ...loose], block, hospitals);
      expect(joining.map(({ title }) => title)).toEqual([first]);
    }
  }
  // One that is made for no shift has those that name its hospital.
  const shifts = titles.map((title) =>
    shiftOf(title, '2026-03-02 07:00', '2026-03-02 19:00', { title, source: 'device' }),
  );
  // With no shift placed yet, the one whose title may name the hospital stands in: "MG 7p-7a" fits
  // "Mercy General Hospital", and the other two read otherwise.
  const mercy = [{ id: 'alder', name: 'Mercy General Hospital' }];
  expect(shiftsToAutoAttach(shifts, block, mercy)).toEqual(shifts.slice(0, 1));
});

test('a shift joins those that read just like it, also beside an offer’s drafts', () => {
  const here = { assignmentId: 'a', hospitalId: 'alder' };
  const hm = {
    title: 'HM Day',
    location: '502 E 2nd St, Duluth, MN 55805',
    source: 'ics',
  } as const;
  // The number is both the id and the last digit of the day, so it must stay below 10.
  const day = (at: number, texts: Partial<Shift>) =>
    shiftOf(`${at}`, `2026-03-0${at} 07:00`, `2026-03-0${at} 19:00`, texts);
  const draft = day(2, { title: 'Pine Ridge Hospital', location: 'Duluth, MN', ...here });
  const hospitals = [{ id: 'alder', name: 'Pine Ridge Hospital', location: 'Duluth, MN' }];
  const joining = (...known: Shift[]) =>
    shiftsToAutoAttach([draft, ...known, day(4, hm)], block, hospitals).map(({ id }) => id);
  // The draft has the hospital's name as its title and a town as its place, quite unlike "HM Day"
  // at a street. One placed shift with exactly that title and place is enough for the next to
  // join.
  expect(joining(day(3, { ...hm, ...here }))).toEqual(['4']);
  expect(joining(day(3, { ...hm, hospitalId: 'birch' }))).toEqual([]);
});

test('an assignment that is saved again takes in shifts of its new days alone', () => {
  const shifts = ['2026-03-02', '2026-03-05'].map((day) =>
    shiftOf(day, `${day} 07:00`, `${day} 19:00`),
  );
  const longer = { ...block, endDate: '2026-03-06' };
  // The block as it was before goes in last. The shift of 03-02 lay in its days and isn't offered
  // again, but under another hospital the old days don't count, so both shifts join.
  const joining = (before: typeof block) =>
    shiftsToAutoAttach(shifts, longer, undefined, before).map(({ id }) => id);
  expect(joining(block)).toEqual(['2026-03-05']);
  expect(joining({ ...block, hospitalId: 'birch' })).toEqual(['2026-03-02', '2026-03-05']);
});
