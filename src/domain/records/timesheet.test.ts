/*
 * Runs whole timesheets through TimesheetSchema and looks at the first issue alone, by its path
 * and message. The cases spread one valid draft, TIMESHEET, and change just what they are about,
 * so that nothing else in them can fail.
 */
import { expect, test } from 'vitest';
import { TimesheetSchema } from './timesheet';

const NOW = '2025-01-12T15:04:00.000Z';
const LINE = {
  id: 'line_s1',
  shiftId: 's1',
  start: '2025-01-06T19:00:00.000-06:00',
  end: '2025-01-07T07:00:00.000-06:00',
  breakMinutes: 30,
  callHours: 1.5,
};
const TIMESHEET = {
  id: 'ts_1',
  createdAt: NOW,
  updatedAt: NOW,
  assignmentId: 'a1',
  periodStart: '2025-01-05',
  periodEnd: '2025-01-11',
  lines: [LINE],
  status: 'draft',
};
const SIGN_OFF = { method: 'typed', name: 'R. Osei', signedAt: NOW, statement: 'I confirm.' };

test.each([
  ['a draft', TIMESHEET, undefined],
  ['an approved one', { ...TIMESHEET, status: 'approved', signOff: SIGN_OFF }, undefined],
  [
    'an approved one without a sign-off',
    { ...TIMESHEET, status: 'approved' },
    [['signOff'], 'An approved timesheet needs a sign-off.'],
  ],
  [
    'a line that ends before it starts, though its text sorts later',
    { ...TIMESHEET, lines: [{ ...LINE, end: '2025-01-07T00:30:00.000Z' }] },
    [['lines', 0, 'end'], 'End must be after start.'],
  ],
])('%s', (_what, timesheet, problem) => {
  // A valid timesheet has no error, so undefined is compared with undefined. The line that fails
  // starts at 01:00 UTC on 7 January, half an hour after its end.
  const issue = TimesheetSchema.safeParse(timesheet).error?.issues[0];
  expect(issue && [issue.path, issue.message]).toEqual(problem);
});

test('a drawn sign-off needs its drawing', () => {
  const signed = (signOff: object) =>
    TimesheetSchema.safeParse({ ...TIMESHEET, status: 'approved', signOff }).success;
  const drawn = { ...SIGN_OFF, method: 'drawn' };
  // The method picks the drawn variant of the union, and that one requires a signature.
  expect(signed(drawn)).toBe(false);
  const signature = {
    height: 300,
    strokes: [
      [
        [0, 0],
        [50, 60],
      ],
    ],
  };
  expect(signed({ ...drawn, signature })).toBe(true);
});
