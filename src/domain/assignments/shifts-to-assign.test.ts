/*
 * Checks which past shifts still lack an assignment, which assignments a shift may join, and which
 * events that are over look like work nobody accepted. The clock is fixed at 10 March 2026, and
 * the assignment that most cases build on covers 2 to 6 March at Alder. Shifts made by the day
 * helper have their date as id, so the expected lists read as days.
 */
import { expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import { assignmentOf, candidateOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { assignmentsToJoin, shiftsToAssign, unacceptedWork } from './shifts-to-assign';

const NOW = '2026-03-10T18:00:00.000Z';
const [alder, birch] = [
  hospitalOf('alder', { name: 'Alder' }),
  hospitalOf('birch', { name: 'Birch' }),
];
const march = assignmentOf('march', {
  hospitalId: 'alder',
  startDate: '2026-03-02',
  endDate: '2026-03-06',
});
const day = (date: string, fields: Partial<Shift> = {}) =>
  shiftOf(date, `${date} 07:00`, `${date} 12:00`, fields);
const idsOf = (shifts: readonly Shift[], assignments = [march]) =>
  shiftsToAssign({ shifts, assignments }, NOW).map(({ id }) => id);

test('what was worked lately without an assignment is to be assigned, the first shift first', () => {
  const shifts = [
    day('2026-03-10'),
    day('2026-03-08', { hospitalId: 'alder' }),
    day('2026-03-07', { assignmentId: 'deleted' }),
    day('2026-03-05', { assignmentId: 'march' }),
    day('2026-03-04', { deletedAt: NOW }),
    day('2026-03-03', { sourceState: 'cancelled' }),
    day('2025-12-10'),
    day('2025-12-09'),
    day('2026-03-11'),
    shiftOf('under way', '2026-03-10 07:00', '2026-03-10 19:00'),
  ];
  // Ninety days before 10 March is 10 December, which still counts, while the 9th is too old. An
  // assignment id that finds no record counts as none, so the shift of 7 March is in. The one that
  // is under way started today but ends after NOW.
  expect(idsOf(shifts)).toEqual(['2025-12-10', '2026-03-07', '2026-03-08', '2026-03-10']);
});

test('a hospital without any assignment may pay by other means, where others have one', () => {
  const there = [day('2026-03-08', { hospitalId: 'birch' })];
  expect(idsOf(there)).toEqual([]);
  // With no assignments at all, the set of hospitals that have one is empty, and the hospital no
  // longer rules a shift out.
  expect(idsOf(there, [])).toEqual(['2026-03-08']);
});

test.each([
  ['of its hospital', '2026-03-05', { hospitalId: 'alder' }, true],
  ['of its hospital, on other days', '2026-03-08', { hospitalId: 'alder' }, false],
  ['of another hospital', '2026-03-05', { hospitalId: 'birch' }, false],
  ['where nothing says where it is', '2026-03-05', {}, true],
  ['where it names another', '2026-03-05', { location: 'Cedar Hospital, Fargo, ND' }, false],
  ['where its title names a known one', '2026-03-05', { title: 'ED Birch' }, false],
])('a shift can join an assignment %s: %s', (_whose, date, fields, expected) => {
  // Birch stands first on purpose: a shift without any hint starts at the first hospital, so it
  // joins the one at Alder only because the function moves the hospital in question to the front.
  const records = { assignments: [march], hospitals: [birch, alder], shifts: [] };
  const joined = assignmentsToJoin(day(date, fields), date, records);
  expect(joined).toEqual(expected ? [march.id] : []);
});

test('where two jobs cover its day, a shift that tells nothing of its place may belong to both', () => {
  const other = { ...march, id: 'other', hospitalId: 'birch' };
  const records = { assignments: [march, other], hospitals: [birch, alder], shifts: [] };
  const joined = (fields: Partial<Shift>) =>
    assignmentsToJoin(day('2026-03-05', fields), '2026-03-05', records);
  // Each assignment is tried with its own hospital in front, so a title without a place fits both.
  // A title that names Birch fits one, whatever the order.
  expect(joined({ title: 'Night shift' })).toEqual(['march', 'other']);
  expect(joined({ title: 'ED Birch' })).toEqual(['other']);
});

test.each([
  ['one that reads like a shift', '2026-03-03', 'ED Day', true],
  ['one that may be anything', '2026-03-03', 'Board meeting', false],
  ['one of last year', '2025-12-01', 'ED Day', false],
  ['one whose shift was typed', '2026-03-05', 'ED Day', false],
])('of events that are over, %s is work that nobody accepted', (_which, date, title, expected) => {
  // The shift of 5 February makes "ED Day" known as work, but the deleted meeting teaches nothing.
  // The shift of 5 March has the same hours as the event in the last case, which is therefore not
  // reported again.
  const shifts = [
    day('2026-02-05', { title: 'ED Day' }),
    day('2026-02-06', { title: 'Board meeting', deletedAt: NOW }),
    day('2026-03-05', { title: 'ED Day' }),
  ];
  const event = candidateOf('event', `${date} 07:00`, `${date} 12:00`, { title });
  expect(unacceptedWork([event], shifts, NOW)).toEqual(expected ? [event] : []);
});
