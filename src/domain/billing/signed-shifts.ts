import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { isOutboundShift } from '../shifts/confirmation';
import { shiftInstants } from '../shifts/shift-days';
import { approvedLines, type ApprovedLine } from '../timesheets/approved-lines';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';

// What an approver has signed is billed and earned, whatever becomes of its shift.

export type SignedShifts = {
  /** What was signed, by the shift that it is of. */
  lines: ReadonlyMap<Id, ApprovedLine>;
  /** The shifts of lines that no other shift stands for. */
  gone: readonly Shift[];
};

/** Of timesheets whose assignments are still there. */
export const signedShifts = remembered((timesheets: readonly Timesheet[]) =>
  remembered((shifts: readonly Shift[]): SignedShifts => {
    const lines = new Map<Id, ApprovedLine>();
    const loose: ApprovedLine[] = [];
    for (const signed of approvedLines(timesheets)) {
      const shift = findById(shifts, signed.line.shiftId);
      if (shift && !shift.deletedAt) lines.set(shift.id, signed);
      else loose.push(signed);
    }
    const gone: Shift[] = [];
    for (const signed of loose) {
      const anew = shifts.find((shift) => !lines.has(shift.id) && isEnteredAnew(shift, signed));
      const shift = anew ?? findById(shifts, signed.line.shiftId) ?? shiftOfLine(signed);
      lines.set(shift.id, signed);
      if (!anew) gone.push(shift);
    }
    return { lines, gone };
  }),
);

function isEnteredAnew(shift: Shift, { timesheet, line }: ApprovedLine): boolean {
  if (shift.assignmentId !== timesheet.assignmentId || shift.deletedAt) return false;
  const { start, end } = shiftInstants(shift);
  return isOutboundShift(shift) && start < Date.parse(line.end) && Date.parse(line.start) < end;
}

function shiftOfLine({ timesheet, line }: ApprovedLine): Shift {
  const { assignmentId, createdAt, updatedAt } = timesheet;
  const { start, end, shiftId: id = line.id } = line;
  return { id, createdAt, updatedAt, assignmentId, title: '', start, end, source: 'manual' };
}
