/*
 * Runs the timesheet form and the sign-off form through their schemas without any screen. A stored
 * timesheet is turned into form values, one line is varied at a time, and the tests look at the
 * messages or at the lines that come out. The same values are also sent back through the defaults,
 * to show that opening and saving a timesheet changes nothing by itself.
 */
import { expect, test } from 'vitest';
import { local } from '@/domain/shifts/test-records';
import { timesheetTotals } from '@/domain/timesheets/hours';
import { approvedTimesheetOf, lineOf } from '@/domain/timesheets/test-records';
import { formIssues } from '@/ui/forms/form-issues';
import { timesheetSignOffFormDefaults, timesheetSignOffFormSchema } from './sign-off-form';
import {
  timesheetFormDefaults,
  timesheetFormSchema,
  type TimesheetForm,
  type TimesheetLineForm,
} from './timesheet-form';

/**
 * Just one hour long, so 59 minutes of breaks still fit and 60 fill the shift.
 */
const hour = lineOf('s', '2026-03-02 07:00', '2026-03-02 08:00');
/**
 * The second line has no known times: the form shows them empty and must give the stored ones back
 * from `stored`.
 */
const stored = approvedTimesheetOf('t', [hour, { ...hour, timesMissing: true }]);
const form = timesheetFormDefaults(stored);
const [line] = form.lines;

/**
 * Adds the varied line as the third, after two that are valid, which is why the messages say
 * "Shift 3" and the tests read `lines[2]`.
 */
const withLine = (changes: Partial<TimesheetLineForm>): TimesheetForm => ({
  ...form,
  lines: [...form.lines, { ...line!, ...changes }],
});

/** Such a line is on call from Friday evening to Monday morning. */
const WEEKEND_CALL = {
  start: local('2026-03-13 17:00'),
  end: local('2026-03-16 07:00'),
  onCall: true,
};

const BREAKS = 'Enter breaks in whole minutes to save.';
const CALLS = 'Enter call hours between 0 and 24 to save.';

// The weekend call lasts 7 + 24 + 24 + 7 = 62 hours, so 62 hours worked pass and 62.5 don't.
// Breaks that fill a shift are allowed once there are call hours.
test.each<[Partial<TimesheetLineForm>, string | undefined]>([
  [{ breakMinutes: '59' }, undefined],
  [{ breakMinutes: '60' }, 'Shift 3: breaks can’t fill the whole shift.'],
  // On call for a day, without a call-in.
  [{ breakMinutes: '60', callHours: '24' }, undefined],
  [{ breakMinutes: '1441' }, BREAKS],
  [{ breakMinutes: '12.5' }, BREAKS],
  [{ callHours: '2,5' }, undefined],
  [{ callHours: '24.5' }, CALLS],
  [{ end: hour.start, breakMinutes: '60' }, 'Shift 3: end must be after start to save.'],
  [{ ...WEEKEND_CALL, hoursWorked: '' }, undefined],
  [{ ...WEEKEND_CALL, hoursWorked: '62' }, undefined],
  [{ ...WEEKEND_CALL, hoursWorked: '62.5' }, 'Shift 3: hours worked can’t be more than it lasted.'],
  [{ ...WEEKEND_CALL, hoursWorked: 'x' }, 'Enter the hours worked to save.'],
  [{ start: null }, 'Shift 3: enter its start to save.'],
  [{ end: null }, 'Shift 3: enter its end to save.'],
  // What can't be read comes first.
  [{ end: hour.start, callHours: 'x' }, CALLS],
])('a line with %o: %s', (changes, message) => {
  // An issue is reported under `lines` as a whole; which line it belongs to shows in the message
  // alone.
  const expected = message ? [{ field: 'lines', message }] : [];
  expect(formIssues(timesheetFormSchema, withLine(changes))).toEqual(expected);
});

test('a timesheet comes out of its form as it went in', () => {
  const { approverName, approverEmail, notes, lines } = timesheetFormSchema.parse(form);
  expect(lines).toEqual(stored.lines);
  expect([approverName, approverEmail, notes]).toEqual([undefined, undefined, undefined]);
  expect(timesheetFormSchema.parse({ ...form, approverEmail: ' a@b.example ' }).approverEmail).toBe(
    'a@b.example',
  );
  expect(formIssues(timesheetFormSchema, { ...form, approverEmail: 'a' })).toMatchObject([
    { message: 'Fix the approver’s email to save.' },
  ]);
});

test('what wasn’t worked of a shift on call is call, and follows its times', () => {
  const savedWith = (changes: Partial<TimesheetLineForm>) => {
    const { lines } = timesheetFormSchema.parse(withLine({ ...WEEKEND_CALL, ...changes }));
    return lines[2]!;
  };
  // Blank means not called in: all 62 hours become call, and breakMinutes holds the same time in
  // minutes, 3720.
  const asked = savedWith({ hoursWorked: '' });
  expect(asked).toMatchObject({ breakMinutes: 62 * 60, callHours: 62, onCall: true });
  // Ending an hour later makes it 63 hours, and 63 − 3.5 leaves 59.5 on call. The comma is read as
  // a decimal sign.
  const calledIn = savedWith({ hoursWorked: '3,5', end: local('2026-03-16 08:00') });
  expect(calledIn).toMatchObject({ breakMinutes: 59.5 * 60, callHours: 59.5 });
  expect(calledIn).not.toHaveProperty('hoursWorked');
  // Call adds up to 62 + 59.5 = 121.5 hours. The breakMinutes of both lines don't count as breaks
  // here, since they are time on call.
  expect(timesheetTotals([asked, calledIn])).toEqual({
    workedHours: 3.5,
    callHours: 121.5,
    breakMinutes: 0,
    shifts: 2,
  });

  const opened = timesheetFormDefaults({ ...stored, lines: [calledIn, asked] });
  // Hours worked aren't stored, so the form derives them again: 63 − 59.5 gives 3.5, and zero
  // comes back as blank.
  expect(opened.lines.map(({ hoursWorked }) => hoursWorked)).toEqual(['3.5', '']);
  expect(timesheetFormSchema.parse(opened).lines).toEqual([calledIn, asked]);
});

test('an approver confirms the times, and signs with a name or a drawing', () => {
  const empty = timesheetSignOffFormDefaults();
  const messagesOf = (values: object) =>
    formIssues(timesheetSignOffFormSchema, { ...empty, ...values }).map(({ message }) => message);
  // The defaults sign by typing, so no drawing is asked for.
  expect(messagesOf({})).toEqual([
    'The approver types their name to sign.',
    'The approver confirms the times to sign.',
  ]);
  const signed = { name: ' Ada ', attested: true, title: ' ' };
  // A single stroke of one point, which is there but is too little to count as a signature.
  const dot = { height: 300, strokes: [[[5, 5]]] };
  expect(messagesOf({ ...signed, method: 'drawn' })).toEqual([
    'The approver draws their signature to sign.',
  ]);
  expect(messagesOf({ ...signed, method: 'drawn', signature: dot })).toEqual([
    'Draw a signature to sign.',
  ]);
  // When typing, the dot is neither checked nor kept, and a title of blanks comes out as
  // undefined.
  const typed = timesheetSignOffFormSchema.parse({ ...empty, ...signed, signature: dot });
  expect(typed).toEqual({ method: 'typed', name: 'Ada', title: undefined });
});
