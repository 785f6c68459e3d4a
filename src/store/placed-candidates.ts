import { shiftsOf } from '@/domain/assignments/assignment-shifts';
import { preselectedAssignmentId } from '@/domain/calendar/review-rules';
import { firstTicks } from '@/domain/calendar/review/first-ticks';
import { shiftInReview } from '@/domain/calendar/review/planned-shifts';
import { withPresentPlaces } from '@/domain/calendar/review/present-places';
import { addDays, isWithin } from '@/domain/dates/calendar-days';
import type { Assignment } from '@/domain/records/assignment';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { Hospital } from '@/domain/records/hospital';
import type { Shift } from '@/domain/records/shift';
import { takesPlace } from '@/domain/shifts/confirmation';
import { jobPartners } from '@/domain/shifts/one-job';
import { remembered, rememberedByText } from '@/domain/values/remembered';
import type { Timestamp } from '@/domain/values/timestamp';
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

type Found = Places & { readonly candidates: readonly CandidateShift[] };

/**
 * The events in the review that are shifts of an assignment, without those that are there already.
 * Placing an event takes long, so only the ones around its days are placed.
 */
export function unacceptedShifts(
  { id, startDate, endDate }: Assignment,
  { candidates, ...places }: Found,
): CandidateShift[] {
  // Their own day, by the clocks of their hospital, is one of these.
  const [from, to] = [addDays(startDate, -1), addDays(endDate, 1)];
  const isNear = ({ start }: { start: Timestamp }) => isWithin(start.slice(0, 10), from, to);
  const near = candidates.filter(({ event, status }) => status === 'pending' && isNear(event));
  const placed = placedCandidates(places, near);
  const isOwn = (candidate: CandidateShift) => preselectedAssignmentId(candidate) === id;
  if (!placed.some(isOwn)) return [];
  const missing = firstTicks(placed, places.shifts.filter(isNear));
  return placed.filter((candidate) => missing.has(candidate.id) && isOwn(candidate));
}

/** How many of them are over, and were not entered by hand either: that pay is counted. */
export function countUnaccepted(assignment: Assignment, found: Found, now: Timestamp): number {
  const isOver = ({ event }: CandidateShift) => Date.parse(event.end) <= Date.parse(now);
  const over = unacceptedShifts(assignment, found).filter(isOver).map(shiftInReview);
  const entered = jobPartners(over, shiftsOf(assignment.id, found.shifts).filter(takesPlace));
  return over.length - entered.size;
}
