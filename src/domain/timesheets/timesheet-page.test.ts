/*
 * Prints a draft and two signed timesheets and compares their visible text. The records are in
 * Chicago time and the page is asked for in Denver's, so each printed time is an hour earlier than
 * the one entered. `textsOf` drops the header and the tags but leaves entities as they are, which
 * keeps escaping visible in the expected lines.
 */
import { expect, test } from 'vitest';
import type { TimesheetSignOff } from '../records/timesheet';
import { approvedTimesheetOf, draftTimesheetOf, lineOf, signedAt } from './test-records';
import { timesheetTitle, timesheetToHtml } from './timesheet-page';

/**
 * One line for each way of printing: a break with notes to escape, extra call hours, unknown
 * times, and a day on call. Worked hours are 12 + 12 + 0 + 3 = 27, and call hours 2.5 + 21 = 23.5.
 * Line `c` starts at midnight in Chicago, which is 23:00 the day before in Denver, hence its date
 * of 4 March.
 */
const LINES = [
  lineOf('a', '2026-03-02 07:00', '2026-03-02 19:30', { breakMinutes: 30, notes: '<late>' }),
  lineOf('b', '2026-03-03 19:00', '2026-03-04 07:00', { callHours: 2.5 }),
  lineOf('c', '2026-03-05 00:00', '2026-03-06 00:00', { timesMissing: true }),
  lineOf('d', '2026-03-06 07:00', '2026-03-07 07:00', {
    breakMinutes: 21 * 60,
    callHours: 21,
    onCall: true,
  }),
];
const DENVER = { assignmentTitle: 'ER & ICU', zone: 'America/Denver' };

/** The texts of a page, a line for each block. */
const textsOf = (html: string) =>
  html
    .slice(html.indexOf('</header>') + 9)
    .replace(/<\/t[dh]>/g, '|')
    .replace(/<br>|<\/tr>/g, '\n')
    .replace(/<[^>]+>/g, '')
    .replaceAll('\u00a0', ' ')
    .split('\n')
    .filter((line) => line.trim());

test('a timesheet prints its hours by the hospital’s clock, with room for a signature', () => {
  const draft = draftTimesheetOf('draft', LINES, { notes: 'Two\nlines', approverEmail: 'a@b.org' });
  const html = timesheetToHtml(draft, { ...DENVER, hospitalName: 'Alder', physicianName: 'Bo' });
  expect(textsOf(html)).toEqual([
    'Timesheet — ER &amp; ICU',
    'Mar 1 – Mar 7, 2026 · Draft',
    'Physician: Bo',
    'Facility: Alder',
    'Date|Start|End|Break (min)|Worked|Call|Notes|',
    'Mar 2, 2026|6:00 AM|6:30 PM|30|12 h||&lt;late&gt;|',
    'Mar 3, 2026|6:00 PM|6:00 AM|0|12 h|2.5 h||',
    'Mar 4, 2026|—|—|0|—|||',
    'Mar 6, 2026|6:00 AM|6:00 AM|0|3 h|21 h||',
    '4 shifts · 27 h worked · 23.5 h call',
    'Two',
    'lines',
    'Approver: a@b.org',
    'Approver sign-off',
    'Not yet signed.',
    'Name: ____________________ &nbsp; Signature: ____________________ &nbsp; Date: __________',
  ]);
  // Checked on the raw page, since `textsOf` turns the non-breaking spaces into plain ones.
  expect(html).toContain('<td class="n">30</td><td class="n">12\u00a0h</td><td class="n"></td>');
  expect(timesheetTitle(draft, 'ER nights')).toBe('Timesheet ER nights 2026-03-01 to 2026-03-07');
});

test('a signed one prints what was signed, and a drawn signature above the name', () => {
  const typed = { ...signedAt('2026-03-08 09:00'), title: 'Chief & more' };
  const signature = {
    height: 500,
    strokes: [
      [
        [1, 1],
        [90, 90],
      ],
    ],
  };
  // The spread brings `method: 'typed'` along, so `drawn` has to come after it.
  const drawn = { ...typed, method: 'drawn', signature } as TimesheetSignOff;
  const page = (signOff: TimesheetSignOff) =>
    timesheetToHtml(approvedTimesheetOf('signed', [], { signOff }), DENVER);
  expect(textsOf(page(typed)).slice(-4)).toEqual([
    'Approved',
    'I confirm.',
    'Ada Lindqvist, Chief &amp; more',
    'Signed on the physician’s device by typed name, Mar 8, 2026, 8:00 AM',
  ]);
  // `[^]*` also runs across line breaks, so this checks the order: drawing, name, then how it was
  // signed.
  expect(page(drawn)).toMatch(/M1 1L90 90[^]*Ada Lindqvist[^]*Signature drawn on the physician’s/);
});
