import { addDays } from '../dates/calendar-days';
import { addMonths } from '../dates/weeks-and-months';
import type { TimeZone } from '../places/time-zones';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { shiftOwningDay } from '../shifts/shift-days';
import { titleKey } from '../text/fold-text';
import type { DateKey } from '../values/date-key';

/** By the clock of the hospital, which tells the shifts that an assignment takes in. */
export type StartingDays = {
  startDate: DateKey;
  /** Of the last shift that is to be in it. */
  lastShiftDay: DateKey;
};

/**
 * Where an assignment begins that is made for a shift, perhaps on another day than it has so far. It is
 * to reach to the last one like it in that month that has none: else the next weekend there has none.
 */
export function startingDays(
  shift: Shift,
  shifts: readonly Shift[],
  zone: TimeZone | undefined,
  asked?: DateKey,
): StartingDays {
  const dayOf = (one: Shift) => shiftDayInZone(one, zone);
  const isMoved = asked !== undefined && asked !== shiftOwningDay(shift);
  const startDate = isMoved ? asked : dayOf(shift);
  const to = addDays(addMonths(startDate, 1), -1);
  const alike = startingWithin({ from: startDate, to }, shifts, dayOf).filter(
    (other) =>
      other !== shift && !other.assignmentId && takesPlace(other) && isSameWork(other, shift),
  );
  return { startDate, lastShiftDay: [startDate, ...alike.map(dayOf)].sort().at(-1)! };
}

function isSameWork(a: Shift, b: Shift): boolean {
  const isApart = a.hospitalId && b.hospitalId && a.hospitalId !== b.hospitalId;
  const textOf = ({ title, location = '' }: Shift) => titleKey(`${title}\n${location}`);
  return !isApart && textOf(a) === textOf(b);
}
