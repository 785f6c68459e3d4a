import { hoursOnCall } from '../billing/pay';
import { formatDateRange, formatDateTime } from '../dates/format-dates';
import type { TimeZone } from '../places/time-zones';
import type { DrawnSignature } from '../records/drawn-signature';
import {
  TimesheetSignOffSchema,
  type Timesheet,
  type TimesheetLine,
  type TimesheetSignOff,
  type TimesheetStatus,
} from '../records/timesheet';
import { formatHours } from '../text/phrases';
import { err, ok, type Result } from '../values/result';
import type { Timestamp } from '../values/timestamp';
import type { TimesheetTotals } from './hours';

// How a timesheet goes from a draft to an approved one and back. What stands in the way is told in
// the words that the user reads.

export const TIMESHEET_STATUS_LABELS: Readonly<Record<TimesheetStatus, string>> = {
  draft: 'Draft',
  submitted: 'Submitted',
  approved: 'Approved',
};

export function submitTimesheet(timesheet: Timesheet, now: Timestamp): Result<Timesheet> {
  if (timesheet.status !== 'draft') return err('Only a draft can be submitted.');
  if (timesheet.lines.length === 0) return err('Add at least one shift to submit.');
  if (lacksTimes(timesheet)) return err('Enter the times worked on every shift to submit.');
  if (hasShiftsAhead(timesheet.lines, now)) {
    return err('Remove the shifts that are still ahead to submit.');
  }
  if (!timesheet.approverName) return err('Add the approver’s name to submit.');
  return ok({ ...timesheet, status: 'submitted', submittedAt: now, ...editedAt(now) });
}

/** A draft can be approved right away; then it counts as submitted with that. */
export function approveTimesheet(
  timesheet: Timesheet,
  signOff: TimesheetSignOff,
  now: Timestamp,
): Result<Timesheet> {
  if (timesheet.status === 'approved') return err('This timesheet is already approved.');
  if (timesheet.lines.length === 0) return err('Add at least one shift before sign-off.');
  if (lacksTimes(timesheet)) return err('Enter the times worked on every shift before sign-off.');
  const ahead = shiftsAheadNote(timesheet.lines, now);
  if (ahead) return err(ahead);
  const signed = TimesheetSignOffSchema.safeParse(signOff);
  if (!signed.success) return err(UNSIGNED[signOff.method]);
  return ok({
    ...timesheet,
    status: 'approved',
    signOff: signed.data,
    submittedAt: timesheet.submittedAt ?? now,
    approverName: timesheet.approverName ?? signed.data.name,
    ...editedAt(now),
  });
}

const UNSIGNED: Readonly<Record<TimesheetSignOff['method'], string>> = {
  typed: 'The approver must type their name to sign.',
  drawn: 'The approver must type their name and draw their signature to sign.',
};

/** A draft again. The signature goes, since it covers the times as they were signed. */
export function reopenTimesheet(timesheet: Timesheet, now: Timestamp): Timesheet {
  const { signOff: _signOff, submittedAt: _submittedAt, ...rest } = timesheet;
  return { ...rest, status: 'draft', ...editedAt(now) };
}

function lacksTimes({ lines }: Timesheet): boolean {
  return lines.some(({ timesMissing }) => timesMissing);
}

/** What keeps the approver from signing before all shifts have begun. */
export function shiftsAheadNote(
  lines: readonly TimesheetLine[],
  now: Timestamp,
): string | undefined {
  return hasShiftsAhead(lines, now)
    ? 'Remove the shifts that are still ahead before sign-off.'
    : undefined;
}

/**
 * Nobody can confirm the hours of a shift that hasn't begun. One that is about to end may be signed:
 * the approver goes home too.
 */
function hasShiftsAhead(lines: readonly TimesheetLine[], now: Timestamp): boolean {
  return lines.some(({ start }) => Date.parse(start) > Date.parse(now));
}

function editedAt(now: Timestamp): Pick<Timesheet, 'updatedAt' | 'userEditedAt'> {
  return { updatedAt: now, userEditedAt: now };
}

/** What the approver confirms. */
export function timesheetSignOffStatement(
  { periodStart, periodEnd }: Pick<Timesheet, 'periodStart' | 'periodEnd'>,
  { workedHours, callHours }: Pick<TimesheetTotals, 'workedHours' | 'callHours'>,
): string {
  const week = formatDateRange(periodStart, periodEnd);
  const onCall = callHours > 0 ? `, ${hoursOnCall(callHours)}` : '';
  const hours = `${formatHours(workedHours)} worked${onCall}`;
  return `I confirm the times on this timesheet for ${week} (${hours}) are accurate.`;
}

/** "Signed by Ada Lindqvist, Medical director on Jan 12, 2025, 3:04 PM" */
export function timesheetSignOffSummary(signOff: TimesheetSignOff, zone?: TimeZone): string {
  const how = signOff.method === 'drawn' ? ' with a drawn signature' : '';
  const who = [signOff.name, signOff.title].filter(Boolean).join(', ');
  return `Signed by ${who}${how} on ${formatDateTime(signOff.signedAt, zone)}`;
}

export function timesheetSignOffDrawing(signOff: TimesheetSignOff): DrawnSignature | undefined {
  return signOff.method === 'drawn' ? signOff.signature : undefined;
}
