import { placeAmong } from '../calendar/detection/told-place';
import { storedFacility, type NamedFacility } from '../places/stored-facility';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { hospitalIdForShift } from './shift-hospital';

type PlacedRecords = {
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  shifts: readonly Shift[];
};

/**
 * The stored hospital that a facility is. Of one stored with its name alone, the shifts there tell
 * where it lies: another of its name elsewhere would take their state and their clock along.
 */
export function knownHospital(
  facility: NamedFacility,
  { assignments, hospitals, shifts }: PlacedRecords,
): Hospital | undefined {
  return hospitals.find((hospital) => {
    if (!storedFacility(facility, [hospital])) return false;
    const there = shifts.filter((shift) => hospitalIdForShift(shift, assignments) === hospital.id);
    return storedFacility(facility, [placeAmong(there, hospital)]) !== undefined;
  });
}
