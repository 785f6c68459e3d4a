import { workOfAssignment, type WorkRecords } from '../billing/assignment-work';
import { ledgerOf } from '../billing/invoice-ledger';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { billingTimeZone, shiftDayInZone } from '../shifts/hospital-days';
import { isGoneDraft } from '../shifts/one-job';
import { shiftIdsSent } from '../timesheets/approved-lines';
import { findById } from '../values/find-by-id';
import { shiftsOf } from './assignment-shifts';
import { hasDay } from './assignments-by-day';

/**
 * The shifts that an assignment still has after its last day, as when a job has ended early. What is on an
 * invoice, or was sent to an approver, was worked.
 */
export function laterShifts({ id, endDate }: Assignment, records: WorkRecords): Shift[] {
  const work = workOfAssignment(records, id)!;
  const invoiced = ledgerOf(work).entries.flatMap(({ billed, added }) => [
    ...billed.keys(),
    ...added.keys(),
  ]);
  const settled = new Set([...invoiced.map((item) => item.id), ...shiftIdsSent(work.timesheets)]);
  const zone = billingTimeZone(work.hospital);
  return shiftsOf(id, records.shifts).filter(
    (shift) => takesPlace(shift) && !settled.has(shift.id) && shiftDayInZone(shift, zone) > endDate,
  );
}

/** The planned shifts of an offer that went with the days that an assignment has lost. */
export function draftsGone(
  after: Assignment,
  before: Assignment,
  { hospitals, shifts }: WorkRecords,
): Shift[] {
  const zone = billingTimeZone(findById(hospitals, before.hospitalId));
  return shiftsOf(after.id, shifts).filter((shift) => {
    const day = shiftDayInZone(shift, zone);
    return isGoneDraft(shift) && hasDay(before, day) && !hasDay(after, day);
  });
}
