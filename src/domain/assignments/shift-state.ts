import { hospitalState } from '../places/hospital-state';
import { stateFromLocation, stateOfAddress } from '../places/locations';
import type { UsState } from '../places/us-states';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { rememberedByText } from '../values/remembered';
import { hospitalOfShift } from './shift-hospital';

/** Hundreds of shifts name the same few places. */
const knownStateOfAddress = rememberedByText(stateOfAddress);

/**
 * The state in which a shift is worked. A calendar may name a wing or a ward as its place, which can
 * sound like a state: where the hospital's is known, only an address says otherwise.
 */
export function shiftState(
  shift: Pick<Shift, 'location' | 'assignmentId' | 'hospitalId'>,
  records: { assignments: readonly Assignment[]; hospitals: readonly Hospital[] },
): UsState | undefined {
  const known = hospitalState(hospitalOfShift(shift, records));
  const { location = '' } = shift;
  if (!known) return stateFromLocation(location);
  const written = knownStateOfAddress(location) ?? known;
  // "Howard University Hospital, Washington" lies in the capital.
  const isCapital = known === 'DC' && written === 'WA' && !/\bWA\b/.test(location);
  return isCapital ? known : written;
}
