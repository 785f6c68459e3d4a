/*
 * Turns a timesheet into a printable page: heading, parties, a table of lines, totals, notes and
 * the sign-off. Hours and breaks come from the same functions as the totals, so the rows agree
 * with the sum below them. The zone is passed down to each date and time that is read from a
 * timestamp, while the period is printed from its date keys. Text put directly into markup here is
 * escaped on the spot; table cells are handed over as plain text.
 */
import { formatDateKey, formatDateRange, formatDateTime, formatTime } from '../dates/format-dates';
import { dateInZone } from '../dates/zone-times';
import type { TimeZone } from '../places/time-zones';
import { escapeHtml, lineHtml, sheetsHtml, tableHtml, textLinesHtml } from '../printing/html-page';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { signatureSvg } from '../signatures/signature-svg';
import { formatHours, keepTogether, plural } from '../text/phrases';
import { lineBreakMinutes, lineWorkedHours, timesheetTotals } from './hours';
import { TIMESHEET_STATUS_LABELS } from './sign-off';

export type TimesheetPageContext = {
  assignmentTitle: string;
  hospitalName?: string;
  payer?: string;
  physicianName?: string;
  /** The hospital's; without it, times go by the phone's clock. */
  zone?: TimeZone;
};

/** What the printed timesheet and its file are called. */
export function timesheetTitle(
  { periodStart, periodEnd }: Pick<Timesheet, 'periodStart' | 'periodEnd'>,
  assignmentTitle: string,
): string {
  return `Timesheet ${assignmentTitle} ${periodStart} to ${periodEnd}`;
}

/** The printed timesheet, signed or to be signed by hand. */
export function timesheetToHtml(timesheet: Timesheet, context: TimesheetPageContext): string {
  const { periodStart, periodEnd, status, lines, notes } = timesheet;
  const { assignmentTitle, hospitalName, payer, physicianName, zone } = context;
  const week = formatDateRange(periodStart, periodEnd);
  const approver = [timesheet.approverName, timesheet.approverEmail].filter(Boolean).join(' · ');
  // Parties that are absent or empty stay in this list as falsy values and are filtered out when
  // the page is put together, so no label is printed without a name.
  const parties = [
    physicianName && `Physician: ${physicianName}`,
    hospitalName && `Facility: ${hospitalName}`,
    payer && `Payer: ${payer}`,
  ];
  const title = `Timesheet — ${assignmentTitle}`;
  return sheetsHtml(
    [
      `<h1>${escapeHtml(title)}</h1>`,
      lineHtml('muted', `${week} · ${TIMESHEET_STATUS_LABELS[status]}`),
      ...parties.filter(Boolean).map((text) => `<div>${textLinesHtml([text])}</div>`),
      tableHtml(
        lines.map((line) => lineCells(line, zone)),
        3,
        ['Date', 'Start', 'End', 'Break (min)', 'Worked', 'Call', 'Notes'],
        1,
      ),
      totalsHtml(lines),
      notes ? `<p>${textLinesHtml([notes])}</p>` : '',
      approver && `<p>${escapeHtml(`Approver: ${approver}`)}</p>`,
      signOffHtml(timesheet, zone),
    ].join('\n'),
    [title, physicianName],
  );
}

/**
 * The cells have to keep the order of the column headings in `timesheetToHtml`.
 */
function lineCells(line: TimesheetLine, zone?: TimeZone): string[] {
  const { start, end, timesMissing, callHours, notes = '' } = line;
  // A line with missing times runs from midnight to midnight just to mark its days, so those times
  // must not be printed as if they were worked.
  const timeOf = (at: string) => (timesMissing ? '—' : keepTogether(formatTime(at, zone)));
  // The date is that of the start by the hospital's clock, so a night that ends the next morning
  // is listed under the day it began. On call, the stored break is the time not worked: 24 hours
  // with 1260 such minutes print as a break of 0, 3 h worked and 21 h call.
  return [
    keepTogether(formatDateKey(dateInZone(start, zone))),
    timeOf(start),
    timeOf(end),
    String(lineBreakMinutes(line)),
    timesMissing ? '—' : keepTogether(formatHours(lineWorkedHours(line))),
    callHours > 0 ? keepTogether(formatHours(callHours)) : '',
    notes,
  ];
}

/**
 * A line with missing times still counts as a shift but adds no worked hours.
 */
function totalsHtml(lines: readonly TimesheetLine[]): string {
  const { shifts, workedHours, callHours } = timesheetTotals(lines);
  const call = callHours > 0 ? ` · ${formatHours(callHours)} call` : '';
  return `<p class="sum">${plural(shifts, 'shift')} · <b>${formatHours(workedHours)} worked</b>${call}</p>`;
}

/** As large as a hand writes. */
const BLANK_SIGNATURE =
  '<p style="margin-top:48px;font-size:18px">Name: ____________________ &nbsp; Signature: ____________________ &nbsp; Date: __________</p>';

function signOffHtml({ signOff }: Timesheet, zone?: TimeZone): string {
  // The signature decides here, not the status. Reopening a timesheet removes its sign-off, so it
  // prints with the blank to sign again.
  if (!signOff) {
    return [
      '<div style="break-inside:avoid;page-break-inside:avoid">',
      '<h2>Approver sign-off</h2>',
      lineHtml('muted', 'Not yet signed.'),
      BLANK_SIGNATURE,
      '</div>',
    ].join('\n');
  }
  // The statement is printed as it was stored with the signature, not built anew from the present
  // lines.
  const { name, title, signedAt, statement } = signOff;
  // The comparison also tells TypeScript that `signature` exists where `isDrawn` holds; this works
  // as long as `signOff` isn't reassigned.
  const isDrawn = signOff.method === 'drawn';
  const how = isDrawn
    ? 'Signature drawn on the physician’s device, '
    : 'Signed on the physician’s device by typed name, ';
  // The drawing goes in as markup, so it isn't escaped like the name, title and statement.
  return [
    '<h2>Approved</h2>',
    `<p>${escapeHtml(statement)}</p>`,
    isDrawn
      ? `<div style="max-width:260px;border-bottom:1px solid #98A2B3">${signatureSvg(signOff.signature)}</div>`
      : '',
    `<p><b>${escapeHtml(name)}</b>${title ? `, ${escapeHtml(title)}` : ''}<br>`,
    `<span class="muted">${how}${formatDateTime(signedAt, zone)}</span></p>`,
  ].join('\n');
}
