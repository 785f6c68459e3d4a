/*
 * Checks which title a shift gets when it has none of its own, and when an edit replaces one. A
 * replacement is made by the same rule as a first title, so the second table depends on the order
 * that the first one sets.
 */
import { expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import { shiftTitleOrDefault, withFittingTitle, type ShiftTitleContext } from './shift-titles';
import { assignmentOf, hospitalOf, local, shiftOf } from './test-records';

// The first name that isn't blank wins: title, hospital, then the place up to its comma. Failing
// these, the hours name it: 13:00 to 09:00 is 20 hours, a '24-hour shift'.
test.each<[Partial<ShiftTitleContext> & { title?: string }, string]>([
  [{ title: ' ER ' }, 'ER'],
  [{ hospitalName: 'Alder', location: 'Savannah, GA' }, 'Alder'],
  [{ hospitalName: ' ', location: 'Savannah, GA' }, 'Savannah'],
  [{ startHour: 19 }, 'Night shift'],
  [{ location: ' , GA', end: '2026-03-03T09:00:00.000Z' }, '24-hour shift'],
])('a shift with %o is called %s', ({ title = '', ...context }, expected) => {
  const times = { start: '2026-03-02T13:00:00.000Z', end: '2026-03-03T01:00:00.000Z' };
  expect(shiftTitleOrDefault(title, { ...times, startHour: 7, ...context })).toBe(expected);
});

const places = {
  assignments: [assignmentOf('block', { hospitalId: 'birch' })],
  hospitals: [hospitalOf('alder', { name: 'Alder' }), hospitalOf('birch', { name: 'Birch' })],
};
const toMorning = { start: local('2026-03-06 07:00'), end: local('2026-03-06 19:00') };

// A title changes only if the shift is manual, the edit leaves the title alone, and it equals the
// default for the old record. 'Trauma nights' fails the last condition, the google shift the
// first.
test.each<[Partial<Shift>, Partial<Shift>, string]>([
  [{ title: 'Night shift' }, toMorning, 'Day shift'],
  [{ title: 'Night shift' }, { assignmentId: 'block' }, 'Birch'],
  [{ title: 'Alder', hospitalId: 'alder' }, { hospitalId: 'birch' }, 'Birch'],
  [{ title: 'Trauma nights' }, toMorning, 'Trauma nights'],
  [{ title: 'Night shift' }, { ...toMorning, title: 'Swap' }, 'Swap'],
  [{ title: 'Night shift', source: 'google' }, toMorning, 'Night shift'],
])('a night with %o that gets %o is called %s', (fields, changes, title) => {
  const night = shiftOf('s', '2026-03-06 19:00', '2026-03-07 07:00', fields);
  expect(withFittingTitle(night, { ...night, ...changes }, places).title).toBe(title);
});
