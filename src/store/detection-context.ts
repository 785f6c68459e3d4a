import type { DetectionContext } from '@/domain/calendar/detection/detection-context';
import { hospitalTimeZone } from '@/domain/places/hospital-time-zones';
import { clock } from '@/platform/clock';
import type { StoreState } from './state';

/** What detection knows besides the event itself. */
export function detectionContextOf(state: StoreState): DetectionContext {
  return {
    rules: state.filterRules,
    ignorePatterns: state.ignorePatterns,
    knownHospitalNames: state.hospitals.map(({ name }) => name),
    availabilityRules: state.availabilityRules,
    hospitals: state.hospitals.map((hospital) => ({
      id: hospital.id,
      name: hospital.name,
      location: hospital.location,
      timeZone: hospitalTimeZone(hospital),
    })),
    assignments: state.assignments,
    timeZone: clock.timeZone(),
  };
}
