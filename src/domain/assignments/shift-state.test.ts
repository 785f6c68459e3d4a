/*
 * Checks how the state of a shift is told from the text of its place and from its hospital. The
 * cases share one set of records, and the helper puts each shift in an assignment at Mercy, so a
 * shift without a hospital of its own falls back to Minnesota.
 */
import { expect, test } from 'vitest';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { shiftState } from './shift-state';

const records = {
  assignments: [assignmentOf('block', { hospitalId: 'mercy' })],
  hospitals: [
    hospitalOf('mercy', { state: 'MN' }),
    hospitalOf('birch', { location: 'Austin, Texas' }),
    hospitalOf('howard', { state: 'DC' }),
    hospitalOf('nowhere'),
  ],
};

const at = (location: string | undefined, hospitalId?: string) => {
  const shift = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:00', { hospitalId });
  return shiftState({ ...shift, assignmentId: 'block', ...(location && { location }) }, records);
};

test.each([
  [undefined, 'MN'],
  ['VA Medical Center, Minneapolis', 'MN'],
  ['Main OR', 'MN'],
  ['3rd floor, OR', 'MN'],
  ['East Wing, OR, Room 4', 'MN'],
  ['Clinic OK 3', 'MN'],
  ['Portland, OR', 'OR'],
  ['Providence Medical Center, OR', 'OR'],
  ['Austin, TX 78701, USA', 'TX'],
  ['5 Main St\nMadison, Wisconsin', 'WI'],
  ['5 Main St Madison WI 53703-1234', 'WI'],
  ['Washington, D.C.', 'DC'],
])('with a hospital in Minnesota, %j is in %s', (location, state) => {
  expect(at(location)).toBe(state);
});

test('a shift goes by its own hospital, and by any word of its place where no state is known', () => {
  // Birch has no state field here: TX comes from its location, "Austin, Texas", and "Main OR" is
  // no address that could override it.
  expect(at('Main OR', 'birch')).toBe('TX');
  // Without a known state the looser reading applies, which needs no comma before the code.
  expect(at('Portland OR', 'nowhere')).toBe('OR');
  expect(at('Ward 3', 'nowhere')).toBeUndefined();
});

test('Washington is the capital for a hospital there, unless the state’s code is written', () => {
  expect(at('Howard University Hospital, Washington', 'howard')).toBe('DC');
  expect(at('Seattle, WA 98101', 'howard')).toBe('WA');
});
