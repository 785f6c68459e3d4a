import { withPresentPlaces } from '@/domain/calendar/review/present-places';
import type { Assignment } from '@/domain/records/assignment';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { Hospital } from '@/domain/records/hospital';
import type { Shift } from '@/domain/records/shift';
import { remembered, rememberedByText } from '@/domain/values/remembered';
import { clock } from '@/platform/clock';
import { detectionHospitals } from './detection-context';

const placing = remembered((hospitals: readonly Hospital[]) =>
  remembered((assignments: readonly Assignment[]) =>
    remembered((shifts: readonly Shift[]) =>
      rememberedByText((timeZone) => {
        const context = {
          hospitals: detectionHospitals(hospitals),
          assignments: [...assignments],
          shifts,
          ...(timeZone && { timeZone }),
        };
        return remembered((candidate: CandidateShift) =>
          withPresentPlaces(candidate, hospitals, assignments, context),
        );
      }),
    ),
  ),
);

export type Places = {
  readonly hospitals: readonly Hospital[];
  readonly assignments: readonly Assignment[];
  readonly shifts: readonly Shift[];
};

/** Candidates with the hospital and the assignment that each is proposed for as things stand. */
export function placedCandidates(
  { hospitals, assignments, shifts }: Places,
  candidates: readonly CandidateShift[],
): CandidateShift[] {
  // Asked once for all: a phone is slow to tell its zone.
  const place = placing(hospitals)(assignments)(shifts)(clock.timeZone() ?? '');
  return candidates.map((candidate) => place(candidate));
}

export function placedCandidate(places: Places, candidate: CandidateShift): CandidateShift {
  const [placed = candidate] = placedCandidates(places, [candidate]);
  return placed;
}
