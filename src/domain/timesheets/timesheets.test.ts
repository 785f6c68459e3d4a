/*
 * Follows a timesheet through its life on fixed records: pay weeks are cut from an assignment's
 * dates, lines are made from its shifts, and a draft is refreshed, submitted, approved and
 * reopened. Many cases build shifts, wrap them with `workOf` into the work of one assignment and
 * compare the ids that come back. The hospital's clock in Denver runs an hour behind the times
 * entered here, so code that mixes up the two zones puts a late shift on the wrong day. The dates
 * lie around March 8, 2026, when US clocks go forward.
 */
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import type { Timesheet, TimesheetSignOff } from '../records/timesheet';
import { TimesheetSchema } from '../records/timesheet';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { timesheetTotals } from './hours';
import {
  isWithdrawn,
  presentTimesheet,
  timesheetLinesFromShifts,
  timesheetLinesToAdd,
} from './lines';
import { timesheetOfWeek, timesheetPeriods } from './pay-weeks';
import {
  approveTimesheet,
  reopenTimesheet,
  submitTimesheet,
  timesheetSignOffStatement,
  timesheetSignOffSummary,
} from './sign-off';
import { approvedTimesheetOf, draftTimesheetOf, lineOf, signedAt } from './test-records';
import { forgottenWeeks, hasUnassignedShift, workedWeeks } from './worked-weeks';

// One test below stubs `TZ`. Left in place, the stub would reach the tests after it, whose
// expected clock times count on the usual zone.
afterEach(() => vi.unstubAllEnvs());

/**
 * A Sunday morning, one day after `WEEK` ends, so the shifts of that week lie in the past and can
 * be submitted and signed.
 */
const NOW = local('2026-03-08 09:00');
/**
 * Pay weeks run from Sunday to Saturday, and both ends belong to the week.
 */
const WEEK = { from: '2026-03-01', to: '2026-03-07' };
const BLOCK = assignmentOf('block');
const IN_BLOCK = { assignmentId: 'block' };

/**
 * `IN_BLOCK` is spread first, so that a shift which names its own assignment, like 'elsewhere'
 * below, keeps it.
 */
const workOf = (
  shifts: Parameters<typeof timesheetLinesFromShifts>[0]['shifts'],
  timesheets: Timesheet[] = [],
) => ({
  assignment: BLOCK,
  hospital: hospitalOf('alder', { timeZone: 'America/Denver' }),
  shifts: shifts.map((shift) => ({ ...IN_BLOCK, ...shift })),
  timesheets,
});
const namesOf = (lines: readonly { shiftId?: string }[]) => lines.map(({ shiftId }) => shiftId);

// January 8, 2025 is a Wednesday, so the first week is cut to 01-08/01-11 and the last ends with
// the assignment on Tuesday, 01-21. An end before the start gives no weeks rather than an error.
test.each([
  ['2025-01-08', '2025-01-21', ['01-08/01-11', '01-12/01-18', '01-19/01-21']],
  ['2025-01-05', '2025-01-18', ['01-05/01-11', '01-12/01-18']],
  ['2025-01-08', '2025-01-08', ['01-08/01-08']],
  ['2025-01-08', '2025-01-07', []],
])('an assignment from %s to %s has the pay weeks %j', (startDate, endDate, weeks) => {
  const periods = timesheetPeriods({ startDate, endDate });
  expect(periods.map(({ from, to }) => `${from.slice(5)}/${to.slice(5)}`)).toEqual(weeks);
});

test('a week has one timesheet, also after the assignment’s start has moved', () => {
  // Its period starts on Wednesday, but that day falls in the pay week of March 1. A lookup that
  // compared `periodStart` with the week's first day would miss it, and the week could get a
  // second timesheet.
  const fromWednesday = approvedTimesheetOf('signed', [], { periodStart: '2026-03-04' });
  const others = [
    draftTimesheetOf('older', []),
    draftTimesheetOf('later', [], { updatedAt: NOW }),
    draftTimesheetOf('next', [], { periodStart: '2026-03-08' }),
    draftTimesheetOf('elsewhere', [], { assignmentId: 'other', updatedAt: NOW }),
  ];
  const found = (timesheets: Timesheet[]) => timesheetOfWeek(timesheets, 'block', WEEK)?.id;
  // Of two drafts for the week, the one updated last wins. 'next' lies a week later, and
  // 'elsewhere' belongs to another assignment.
  expect(found(others)).toBe('later');
  // A timesheet that was sent outranks the drafts, even the one with the later `updatedAt`.
  expect(found([...others, draftTimesheetOf('sent', [], { status: 'submitted' })])).toBe('sent');
  expect(found([...others, fromWednesday])).toBe('signed');
  expect(found([])).toBeUndefined();
});

test('a week lists the shifts that start in it by the hospital’s clock', () => {
  const shifts = [
    shiftOf('late', '2026-03-08 00:30', '2026-03-08 08:00'),
    shiftOf('night', '2026-03-05 19:00', '2026-03-06 07:00'),
    shiftOf('day', '2026-03-02 07:00', '2026-03-02 19:00'),
    shiftOf('before', '2026-03-01 00:30', '2026-03-01 08:00'),
    shiftOf('after', '2026-03-08 07:00', '2026-03-08 19:00'),
    shiftOf('deleted', '2026-03-03 07:00', '2026-03-03 19:00', { deletedAt: NOW }),
    shiftOf('unconfirmed', '2026-03-03 07:00', '2026-03-03 19:00', { origin: 'calendar_auto' }),
    shiftOf('elsewhere', '2026-03-03 07:00', '2026-03-03 19:00', { assignmentId: 'other' }),
    shiftOf('called off', '2026-03-04 07:00', '2026-03-04 19:00', { sourceState: 'cancelled' }),
    shiftOf('listed twice', '2026-03-05 19:00', '2026-03-06 07:00', {
      sourceState: 'cancelled',
      sameJobAs: 'night',
    }),
  ];
  // The order is by start, not by entry. 'late' begins on March 7 at 23:30 in Denver and belongs
  // to the week; 'before' begins on February 28 at 23:30 and doesn't. 'called off' stays because
  // it may have been worked, while 'listed twice' is the same job as 'night' and drops out.
  const names = ['day', 'called off', 'night', 'late'];
  // In Chicago, half past midnight is still the evening before in Denver.
  expect(namesOf(timesheetLinesFromShifts(workOf(shifts), WEEK))).toEqual(names);
  // The shifts were built before the zone changes, so only code that asks the device for its zone
  // would now give another list.
  vi.stubEnv('TZ', 'America/New_York');
  expect(namesOf(timesheetLinesFromShifts(workOf(shifts), WEEK))).toEqual(names);

  const [day, ...rest] = timesheetLinesFromShifts(workOf(shifts), WEEK);
  expect(day).toMatchObject({ id: 'line_day', breakMinutes: 0, callHours: 0 });
  // With the line of 'day' left out, exactly that shift is offered again; the shifts that have a
  // line are not.
  expect(timesheetLinesToAdd(rest, workOf(shifts), WEEK)).toEqual([day]);
  // The signed line covers the same hours as the shift. That overlap alone makes the shift count
  // as signed, whatever period the timesheet has, so it isn't offered a second time.
  const signed = approvedTimesheetOf('signed', [day!], { periodStart: '2026-02-25' });
  expect(timesheetLinesToAdd(rest, workOf(shifts, [signed]), WEEK)).toEqual([]);
});

test('a shift on call starts as all on call, if that had a rate on its day', () => {
  const call = { type: 'call' } as const;
  const shifts = [
    shiftOf('before', '2026-03-02 07:00', '2026-03-03 07:00', call),
    shiftOf('weekend', '2026-03-06 17:00', '2026-03-09 07:00', call),
    shiftOf('24h', '2026-03-04 07:00', '2026-03-05 07:00', { type: '24h' }),
    allDayShiftOf('days', ['2026-03-05', '2026-03-06'], '-07:00', call),
  ];
  const rate = { rateCents: 20_000, unit: 'hour' } as const;
  // Until March 2 the pay had no call rate. The shift 'before' starts on that day, so it isn't
  // marked as on call, and `join` prints its undefined `onCall` as nothing, which leaves two
  // spaces in the expected text.
  const earlier = [{ before: '2026-03-03', ...rate }];
  const pay = { ...rate, callRateCents: 5_000, earlier };
  const work = { ...workOf(shifts), assignment: assignmentOf('block', { pay }) };
  // By the clock, Friday 17:00 to Monday 07:00 is 62 hours, of which 61 pass. They count as call
  // hours, and the same time is entered as a break, so that no worked hours remain. 'days' has no
  // times yet and therefore gets 0 call hours.
  expect(
    timesheetLinesFromShifts(work, WEEK).map(({ shiftId, onCall, callHours, breakMinutes }) =>
      [shiftId, onCall, callHours, breakMinutes].join(' '),
    ),
    // In the week in which the clocks go forward, this weekend is an hour shorter.
  ).toEqual(['before  0 0', '24h  0 0', 'days true 0 0', `weekend true 61 ${61 * 60}`]);
});

test('a shift that was deleted and entered anew stands on the timesheet once', () => {
  const friday = shiftOf('fri', '2026-03-06 07:00', '2026-03-06 19:00');
  const lines = timesheetLinesFromShifts(workOf([friday]), WEEK);
  const calledOff = workOf([{ ...friday, deletedAt: NOW }]);
  const anew = workOf([...calledOff.shifts, { ...friday, id: 'anew' }]);
  // The line still names the deleted 'fri', but it stands for 'anew', which has the same times.
  // Only when the timesheet has no such line is 'anew' added.
  expect(timesheetLinesToAdd(lines, anew, WEEK)).toEqual([]);
  expect(namesOf(timesheetLinesToAdd([], anew, WEEK))).toEqual(['anew']);
  // What is left of a shift that was called off would be billed unless the user hears of it.
  const states = [workOf([friday]), anew, calledOff].map((work) =>
    isWithdrawn(lines[0]!, lines, work),
  );
  // In order: the shift is still there, it was replaced by an equal one, and it is gone with
  // nothing in its place. Only the last leaves the line without work behind it.
  expect(states).toEqual([false, false, true]);

  // The shift had stood there twice, and the user has deleted one of the two.
  const twice = [...lines, ...timesheetLinesFromShifts(anew, WEEK)];
  // Here 'anew' has a line of its own, so the line of 'fri' can no longer stand in for it and
  // counts as withdrawn.
  expect(twice.map((line) => isWithdrawn(line, twice, anew))).toEqual([true, false]);

  // A line without set times doesn't stand in for the new entry, although its start and end are
  // the same.
  const days = { ...lines[0]!, timesMissing: true };
  expect(namesOf(timesheetLinesToAdd([days], anew, WEEK))).toEqual(['anew']);
  expect(isWithdrawn(days, [days], anew)).toBe(true);
});

test('a signed shift is signed anew once it has moved to another week', () => {
  const line = lineOf('moved', '2026-03-05 07:00', '2026-03-05 19:00');
  // This night ends on March 8 at 07:00, the very moment at which the moved shift below begins.
  // Times that only touch don't overlap, so the shift is no longer the signed one.
  const night = lineOf('moved', '2026-03-07 19:00', '2026-03-08 07:00');
  const next = { from: '2026-03-08', to: '2026-03-14' };
  const toSign = (start: string, end: string, week = next) => {
    const work = workOf([shiftOf('moved', start, end)], [approvedTimesheetOf('signed', [line])]);
    return namesOf(timesheetLinesFromShifts(work, week));
  };
  // March 9 neither overlaps the signed hours of March 5 nor lies within the signed week of March
  // 1 to 7, so the shift has to be signed again.
  expect(toSign('2026-03-09 07:00', '2026-03-09 19:00')).toEqual(['moved']);
  // A calendar writes them by the clock of the hospital.
  const sunday = { start: '2026-03-08T07:00:00-05:00', end: '2026-03-08T19:00:00-05:00' };
  // The spread puts offset times in place of those from `shiftOf`. They must be compared as
  // instants: as text, "07:00:00-05:00" would sort before a line's end in UTC and look like an
  // overlap.
  const moved = { ...shiftOf('moved', '2026-03-08 07:00', '2026-03-08 19:00'), ...sunday };
  const signed = workOf([moved], [approvedTimesheetOf('signed', [night])]);
  expect(namesOf(timesheetLinesFromShifts(signed, next))).toEqual(['moved']);
  // Times that were corrected on the timesheet alone are still those of this shift.
  expect(toSign('2026-03-06 19:00', '2026-03-07 07:00', WEEK)).toEqual([]);
  // An hour's move still overlaps the signed line. The move to March 6 above doesn't, but its day
  // lies within the signed period, which is enough as well.
  expect(toSign('2026-03-05 08:00', '2026-03-05 20:00', WEEK)).toEqual([]);
});

test('a shift of whole days counts no hours, and can’t be signed, until its times are set', () => {
  const shifts = [
    allDayShiftOf('all-day', ['2026-03-04', '2026-03-06'], '-05:00'),
    shiftOf('no-length', '2026-03-03 07:00', '2026-03-03 07:00'),
  ];
  const lines = timesheetLinesFromShifts(workOf(shifts), WEEK);
  // Both spans run from midnight to midnight in Denver, 07:00 UTC in winter, and not by the offset
  // of -05:00 in the record. A shift that ends when it starts is taken as its whole day.
  expect(lines).toMatchObject([
    { shiftId: 'no-length', start: '2026-03-03T07:00:00.000Z', end: '2026-03-04T07:00:00.000Z' },
    { shiftId: 'all-day', start: '2026-03-04T07:00:00.000Z', end: '2026-03-06T07:00:00.000Z' },
  ]);
  // The spans are 24 and 48 hours long, yet none of that may be billed as worked.
  expect(timesheetTotals(lines).workedHours).toBe(0);

  const draft = draftTimesheetOf('draft', lines, { approverName: 'Ada' });
  // The draft stays a valid record, so it can be kept until the times are set; just submitting and
  // approving are refused.
  expect(TimesheetSchema.safeParse(draft).success).toBe(true);
  expect(submitTimesheet(draft, NOW)).toMatchObject({ error: expect.stringMatching(/times/) });
  expect(approveTimesheet(draft, SIGN_OFF, NOW)).toMatchObject({
    error: expect.stringMatching(/times/),
  });
});

test('a draft follows its assignment, and its shifts until it is edited', () => {
  const monday = shiftOf('mon', '2026-03-02 07:00', '2026-03-02 19:00');
  const friday = shiftOf('fri', '2026-03-06 07:00', '2026-03-06 19:00');
  const made = draftTimesheetOf('draft', timesheetLinesFromShifts(workOf([friday]), WEEK), {
    periodStart: '2026-03-04',
    periodEnd: '2026-03-06',
  });
  const work = workOf([monday, { ...friday, deletedAt: NOW }]);
  const week = { periodStart: '2026-03-01', periodEnd: '2026-03-07' };

  // `made` is unedited, so its lines are made anew: 'mon' comes in and the deleted 'fri' goes. Its
  // period grows to the week that the assignment has now.
  const present = presentTimesheet(made, work);
  expect(present).toMatchObject(week);
  expect(namesOf(present.lines)).toEqual(['mon']);
  // A later `updatedAt` marks the draft as edited. Its lines then stay as the user left them,
  // while the period still follows the assignment.
  const edited = presentTimesheet({ ...made, updatedAt: NOW }, work);
  expect(edited).toMatchObject(week);
  expect(namesOf(edited.lines)).toEqual(['fri']);

  const submitted = { ...made, status: 'submitted' as const };
  // `toBe` asks for the very same object: what was sent to an approver must not change with the
  // shifts.
  expect(presentTimesheet(submitted, work)).toBe(submitted);
  // In a week that the assignment has left, the shifts that stayed can be signed all the same.
  const later = { ...BLOCK, startDate: '2026-05-01', endDate: '2026-05-31' };
  // With no pay week of the assignment left here, the draft's own March 4 to 6 is the start, and
  // Monday's shift stretches it back to March 2.
  const left = presentTimesheet(made, { ...work, assignment: later });
  expect(left).toMatchObject({ periodStart: '2026-03-02', periodEnd: '2026-03-06' });
  expect(namesOf(left.lines)).toEqual(['mon']);
});

describe('an assignment from Wednesday to Friday of the next week', () => {
  // March 4 is a Wednesday and March 13 a Friday, so both pay weeks are cut short and a shift just
  // outside the dates can stretch them.
  const dated = { ...BLOCK, startDate: '2026-03-04', endDate: '2026-03-13' };
  const workAround = (days: readonly string[], timesheets: Timesheet[] = []) => ({
    ...workOf(
      days.map((day) => shiftOf(day, `${day} 07:00`, `${day} 19:00`)),
      timesheets,
    ),
    assignment: dated,
  });
  const namesOfWeeks = (work: ReturnType<typeof workAround>) =>
    workedWeeks(work).map(({ from, to }) => `${from.slice(5)}/${to.slice(5)}`);

  // A shift on Saturday, March 14 extends the last week by a day. February 20 and March 24 fall in
  // weeks that the dates don't touch, so these are added whole, in order of date.
  it.each([
    [['2026-03-05'], ['03-04/03-07', '03-08/03-13']],
    [['2026-03-14'], ['03-04/03-07', '03-08/03-14']],
    [
      ['2026-03-02', '2026-03-03'],
      ['03-02/03-07', '03-08/03-13'],
    ],
    [
      ['2026-02-20', '2026-03-24'],
      ['02-15/02-21', '03-04/03-07', '03-08/03-13', '03-22/03-28'],
    ],
  ])('with shifts on %j has the weeks %j', (days, weeks) => {
    expect(namesOfWeeks(workAround(days))).toEqual(weeks);
  });

  it('keeps the weeks that were signed before its dates moved, and tells of forgotten ones', () => {
    const days = ['2026-02-18', '2026-02-24', '2026-03-05'];
    const work = workAround(days);
    const week = { from: '2026-02-15', to: '2026-02-21' };
    const lines = timesheetLinesFromShifts(work, week);
    const signed = approvedTimesheetOf('signed', lines, { periodStart: week.from });
    const known = workAround(days, [signed]);
    // The shift of February 18 is signed and no longer asks for a week; the timesheet itself keeps
    // 02-15/02-21 listed. The unsigned one of February 24 brings in the next.
    expect(namesOfWeeks(known).slice(0, 2)).toEqual(['02-15/02-21', '02-22/02-28']);
    const weeks = workedWeeks(known);
    // The weeks of February 24 and March 5 are forgotten once another is signed. Without an
    // approved timesheet the count is 0, as timesheets may not be in use at all.
    expect([forgottenWeeks(known, weeks), forgottenWeeks(work, weeks)]).toEqual([2, 0]);
  });

  it('has a draft that reaches as far as its shifts', () => {
    const made = draftTimesheetOf('draft', [], { periodStart: '2026-03-08' });
    const present = presentTimesheet(made, workAround(['2026-03-14']));
    expect(present).toMatchObject({ periodStart: '2026-03-08', periodEnd: '2026-03-14' });
    expect(namesOf(present.lines)).toEqual(['2026-03-14']);
  });
});

test.each([
  ['at its hospital', { hospitalId: BLOCK.hospitalId }, true],
  ['at no known hospital', {}, true],
  ['at another hospital', { hospitalId: 'birch' }, false],
  ['deleted', { deletedAt: NOW }, false],
])('a shift %s may have missed its assignment: %s', (_case, fields, expected) => {
  const loose = shiftOf('loose', '2026-03-03 07:00', '2026-03-03 19:00', fields);
  // The shift replaces the list after `workOf` has run, which would otherwise have assigned it to
  // 'block'.
  expect(hasUnassignedShift({ ...workOf([]), shifts: [loose] }, WEEK)).toBe(expected);
});

test('breaks come off the hours, which are summed up as they are printed', () => {
  const short = lineOf('c', '2026-03-04 09:00', '2026-03-04 09:20');
  // Twenty minutes are printed as 0.33 h, and three of those make 0.99. Adding first and rounding
  // then would give 1, which doesn't match the lines on paper.
  expect(timesheetTotals([short, short, short]).workedHours).toBe(0.99);
  // 12.5 hours less a 30-minute break are 12. The second break is longer than its shift of 20
  // minutes, which counts as 0 and takes nothing from the first. Call hours are summed apart.
  expect(
    timesheetTotals([
      lineOf('a', '2026-03-02 07:00', '2026-03-02 19:30', { breakMinutes: 30, callHours: 1.5 }),
      { ...short, breakMinutes: 30 },
    ]),
  ).toEqual({ workedHours: 12, callHours: 1.5, breakMinutes: 60, shifts: 2 });
});

/**
 * Tests further up use this constant too. That works because their bodies run only after the whole
 * module has been loaded.
 */
const SIGN_OFF = signedAt('2026-03-08 09:00');
const SIGNED_LINE = lineOf('a', '2026-03-02 07:00', '2026-03-02 19:00');

test('a draft is submitted, approved and reopened', () => {
  const draft = draftTimesheetOf('draft', [SIGNED_LINE]);
  expect(submitTimesheet(draft, NOW)).toMatchObject({
    error: 'Add the approver’s name to submit.',
  });
  const submitted = submitTimesheet({ ...draft, approverName: 'Bo' }, NOW);
  // Besides stopping with the reason, the check narrows the result, so that TypeScript allows
  // `value` below.
  if (!submitted.ok) throw new Error(submitted.error);
  expect(submitted.value).toMatchObject({ status: 'submitted', submittedAt: NOW, updatedAt: NOW });

  const later = local('2026-03-09 09:00');
  const approved = approveTimesheet(submitted.value, SIGN_OFF, later);
  if (!approved.ok) throw new Error(approved.error);
  // Approval keeps the name and the time of submission, though the sign-off carries another name.
  expect(approved.value).toMatchObject({ approverName: 'Bo', submittedAt: NOW, updatedAt: later });
  // A draft can be approved without being submitted first; the missing name and `submittedAt` are
  // then filled in at approval.
  expect(approveTimesheet(draft, SIGN_OFF, later)).toMatchObject({
    value: { approverName: SIGN_OFF.name, submittedAt: later, userEditedAt: later },
  });
  // Reopening takes away the sign-off and `submittedAt`, but keeps the approver's name for the
  // next round.
  expect(reopenTimesheet(approved.value, NOW)).toEqual({
    ...draft,
    approverName: 'Bo',
    updatedAt: NOW,
    userEditedAt: NOW,
  });
});

test('what can’t be submitted or signed says why', () => {
  const empty = draftTimesheetOf('draft', [], { approverName: 'Ada' });
  const signed = approvedTimesheetOf('signed', []);
  expect(submitTimesheet(empty, NOW)).toMatchObject({ error: 'Add at least one shift to submit.' });
  // This timesheet has no lines either, so the message shows that the status is checked first.
  expect(submitTimesheet(signed, NOW)).toMatchObject({ error: 'Only a draft can be submitted.' });
  expect(approveTimesheet(signed, SIGN_OFF, NOW)).toMatchObject({
    error: 'This timesheet is already approved.',
  });
  expect(approveTimesheet(empty, SIGN_OFF, NOW)).toMatchObject({
    error: 'Add at least one shift before sign-off.',
  });

  // The night is about to end, the one after it hasn't begun.
  const nights = [
    lineOf('a', '2026-03-07 21:00', '2026-03-08 09:30'),
    lineOf('b', '2026-03-08 21:00', '2026-03-09 09:30'),
  ];
  // `NOW` is 09:00. The first night ends at 09:30 but has begun, so it may be signed; what counts
  // is the start, and only the second night blocks the timesheet.
  const ahead = draftTimesheetOf('draft', nights, { approverName: 'Ada' });
  const message = expect.stringMatching(/^Remove the shifts that are still ahead/);
  expect(submitTimesheet(ahead, NOW)).toMatchObject({ error: message });
  expect(approveTimesheet(ahead, SIGN_OFF, NOW)).toMatchObject({ error: message });
  const worked = { ...ahead, lines: nights.slice(0, 1) };
  expect(approveTimesheet(worked, SIGN_OFF, NOW)).toMatchObject({ ok: true });

  const draft = draftTimesheetOf('draft', [SIGNED_LINE]);
  // A name of blanks is no name, and a drawing without strokes is no signature, even with a name
  // typed.
  const unsigned = [
    { ...SIGN_OFF, name: ' ' },
    { ...SIGN_OFF, method: 'drawn', signature: { height: 500, strokes: [] } } as TimesheetSignOff,
  ].map((signOff) => approveTimesheet(draft, signOff, NOW));
  expect(unsigned).toMatchObject([
    { error: 'The approver must type their name to sign.' },
    { error: 'The approver must type their name and draw their signature to sign.' },
  ]);
});

test('the approver confirms the hours of the week, by the hospital’s clock', () => {
  const confirmed = (workedHours: number, callHours: number) =>
    timesheetSignOffStatement(approvedTimesheetOf('signed', []), { workedHours, callHours });
  // Call hours are left out when there are none, whereas 0 worked hours are still stated.
  expect(confirmed(36.5, 0)).toBe(
    'I confirm the times on this timesheet for Mar 1 – Mar 7, 2026 (36.5 h worked) are accurate.',
  );
  expect(confirmed(0, 24)).toContain(' (0 h worked, 24 h on call) ');
  const drawn = { ...SIGN_OFF, method: 'drawn', title: 'Chief' } as TimesheetSignOff;
  expect(timesheetSignOffSummary(SIGN_OFF)).toBe('Signed by Ada Lindqvist on Mar 8, 2026, 9:00 AM');
  // The same instant reads 9:00 without a zone and 8:00 in Denver.
  expect(timesheetSignOffSummary(drawn, 'America/Denver')).toBe(
    'Signed by Ada Lindqvist, Chief with a drawn signature on Mar 8, 2026, 8:00 AM',
  );
});
