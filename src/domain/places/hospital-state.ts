import type { Hospital } from '../records/hospital';
import { stateFromLocation } from './locations';
import type { UsState } from './us-states';

/** The state a hospital lies in: its own field, else the one its location names. */
export function hospitalState(
  hospital?: Pick<Hospital, 'state' | 'location'>,
): UsState | undefined {
  return hospital?.state ?? stateFromLocation(hospital?.location);
}
