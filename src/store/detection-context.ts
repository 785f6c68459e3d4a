/*
 * Gathers from the state what calendar detection needs to judge an event. Most of it is passed on
 * as stored; the calendar ids, the hospitals and the time zone of the device are worked out anew
 * at each call.
 */
import {
  selectedCalendarIdsOf,
  sourceConnectionsOf,
} from '@/domain/calendar/connection/source-connections';
import type {
  DetectionContext,
  DetectionHospital,
} from '@/domain/calendar/detection/detection-context';
import { hospitalTimeZone } from '@/domain/places/hospital-time-zones';
import type { Hospital } from '@/domain/records/hospital';
import { clock } from '@/platform/clock';
import type { StoreState } from './state';

/** What detection knows besides the event itself. */
export function detectionContextOf(state: StoreState): DetectionContext {
  // The rules name those of the first source alone.
  const calendarIds = selectedCalendarIdsOf(sourceConnectionsOf(state.calendar));
  // The ids come after the spread so that they replace those saved in the rules.
  return {
    rules: { ...state.filterRules, calendarIds },
    ignorePatterns: state.ignorePatterns,
    knownHospitalNames: state.hospitals.map(({ name }) => name),
    availabilityRules: state.availabilityRules,
    hospitals: detectionHospitals(state.hospitals),
    assignments: state.assignments,
    shifts: state.shifts,
    timeZone: clock.timeZone(),
  };
}

/**
 * The time zone is the one that hospitalTimeZone finds, not simply the stored field.
 */
export function detectionHospitals(hospitals: readonly Hospital[]): DetectionHospital[] {
  return hospitals.map((hospital) => ({
    id: hospital.id,
    name: hospital.name,
    location: hospital.location,
    state: hospital.state,
    timeZone: hospitalTimeZone(hospital),
  }));
}
