import { HOUR_MS } from '../dates/durations';
import type { Period } from '../dates/periods';
import { sumCents } from '../money/sums';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { sameInstant, shiftInstants, wholeDays } from '../shifts/shift-days';
import { payEstimate, type ShiftPayEstimate } from '../shifts/shift-details';
import { plural } from '../text/phrases';
import type { ApprovedLine } from '../timesheets/approved-lines';
import { lineWorkedHours } from '../timesheets/hours';
import type { Cents } from '../values/cents';
import { lastById } from '../values/merge-by-id';
import { workOfAssignment, type AssignmentWork, type WorkRecords } from './assignment-work';
import { countedShiftsWithin, leftOutBySigning, signedOf } from './counted-shifts';
import { centsOf, itemCents, linesTotalCents, payOfWork, printedLines } from './invoice-lines';
import { workItems } from './invoice-work';
import type { ShiftPay } from './pay';

// What was earned is what the approver has signed, as invoices ask for it. Until then a shift is
// priced by its own times. One that was left out of its signed week brought nothing.

/** A shift with what it is paid, or what is missing to say so. */
export type PricedShift = {
  shift: Shift;
  assignment?: Assignment;
  payCents?: Cents;
  lacks?: ShiftPay['lacks'];
  /** Absent while only its days are known. */
  workedMs?: number;
};

export function pricedShifts(shifts: readonly Shift[], records: WorkRecords): PricedShift[] {
  return shifts.map(shiftPricing(records));
}

/** Prices the shifts of these records, one at a time. */
export function shiftPricing(records: WorkRecords): (shift: Shift) => PricedShift {
  const { lines } = signedOf(records);
  const isLeftOut = leftOutBySigning(records);
  return (shift) => {
    const signed = lines.get(shift.id);
    // Who had it signed bills it, also once it has moved to another assignment.
    const work = workOfAssignment(records, (signed?.timesheet ?? shift).assignmentId);
    const price = isLeftOut(shift) ? { payCents: 0, workedMs: 0 } : priceOf(shift, signed, work);
    return { shift, assignment: work?.assignment, ...price };
  };
}

/** What an assignment is expected to bring, and by how many shifts. */
export function expectedPay(work: AssignmentWork): { shifts: number; cents: Cents } {
  const prices = workItems(work).flatMap((item) => itemCents(work, item) ?? []);
  return { shifts: prices.length, cents: sumCents(prices) };
}

function priceOf(
  shift: Shift,
  signed: ApprovedLine | undefined,
  work: AssignmentWork | undefined,
): Pick<PricedShift, 'payCents' | 'lacks' | 'workedMs'> {
  if (!work) return { lacks: 'assignment', workedMs: plannedMs(shift) };
  const pay = payOfWork(
    work,
    signed ? { kind: 'timesheet', line: signed.line } : { kind: 'shift', shift },
  );
  const payCents = centsOf(pay);
  const { worked } = pay;
  // Until a timesheet says otherwise, who was on call at home wasn't called in.
  const isCall = worked && !worked.lacks && worked.rate.onCall;
  return {
    payCents,
    lacks: worked?.lacks ?? (payCents === undefined ? 'rate' : undefined),
    workedMs: signed ? signedMs(signed) : isCall ? 0 : plannedMs(shift),
  };
}

function signedMs({ line }: ApprovedLine): number | undefined {
  return line.timesMissing ? undefined : Math.round(lineWorkedHours(line) * HOUR_MS);
}

function plannedMs(shift: Shift): number | undefined {
  if (wholeDays(shift)) return undefined;
  return Math.max(0, Date.parse(shift.end) - Date.parse(shift.start));
}

/** What the approver of its week has said of a stored shift; nothing while none has. */
function signedPayEstimate(shift: Shift, records: WorkRecords): ShiftPayEstimate | undefined {
  const signed = signedOf(records).lines.get(shift.id);
  const work = signed && workOfAssignment(records, signed.timesheet.assignmentId);
  if (!work) {
    const basis = 'Not on its approved timesheet';
    return leftOutBySigning(records)(shift) ? { kind: 'priced', cents: 0, basis } : undefined;
  }
  const items = workItems(work).filter((item) => 'line' in item && item.line === signed.line);
  const lines = printedLines(work, items);
  return lines.some(({ amountCents }) => amountCents !== undefined)
    ? {
        kind: 'priced',
        cents: linesTotalCents(lines),
        basis: lines.map(({ basis }) => basis).join(' + '),
        ...(hasOtherTimes(signed, shift) && { signedOtherwise: true }),
      }
    : { kind: 'unpriced', assignmentId: work.assignment.id };
}

function hasOtherTimes({ line }: ApprovedLine, { start, end }: Shift): boolean {
  return !line.timesMissing && !(sameInstant(line.start, start) && sameInstant(line.end, end));
}

/** What a stored shift is expected to pay: nothing while the user hasn't kept what was called off. */
export function expectedShiftPay(shift: Shift, records: WorkRecords): ShiftPayEstimate {
  const signed = signedPayEstimate(shift, records);
  if (signed) return signed;
  if (!takesPlace(shift)) {
    return { kind: 'priced', cents: 0, basis: 'Cancelled in your calendar' };
  }
  return unsignedPayEstimate(shift, records);
}

/** What a shift would be paid as it stands in its editor; a new one isn't among the records yet. */
export function editedPayEstimate(edited: Shift, records: WorkRecords): ShiftPayEstimate {
  const signed = signedPayEstimate(edited, records);
  if (signed) return signed;
  // In its place: of two that begin together, the first brings the pay of the day.
  const shifts = lastById([...records.shifts, edited]);
  return unsignedPayEstimate(edited, { ...records, shifts });
}

function unsignedPayEstimate(shift: Shift, records: WorkRecords): ShiftPayEstimate {
  const work = workOfAssignment(records, shift.assignmentId);
  const pay = work && payOfWork(work, { kind: 'shift', shift }).worked;
  return payEstimate(shift, pay, work);
}

/** The shifts of a period, told apart by whether they are over. */
export function periodShifts(
  period: Period,
  records: WorkRecords,
  now: number,
): { worked: PricedShift[]; booked: PricedShift[] } {
  const worked: PricedShift[] = [];
  const booked: PricedShift[] = [];
  for (const each of pricedShifts(countedShiftsWithin(period, records), records)) {
    const isOver = shiftInstants(each.shift).end <= now;
    (isOver ? worked : booked).push(each);
  }
  return { worked, booked };
}

/** The hours of all of them, added up without rounding any. */
export function workedHours(shifts: readonly PricedShift[]): number {
  return shifts.reduce((sum, { workedMs = 0 }) => sum + workedMs, 0) / HOUR_MS;
}

/** How many add nothing to the hours, since only their days are known. */
export function allDayCount(shifts: readonly PricedShift[]): number {
  return shifts.filter(({ workedMs }) => workedMs === undefined).length;
}

/** What a sum of hours says of the shifts that it leaves out. */
export function allDayNotes(allDayShifts: number): string[] {
  return allDayShifts > 0 ? [`Hours leave out ${plural(allDayShifts, 'all-day shift')}.`] : [];
}

/** How many shifts a sum of pay leaves out, by what they lack. */
export type UnpricedCounts = {
  /** For want of an assignment or a rate. */
  unpricedShifts: number;
  /** They are paid by the hour, and only their days are known. */
  shiftsWithoutHours: number;
};

export function unpricedCounts(shifts: readonly PricedShift[]): UnpricedCounts {
  return {
    unpricedShifts: shifts.filter(({ lacks }) => lacks === 'assignment' || lacks === 'rate').length,
    shiftsWithoutHours: shifts.filter(({ lacks }) => lacks === 'hours').length,
  };
}

/** "1 shift without hours not included" */
export function unpricedNotes(counts: UnpricedCounts, noun = 'shift'): string[] {
  const { unpricedShifts, shiftsWithoutHours } = counts;
  return [
    ...(unpricedShifts > 0 ? [`${plural(unpricedShifts, noun)} without a pay rate`] : []),
    ...(shiftsWithoutHours > 0 ? [`${plural(shiftsWithoutHours, noun)} without hours`] : []),
  ].map((shifts) => `${shifts} not included`);
}
