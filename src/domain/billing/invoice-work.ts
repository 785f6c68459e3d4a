import { dateInZone } from '../dates/zone-times';
import type { TimeZone } from '../places/time-zones';
import type { Assignment, Invoice } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { outboundShifts } from '../shifts/confirmation';
import {
  billingTimeZone,
  shiftDayInZone,
  shiftInstantsInZone,
  shiftLastDayInZone,
} from '../shifts/hospital-days';
import { approvedLines, timesheetsOf } from '../timesheets/approved-lines';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';

// Which work an invoice lists. Each bills what ended after the one before it was sent, up to the
// day on which it is sent itself. Days are those of the hospital: by the phone's, a shift of the
// last evening would be billed twice or never once the user has flown home.

/** What the work of an assignment is told by. */
export type AssignmentWork = {
  assignment: Assignment;
  hospital?: Hospital;
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
};

export type WorkRecords = {
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
};

export function workOfAssignment(
  { assignments, hospitals, shifts, timesheets }: WorkRecords,
  assignmentId: Id,
): AssignmentWork | undefined {
  const assignment = findById(assignments, assignmentId);
  if (!assignment) return undefined;
  const hospital = findById(hospitals, assignment.hospitalId);
  return { assignment, hospital, shifts, timesheets: timesheetsOf(assignments, timesheets) };
}

/** An invoice, or one that isn't saved yet and has no id. */
export type BillingDay = Pick<Invoice, 'sentOn'> & { id?: Id };

/** What an invoice bills: a shift by its own times, or a line that the approver has signed. */
export type InvoiceWorkItem =
  | { kind: 'shift'; shift: Shift }
  /** The shift is absent once it is deleted. */
  | { kind: 'timesheet'; timesheet: Timesheet; line: TimesheetLine; shift?: Shift };

/** The work that an invoice bills, in order. */
export function invoiceWork(work: AssignmentWork, invoice: BillingDay): InvoiceWorkItem[] {
  const { assignment, hospital, shifts, timesheets } = work;
  const zone = billingTimeZone(hospital);
  const isBilled = billedDays(assignment, invoice);
  const signed = approvedLines(timesheets);
  const signedShiftIds = new Set(signed.map(({ line }) => line.shiftId));
  const ownTimesheets = timesheets.filter(
    ({ assignmentId, status }) => assignmentId === assignment.id && status === 'approved',
  );
  /** Whoever signed a week has seen all shifts of it that were over, and left this one out. */
  const isLeftOut = (shift: Shift) => {
    const day = shiftDayInZone(shift, zone);
    const { end } = shiftInstantsInZone(shift, zone);
    return ownTimesheets.some(
      ({ periodStart, periodEnd, signOff }) =>
        periodStart <= day && day <= periodEnd && end <= Date.parse(signOff?.signedAt ?? ''),
    );
  };

  const items: InvoiceWorkItem[] = [
    ...invoiceShifts(work, invoice)
      .filter((shift) => !signedShiftIds.has(shift.id) && !isLeftOut(shift))
      .map((shift) => ({ kind: 'shift' as const, shift })),
    ...signed
      .filter(({ timesheet }) => timesheet.assignmentId === assignment.id)
      .map((each) => ({
        kind: 'timesheet' as const,
        ...each,
        shift: presentShift(findById(shifts, each.line.shiftId)),
      }))
      .filter(({ line, shift }) => isBilled(lineLastDay(line, shift, zone))),
  ];
  const startOf = (item: InvoiceWorkItem) =>
    item.kind === 'shift'
      ? shiftInstantsInZone(item.shift, zone).start
      : Date.parse(item.line.start);
  return items.sort((a, b) => startOf(a) - startOf(b));
}

/** The shifts of the time that an invoice bills, whether they were signed or not. */
export function invoiceShifts(
  { assignment, hospital, shifts }: Omit<AssignmentWork, 'timesheets'>,
  invoice: BillingDay,
): Shift[] {
  const zone = billingTimeZone(hospital);
  const isBilled = billedDays(assignment, invoice);
  return outboundShifts(shifts).filter(
    (shift) =>
      shift.assignmentId === assignment.id &&
      !shift.deletedAt &&
      isBilled(shiftLastDayInZone(shift, zone)),
  );
}

/** Of several invoices sent on one day, the first in the assignment bills the work. */
function billedDays({ invoices = [] }: Assignment, invoice: BillingDay): (day: DateKey) => boolean {
  const at = invoices.findIndex(({ id }) => id === invoice.id);
  const position = at === -1 ? invoices.length : at;
  const before = invoices
    .filter(({ sentOn }, i) =>
      i < position ? sentOn <= invoice.sentOn : i > position && sentOn < invoice.sentOn,
    )
    .map(({ sentOn }) => sentOn);
  return (day) => day <= invoice.sentOn && before.every((sentOn) => sentOn < day);
}

/**
 * The day on which a signed line ended: that of its shift as planned, even if the user stayed past
 * midnight or left before it. An invoice sent that day may have listed the shift already, or left it
 * to the next one.
 */
function lineLastDay(line: TimesheetLine, shift: Shift | undefined, zone?: TimeZone): DateKey {
  const isOfSameDay = shift && shiftDayInZone(shift, zone) === dateInZone(line.start, zone);
  return isOfSameDay
    ? shiftLastDayInZone(shift, zone)
    : dateInZone(Date.parse(line.end) - 1, zone);
}

function presentShift(shift: Shift | undefined): Shift | undefined {
  return shift?.deletedAt ? undefined : shift;
}
