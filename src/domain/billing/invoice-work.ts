import { dateInZone } from '../dates/zone-times';
import type { TimeZone } from '../places/time-zones';
import type { Assignment, Invoice } from '../records/assignment';
import type { Shift } from '../records/shift';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { outboundShifts } from '../shifts/confirmation';
import {
  billingTimeZone,
  shiftDayInZone,
  shiftInstantsInZone,
  shiftLastDayInZone,
} from '../shifts/hospital-days';
import { approvedLines } from '../timesheets/approved-lines';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import type { AssignmentWork } from './assignment-work';

// Which work an invoice lists. Each bills what ended after the one before it was sent, up to the
// day on which it is sent itself. Days are those of the hospital: by the phone's, a shift of the
// last evening would be billed twice or never once the user has flown home.

/** An invoice, or one that isn't saved yet and has no id. */
export type BillingDay = Pick<Invoice, 'sentOn'> & { id?: Id };

/** What an invoice bills: a shift by its own times, or a line that the approver has signed. */
export type InvoiceWorkItem =
  | { kind: 'shift'; shift: Shift }
  /** The shift is absent once it is deleted. */
  | { kind: 'timesheet'; timesheet: Timesheet; line: TimesheetLine; shift?: Shift };

type SignedItem = Extract<InvoiceWorkItem, { kind: 'timesheet' }>;

/** The work that an invoice bills, in order. */
export function invoiceWork(work: AssignmentWork, invoice: BillingDay): InvoiceWorkItem[] {
  const { assignment, hospital, shifts, timesheets } = work;
  const zone = billingTimeZone(hospital);
  const isBilled = billedDays(assignment, invoice);
  const approved = approvedLines(timesheets);
  const signedShiftIds = new Set(approved.map(({ line }) => line.shiftId));
  const signed = approved
    .filter(({ timesheet }) => timesheet.assignmentId === assignment.id)
    .map((each): SignedItem => {
      const shift = presentShift(findById(shifts, each.line.shiftId));
      return { kind: 'timesheet', ...each, shift };
    });
  const isSettled = settledBySigning(work, signed);

  const items: InvoiceWorkItem[] = [
    ...invoiceShifts(work, invoice)
      .filter((shift) => !signedShiftIds.has(shift.id) && !isSettled(shift))
      .map((shift) => ({ kind: 'shift' as const, shift })),
    ...signed.filter(({ line, shift }) => isBilled(lineLastDay(line, shift, zone))),
  ];
  const startOf = (item: InvoiceWorkItem) =>
    item.kind === 'shift'
      ? shiftInstantsInZone(item.shift, zone).start
      : Date.parse(item.line.start);
  return items.sort((a, b) => startOf(a) - startOf(b));
}

/** Whether a shift that no approved line names is no work of its own all the same. */
function settledBySigning(
  { assignment, hospital, timesheets }: AssignmentWork,
  signed: readonly SignedItem[],
): (shift: Shift) => boolean {
  const zone = billingTimeZone(hospital);
  const approved = timesheets.filter(
    ({ assignmentId, status }) => assignmentId === assignment.id && status === 'approved',
  );
  const withoutShift = signed.filter(({ shift }) => !shift);

  return (shift) => {
    const { start, end } = shiftInstantsInZone(shift, zone);
    // It was signed as another shift, which was deleted since and entered anew.
    const isSignedAnew = withoutShift.some(
      ({ line }) => Date.parse(line.start) < end && start < Date.parse(line.end),
    );
    if (isSignedAnew) return true;

    // Whoever signed the week has seen the shift and left it out, unless it wasn't over by then, or
    // was entered or confirmed only later.
    const day = shiftDayInZone(shift, zone);
    const seenFrom = Math.max(end, Date.parse(shift.confirmedAt ?? shift.createdAt));
    return approved.some(
      ({ periodStart, periodEnd, signOff }) =>
        periodStart <= day && day <= periodEnd && seenFrom <= Date.parse(signOff?.signedAt ?? ''),
    );
  };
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
 * The day on which a signed line ended: that of its shift as planned, also when the user stayed past
 * midnight or left before it. An invoice sent on that day has listed the shift already, or left it
 * to the next.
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
