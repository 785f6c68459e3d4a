import { withPresentPlaces } from '@/domain/calendar/review/present-places';
import type { Assignment } from '@/domain/records/assignment';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { Hospital } from '@/domain/records/hospital';
import { remembered, rememberedByText } from '@/domain/values/remembered';
import { clock } from '@/platform/clock';
import { detectionHospitals } from './detection-context';
import type { StoreState } from './state';

const placing = remembered((hospitals: readonly Hospital[]) =>
  remembered((assignments: readonly Assignment[]) =>
    rememberedByText((timeZone) => {
      const context = {
        hospitals: detectionHospitals(hospitals),
        assignments: [...assignments],
        ...(timeZone && { timeZone }),
      };
      return remembered((candidate: CandidateShift) =>
        withPresentPlaces(candidate, hospitals, assignments, context),
      );
    }),
  ),
);

/** A candidate with the hospital and the assignment that it is proposed for as things stand. */
export function placedCandidate(
  { hospitals, assignments }: Pick<StoreState, 'hospitals' | 'assignments'>,
  candidate: CandidateShift,
): CandidateShift {
  return placing(hospitals)(assignments)(clock.timeZone() ?? '')(candidate);
}
