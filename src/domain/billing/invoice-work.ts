import { shiftsOf } from '../assignments/assignment-shifts';
import { isWithin } from '../dates/calendar-days';
import { dateInZone } from '../dates/zone-times';
import { mergeShifts } from '../merging/merge-rules';
import { KEPT, partEditedAt, PLACE } from '../merging/record-parts';
import type { TimeZone } from '../places/time-zones';
import type { Invoice } from '../records/assignment';
import type { Shift } from '../records/shift';
import type { Timesheet, TimesheetLine } from '../records/timesheet';
import { outboundShifts } from '../shifts/confirmation';
import {
  billingTimeZone,
  shiftDayInZone,
  shiftInstantsInZone,
  shiftLastDayInZone,
} from '../shifts/hospital-days';
import { approvedLines, type ApprovedLine } from '../timesheets/approved-lines';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { lastById, notAmong } from '../values/merge-by-id';
import { remembered } from '../values/remembered';
import type { Timestamp } from '../values/timestamp';
import type { AssignmentWork } from './assignment-work';

// The work of an assignment as invoices bill it. Days are those of the hospital: by the phone's, a
// shift of the last evening would be billed twice or never once the user has flown home.

/** An invoice, or one that isn't saved yet and has no id. */
export type BillingDay = Pick<Invoice, 'sentOn'> & { id?: Id };

/** What an invoice bills: a shift by its own times, or a line that the approver has signed. */
export type InvoiceWorkItem = {
  /** The shift's, or that of a line without one. */
  id: Id;
  /** In milliseconds. */
  start: number;
  end: number;
  /** The first invoice from this day on lists it. */
  lastDay: DateKey;
  /** It is in another assignment by now, where what is open of it is asked for. */
  hasMoved?: boolean;
} & (
  | { kind: 'shift'; shift: Shift }
  /** The shift is absent once it is deleted. */
  | { kind: 'timesheet'; timesheet: Timesheet; line: TimesheetLine; shift?: Shift }
);

export type ItemOf<Kind> = Extract<InvoiceWorkItem, { kind: Kind }>;

/** All work of an assignment, in order, whoever bills it. */
export const workItems = remembered((work: AssignmentWork): readonly InvoiceWorkItem[] => {
  const { assignment, hospital, shifts, timesheets } = work;
  const zone = billingTimeZone(hospital);
  const { linesOf, signedFor } = signedWork(timesheets);
  const signed = (linesOf.get(assignment.id) ?? []).map(
    ({ timesheet, line }): ItemOf<'timesheet'> => {
      const shift = presentShift(findById(shifts, line.shiftId));
      return {
        kind: 'timesheet',
        id: line.shiftId ?? line.id,
        start: Date.parse(line.start),
        end: Date.parse(line.end),
        lastDay: lineLastDay(line, shift, zone),
        timesheet,
        line,
        shift,
      };
    },
  );
  const isSettled = settledBySigning(work);
  const unsigned = outboundShifts(shiftsOf(assignment.id, shifts))
    .filter((shift) => !shift.deletedAt && !signedFor.has(shift.id) && !isSettled(shift))
    .map((shift) => itemOfShift(shift, zone));
  return inOrder([...unsigned, ...signed]);
});

/**
 * What the invoices of an assignment may list: its work, and the shifts on them that went to another
 * assignment of the payer since, as when a stay becomes two.
 */
export const invoiceItems = remembered((work: AssignmentWork): readonly InvoiceWorkItem[] => {
  const { assignment, hospital, shifts, timesheets, others } = work;
  const items = workItems(work);
  const listed = (assignment.invoices ?? []).flatMap(({ billedShifts = [], addedTo = [] }) => [
    ...billedShifts,
    ...addedTo,
  ]);
  const gone = lastById(notAmong(listed, items)).flatMap(({ id }) => findById(shifts, id) ?? []);
  const { signedFor } = signedWork(timesheets);
  const moved = outboundShifts(gone)
    .filter(({ deletedAt }) => !deletedAt)
    .filter(({ id, assignmentId }) => others?.includes(signedFor.get(id) ?? assignmentId));
  if (moved.length === 0) return items;
  const zone = billingTimeZone(hospital);
  return inOrder([
    ...items,
    ...moved.map((shift) => ({ ...itemOfShift(shift, zone), hasMoved: true })),
  ]);
});

function itemOfShift(shift: Shift, zone: TimeZone | undefined): ItemOf<'shift'> {
  const lastDay = shiftLastDayInZone(shift, zone);
  return { kind: 'shift', id: shift.id, ...shiftInstantsInZone(shift, zone), lastDay, shift };
}

function inOrder(items: readonly InvoiceWorkItem[]): InvoiceWorkItem[] {
  return [...items].sort((a, b) => a.start - b.start);
}

/** What was signed, by assignment: income asks for the work of all of them at once. */
const signedWork = remembered((timesheets: readonly Timesheet[]) => {
  const weeksOf = new Map<Id, Timesheet[]>();
  for (const timesheet of timesheets) {
    if (timesheet.status === 'approved') appendTo(weeksOf, timesheet.assignmentId, timesheet);
  }
  const lines = approvedLines(timesheets);
  const linesOf = new Map<Id, ApprovedLine[]>();
  for (const signed of lines) appendTo(linesOf, signed.timesheet.assignmentId, signed);
  const signedFor = new Map(
    lines.map(({ timesheet, line }) => [line.shiftId, timesheet.assignmentId]),
  );
  return { weeksOf, linesOf, signedFor };
});

/** Whether a shift that no approved line names is no work of its own all the same. */
export function settledBySigning({
  assignment,
  hospital,
  shifts,
  timesheets,
}: AssignmentWork): (shift: Shift) => boolean {
  const { weeksOf, linesOf } = signedWork(timesheets);
  const approved = weeksOf.get(assignment.id);
  if (!approved) return () => false;
  const zone = billingTimeZone(hospital);
  const withoutShift = (linesOf.get(assignment.id) ?? [])
    .filter(({ line }) => !presentShift(findById(shifts, line.shiftId)))
    .map(({ line }) => ({ start: Date.parse(line.start), end: Date.parse(line.end) }));

  return (shift) => {
    const { start, end } = shiftInstantsInZone(shift, zone);
    // It was signed as another shift, which was deleted since and entered anew.
    const isSignedAnew = withoutShift.some((line) => line.start < end && start < line.end);
    if (isSignedAnew) return true;

    // Whoever signed the week has seen the shift and left it out, unless it wasn't over by then, or
    // was entered, confirmed, kept or given to the assignment only later.
    const day = shiftDayInZone(shift, zone);
    const { createdAt, confirmedAt = createdAt, keptAt = createdAt } = shift;
    const seenFrom = Math.max(
      end,
      ...[confirmedAt, keptAt, givenAt(shift)].map((at) => Date.parse(at)),
    );
    return approved.some(
      ({ periodStart, periodEnd, signOff }) =>
        isWithin(day, periodStart, periodEnd) && seenFrom <= Date.parse(signOff?.signedAt ?? ''),
    );
  };
}

/** When a shift came to its assignment. */
function givenAt(shift: Shift): Timestamp {
  const placedAt = partEditedAt(shift, PLACE, mergeShifts);
  // A version of the app that knows no parts dates them all by any edit, of a note for instance.
  const isDatedApart = placedAt !== partEditedAt(shift, KEPT, mergeShifts);
  const isGivenLater = isDatedApart || shift.userEditedFields?.includes('assignmentId');
  return (isGivenLater && placedAt) || shift.createdAt;
}

/**
 * The day on which a signed line ended: that of its shift as planned, also when the user stayed past
 * midnight or left before it. An invoice sent on that day has listed the shift already, or left it
 * to the next.
 */
function lineLastDay(line: TimesheetLine, shift: Shift | undefined, zone?: TimeZone): DateKey {
  const isOfSameDay = shift && shiftDayInZone(shift, zone) === dateInZone(line.start, zone);
  return isOfSameDay ? shiftLastDayInZone(shift, zone) : dateInZone(Date.parse(line.end) - 1, zone);
}

function presentShift(shift: Shift | undefined): Shift | undefined {
  return shift?.deletedAt ? undefined : shift;
}
