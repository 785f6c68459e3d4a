import type { Hospital } from '../records/hospital';
import { foldText } from '../text/fold-text';
import { differentPlaces, hospitalPlace } from './city-and-state';
import { hospitalState } from './hospital-state';

/** A hospital as it is typed, or named by an offer. */
export type NamedFacility = Pick<Hospital, 'name' | 'location' | 'state'>;

/** The stored hospital of that name, unless it is known to lie somewhere else. */
export function storedFacility(
  facility: NamedFacility,
  hospitals: readonly Hospital[],
): Hospital | undefined {
  const name = comparableName(facility.name);
  return hospitals.find(
    (hospital) => comparableName(hospital.name) === name && !isElsewhere(facility, hospital),
  );
}

/** A hospital stored with its name alone learns where it lies from what else names it. */
export function withLearnedPlace(known: Hospital, told: NamedFacility): Hospital {
  const location = known.location ?? told.location;
  const isStateKnown = hospitalState({ location, state: known.state }) !== undefined;
  const state = isStateKnown ? known.state : hospitalState(told);
  const isNew = location !== known.location || state !== known.state;
  return isNew ? { ...known, location, state } : known;
}

function isElsewhere(facility: NamedFacility, hospital: Hospital): boolean {
  const place = hospitalPlace(facility);
  // "Des Moines" alone names no place until a state is added. In that of the hospital, it is either
  // the hospital's city or another one.
  const state = facility.state ?? hospitalState(hospital);
  const there = place.city ? place : hospitalPlace({ location: facility.location, state });
  return differentPlaces(hospitalPlace(hospital), there);
}

function comparableName(name: string): string {
  return foldText(name.trim());
}
