import { placeAmong } from '../calendar/detection/told-place';
import { differentPlaces, hospitalPlace } from '../places/city-and-state';
import { isMistyped, isNameCompleted } from '../places/completed-names';
import { storedFacility, type NamedFacility } from '../places/stored-facility';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { findById } from '../values/find-by-id';
import { isSame } from '../values/is-same';
import { hospitalIdForShift } from './shift-hospital';

export type PlacedRecords = {
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  shifts: readonly Shift[];
};

/**
 * The stored hospital that a facility is. Of one stored with its name alone, the shifts there tell
 * where it lies: another of its name elsewhere would take their state and their clock along. In the
 * same city, it may be stored by a shorter or a longer name. So may one without any shifts, as
 * "Lakeside" that was told in the first steps: it gets the full one. Of two that it may be, it is
 * neither.
 */
export function knownHospital(
  facility: NamedFacility,
  records: PlacedRecords,
): Hospital | undefined {
  const { hospitals } = records;
  const known = hospitals.find(
    (hospital) =>
      storedFacility(facility, [hospital]) !== undefined &&
      storedFacility(facility, [withPlace(hospital, records)]) !== undefined,
  );
  if (known) return known;
  const place = hospitalPlace(facility);
  const isInCity = (hospital: Hospital) => {
    const there = hospitalPlace(withPlace(hospital, records));
    return place.city && there.city && !differentPlaces(place, there);
  };
  const [alike, other] = hospitals.filter(
    (hospital) =>
      isNameCompleted(hospital.name, facility.name) &&
      (isOnlyNamed(hospital, records) || isInCity(hospital)),
  );
  if (!alike || other) return undefined;
  const name = facility.name.trim();
  const isCompleted = isOnlyNamed(alike, records) && name.length > alike.name.length;
  return isCompleted ? { ...alike, name } : alike;
}

/** Whether nothing is known of a hospital but its name, and what it pays back. */
export function isOnlyNamed(hospital: Hospital, { assignments, shifts }: PlacedRecords): boolean {
  const { location, state, agency, pay, submissionMethod, timeZone } = hospital;
  return (
    [location, state, agency, pay, submissionMethod, timeZone].every((told) => !told) &&
    !assignments.some(({ hospitalId }) => hospitalId === hospital.id) &&
    !shifts.some((shift) => hospitalIdForShift(shift, assignments) === hospital.id)
  );
}

/** What work is priced, billed and dated by. */
const TERMS = ['agency', 'pay', 'rules', 'submissionMethod', 'timeZone'] as const;

/** Whether a hospital may only be another one, entered a second time, and has nothing of its own. */
export function isSecondEntry(
  hospital: Hospital,
  other: Hospital,
  records: PlacedRecords,
): boolean {
  return isNameCompleted(hospital.name, other.name) && hasNothingOfItsOwn(hospital, other, records);
}

function hasNothingOfItsOwn(hospital: Hospital, other: Hospital, records: PlacedRecords): boolean {
  const [place, otherPlace] = [hospital, other].map((one) =>
    hospitalPlace(withPlace(one, records)),
  );
  return (
    !differentPlaces(place!, otherPlace!) &&
    TERMS.every((term) => hospital[term] === undefined || isSame(hospital[term], other[term]))
  );
}

/**
 * The hospital that an assignment leaves for another one, if it is only the same entered a second
 * time, or mistyped. It would go on taking shifts. One with work or terms of its own may be another
 * house.
 */
export function secondEntryLeft(
  before: Assignment | undefined,
  after: Pick<Assignment, 'hospitalId'>,
  records: PlacedRecords,
): Hospital | undefined {
  const { assignments, hospitals, shifts } = records;
  const left = findById(hospitals, before?.hospitalId);
  const chosen = findById(hospitals, after.hospitalId);
  if (!left || !chosen || left === chosen) return undefined;
  const hasOtherWork = assignments.some(
    ({ id, hospitalId }) => hospitalId === left.id && id !== before?.id,
  );
  const hasOtherShifts = shifts.some(
    ({ assignmentId, hospitalId }) => hospitalId === left.id && assignmentId !== before?.id,
  );
  const isAlike =
    isNameCompleted(left.name, chosen.name) ||
    (!hasOtherShifts && isMistyped(left.name, chosen.name));
  return isAlike && !hasOtherWork && hasNothingOfItsOwn(left, chosen, records) ? left : undefined;
}

function withPlace(hospital: Hospital, { assignments, shifts }: PlacedRecords): Hospital {
  const there = shifts.filter((shift) => hospitalIdForShift(shift, assignments) === hospital.id);
  return placeAmong(there, hospital);
}
