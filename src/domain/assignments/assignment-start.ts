import { startingHospital, type DescribedHospital } from '../calendar/detection/told-place';
import { addDays } from '../dates/calendar-days';
import { addMonths } from '../dates/weeks-and-months';
import { statedTown } from '../places/city-and-state';
import type { TimeZone } from '../places/time-zones';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { shiftDayInZone, startingWithin, workTimeZone } from '../shifts/hospital-days';
import { shiftOwningDay } from '../shifts/shift-days';
import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { workText } from './assignment-shifts';
import type { PlacedRecords } from './known-hospital';
import { hospitalOfShift } from './shift-hospital';

/** Where a new assignment begins, in time and place: at a stored hospital or a new one. */
export type AssignmentStart = {
  startDate: DateKey;
  /** Of the last shift that is to be in it. */
  lastShiftDay?: DateKey;
  hospitalId?: Id;
  newHospital?: DescribedHospital;
  /** Where the stored one lies, as far as is known, if its record doesn't say so. */
  hospitalPlace?: Pick<Hospital, 'location' | 'state'>;
  shiftId?: Id;
};

/** Where one begins that is made for a shift, perhaps on another day than the shift has so far. */
export function startForShift(
  shift: Shift,
  records: PlacedRecords,
  asked?: DateKey,
): AssignmentStart {
  const { assignments, shifts } = records;
  const { stored, described } = placeFor(shift, records);
  const isPlaceKnown = stored?.location?.trim() || stored?.state;
  // Once there is work at a hospital, who types over its name means another one.
  const hasWork = assignments.some(({ hospitalId }) => hospitalId === stored?.id);
  return {
    ...daysFor(shift, shifts, workTimeZone(stored, shift.location), asked),
    hospitalId: stored?.id,
    newHospital: described,
    hospitalPlace: isPlaceKnown || hasWork ? undefined : statedTown(shift.location ?? ''),
    shiftId: shift.id,
  };
}

/**
 * Where a shift is known to be, or else the last one like it. Of one in an assignment, its texts come
 * first: who makes another one for it may do so because it is at another hospital.
 */
function placeFor(
  shift: Shift,
  { assignments, hospitals, shifts }: PlacedRecords,
): ReturnType<typeof startingHospital> {
  const own = hospitalOfShift(shift, { assignments, hospitals });
  if (own && !shift.assignmentId) return { stored: own };
  const others = shifts.filter((other) => other !== shift && !other.deletedAt);
  const [last] = others
    .filter((other) => other.hospitalId && isSameWork(other, shift))
    .sort((a, b) => compareText(b.start, a.start));
  const usual = findById(hospitals, last?.hospitalId);
  if (usual) return { stored: usual };
  const ownFirst = own ? [own, ...hospitals.filter((hospital) => hospital !== own)] : hospitals;
  return startingHospital(shift, ownFirst, others);
}

/**
 * By the hospital's clock, as an assignment takes in its shifts. It is to reach to the last shift of the
 * same work within a month, or the next weekend there would be left without an assignment.
 */
function daysFor(
  shift: Shift,
  shifts: readonly Shift[],
  zone: TimeZone | undefined,
  asked?: DateKey,
): Required<Pick<AssignmentStart, 'startDate' | 'lastShiftDay'>> {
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

/** Whether two shifts have one title and place, unless they are known to be at two hospitals. */
function isSameWork(a: Shift, b: Shift): boolean {
  const isApart = a.hospitalId && b.hospitalId && a.hospitalId !== b.hospitalId;
  return !isApart && workText(a) === workText(b);
}
