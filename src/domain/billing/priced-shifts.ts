import type { Period } from '../dates/periods';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import { shiftInstants } from '../shifts/shift-days';
import { plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import { countedShiftsWithin, type ShiftRecords } from './counted-shifts';
import { payOfShift, pricedBy, type ShiftPay } from './pay';

/** A shift with what it is paid, or what is missing to say so. */
export type PricedShift = {
  shift: Shift;
  assignment?: Assignment;
  payCents?: Cents;
  lacks?: ShiftPay['lacks'];
};

/** The shifts of a period, told apart by whether they are over. */
export function periodShifts(
  period: Period,
  records: ShiftRecords,
  now: number,
): { worked: PricedShift[]; booked: PricedShift[] } {
  const worked: PricedShift[] = [];
  const booked: PricedShift[] = [];
  for (const shift of countedShiftsWithin(period, records)) {
    const isOver = shiftInstants(shift).end <= now;
    (isOver ? worked : booked).push(pricedShift(shift, records));
  }
  return { worked, booked };
}

function pricedShift(shift: Shift, { assignments, hospitals }: ShiftRecords): PricedShift {
  const by = pricedBy(shift, assignments, hospitals);
  const { cents, lacks } = payOfShift(shift, by);
  return { shift, assignment: by.assignment, payCents: cents, lacks };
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
