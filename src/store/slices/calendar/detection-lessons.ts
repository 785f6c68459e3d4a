import type { Correction } from '@/domain/calendar/detection/corrections';
import type { DetectionContext } from '@/domain/calendar/detection/detection-context';
import { learnAll } from '@/domain/calendar/detection/learning';
import { hospitalTimeZone } from '@/domain/places/hospital-time-zones';
import { clock } from '@/platform/clock';
import { minting } from '../../edits/records';
import type { StoreState } from '../../state';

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

/**
 * What the user's decisions teach detection, to store together with them. `state` is the one in
 * which the user decided: the decision itself must not colour the lesson.
 */
export function lessons(
  state: StoreState,
  corrections: readonly Correction[],
): Partial<Pick<StoreState, 'detectionLearning' | 'extractionRules'>> {
  if (corrections.length === 0) return {};
  const { learning, rules } = learnAll(
    { learning: state.detectionLearning, rules: state.extractionRules },
    corrections,
    detectionContextOf(state),
    minting(),
  );
  return { detectionLearning: learning, extractionRules: rules };
}
