import type { DetectionHospital } from '../calendar/detection/detection-context';
import { isKnownElsewhere } from '../calendar/detection/earlier-shifts';
import {
  elsewhereAmong,
  isNamesake,
  mayName,
  placeAmong,
  pointsToOthers,
  readsOtherwise,
  toldPlace,
} from '../calendar/detection/told-place';
import type { TimeZone } from '../places/time-zones';
import type { Assignment } from '../records/assignment';
import type { Shift } from '../records/shift';
import { billingTimeZone, shiftDayInZone, startingWithin } from '../shifts/hospital-days';
import { titleKey } from '../text/fold-text';
import { appendTo } from '../values/append-to';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';

const byAssignment = remembered((shifts: readonly Shift[]) => {
  const own = new Map<Id | undefined, Shift[]>();
  for (const shift of shifts) appendTo(own, shift.assignmentId, shift);
  return own;
});

/** The shifts of an assignment, deleted ones too. Of hundreds, each asks for its own few. */
export function shiftsOf(assignmentId: Id, shifts: readonly Shift[]): readonly Shift[] {
  return byAssignment(shifts).get(assignmentId) ?? [];
}

/** Whether an assignment has none, but for deleted ones. */
export function isWithoutShifts(assignmentId: Id, shifts: readonly Shift[]): boolean {
  return shiftsOf(assignmentId, shifts).every(({ deletedAt }) => deletedAt);
}

/** What a schedule writes alike for work at one place. */
export function workText({ title, location = '' }: Pick<Shift, 'title' | 'location'>): string {
  return titleKey(`${title}\n${location}`);
}

type Days = Pick<Assignment, 'startDate' | 'endDate'>;
type Block = Days & Pick<Assignment, 'hospitalId'>;

/**
 * The shifts without an assignment that one takes in when it is saved: on days that it didn't cover
 * before, unless they are of another place. So what the user took out of it stays out.
 */
export function shiftsToAutoAttach(
  shifts: readonly Shift[],
  block: Block,
  hospitals: readonly DetectionHospital[] = [],
  before?: Block,
): Shift[] {
  const hospital = findById(hospitals, block.hospitalId);
  const zone = billingTimeZone(hospital);
  const isCovered = before?.hospitalId === block.hospitalId;
  const covered = new Set(isCovered ? shiftsOn(before, shifts, zone) : []);
  // What the assignment has already tells as well how its schedule names the hospital.
  const all = shiftsOn(block, shifts, zone);
  const loose = all.filter((shift) => !shift.assignmentId && !covered.has(shift));
  const isThere = hospital && isWorkAt(hospital, hospitals, shifts, all);
  return loose.filter((shift) =>
    shift.hospitalId ? shift.hospitalId === block.hospitalId : !isThere || isThere(shift),
  );
}

/**
 * Whether a shift that nobody has placed is at a hospital, beside all those of its days. Its texts may say
 * so. If they don't, it is there unless it reads otherwise than the shifts there, or like those elsewhere.
 */
function isWorkAt(
  hospital: DetectionHospital,
  hospitals: readonly DetectionHospital[],
  shifts: readonly Shift[],
  all: readonly Shift[],
): (shift: Shift) => boolean {
  const here = placeAmong(all, hospital);
  const placeOf = (shift: Shift) => toldPlace(shift, hospitals, here);
  const known = shifts.filter(({ deletedAt, hospitalId }) => !deletedAt && hospitalId === here.id);
  const unplaced = all.filter(({ hospitalId }) => !hospitalId);
  const told = [...known, ...unplaced.filter((shift) => placeOf(shift) === here)];
  // Before the first shift there, "MG 7p-7a" tells how the schedule of "Mercy General Hospital" reads.
  const there = told.length > 0 ? told : unplaced.filter((shift) => mayName(shift, here));
  const knownTexts = new Set(known.map(workText));
  const isOther = isNamesake(known, here);
  const isElsewhere = elsewhereAmong(all, here);
  const isUnlike = readsOtherwise(there, here);
  return (shift) => {
    const place = placeOf(shift);
    if (place) return place === here && !isOther(shift);
    if (knownTexts.has(workText(shift))) return true;
    if (isElsewhere(shift) || isUnlike(shift)) return false;
    return !isKnownElsewhere(shift, here.id, { shifts }) && !pointsToOthers(shift, hospitals, here);
  };
}

/** Those of its days that are known to be at the hospital, which may not be stored yet. */
export function looseShiftsAt(
  hospital: DetectionHospital,
  shifts: readonly Shift[],
  days: Days,
  hospitals: readonly DetectionHospital[],
  zone: TimeZone | undefined,
): Shift[] {
  const loose = shiftsOn(days, shifts, zone).filter(({ assignmentId }) => !assignmentId);
  const here = placeAmong(loose, hospital);
  return loose.filter((shift) =>
    shift.hospitalId
      ? shift.hospitalId === hospital.id
      : toldPlace(shift, hospitals, here) === here,
  );
}

/** The shifts that start on these days, by the hospital's clock. */
export function shiftsOn(
  { startDate, endDate }: Days,
  shifts: readonly Shift[],
  zone: TimeZone | undefined,
): Shift[] {
  const standing = shifts.filter(({ deletedAt }) => deletedAt === undefined);
  const days = { from: startDate, to: endDate };
  return startingWithin(days, standing, (shift) => shiftDayInZone(shift, zone));
}
