/*
 * Prices a stored shift by what its approver signed: it finds the signed line of the shift, takes
 * the work of that line's assignment and adds up the printed lines that come from this one signed
 * line. Nothing comes back for a shift that signing has neither covered nor left out.
 */
import type { Shift } from '../records/shift';
import type { ShiftPayEstimate } from '../shifts/shift-details';
import { workOfAssignment } from './assignment-work';
import { leftOutBySigning, signedOf, type ShiftRecords } from './counted-shifts';
import { linesTotalCents, printedLines } from './invoice-lines';
import { workItems } from './invoice-work';

/** What the approver of its week has said of a stored shift; nothing while none has. */
export function signedPayEstimate(
  shift: Shift,
  records: ShiftRecords,
): ShiftPayEstimate | undefined {
  const signed = signedOf(records).lines.get(shift.id);
  const work = signed && workOfAssignment(records, signed.timesheet.assignmentId);
  if (!work) {
    const basis = 'Not on its approved timesheet';
    return leftOutBySigning(records)(shift) ? { kind: 'priced', cents: 0, basis } : undefined;
  }
  // Items are matched by identity, so the work must hold the very line object that signedOf gives;
  // an equal copy would match nothing.
  const items = workItems(work).filter((item) => 'line' in item && item.line === signed.line);
  const lines = printedLines(work, items);
  return lines.some(({ amountCents }) => amountCents !== undefined)
    ? {
        kind: 'priced',
        cents: linesTotalCents(lines),
        basis: lines.map(({ basis }) => basis).join(' + '),
      }
    : { kind: 'unpriced', assignmentId: work.assignment.id };
}
