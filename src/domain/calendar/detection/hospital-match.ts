import { z } from 'zod';
import { CALENDAR_POLICY, type PlacementPolicy } from '../policy';
import {
  DetectionHospitalSchema,
  type DetectionAssignment,
  type DetectionHospital,
} from './detection-context';
import {
  candidateFinder,
  hasStreetNumber,
  isNamedBeside,
  type HospitalCandidate,
  type TitleAndLocation,
} from './hospital-candidates';
import { compareHouses } from './named-houses';

export const MIN_HOSPITAL_SCORE = CALENDAR_POLICY.inference.placement.minHospitalScore;

/** The hospital that an event's own texts point to. */
export const HospitalMatchSchema = z.object({
  hospital: DetectionHospitalSchema,
  confidence: z.number().min(0).max(1),
  /** Shown to the user while the hospital needs review. */
  reason: z.string(),
});
export type HospitalMatch = z.infer<typeof HospitalMatchSchema>;

const REASONS: Record<HospitalCandidate['how'], (name: string) => string> = {
  name: (name) => `Names ${name}, one of your hospitals`,
  initials: (name) => `Writes out ${name}`,
  address: (name) => `Location is ${name}’s address`,
  town: (name) => `Location fits ${name}`,
  abbreviation: (name) => `Abbreviation of ${name}`,
  words: (name) => `Looks like ${name}`,
};

/** The hospital an event takes place at, judged by its title and location alone. */
export function matchHospital(
  event: TitleAndLocation,
  hospitals: readonly DetectionHospital[],
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
  covering: readonly DetectionAssignment[] = [],
): HospitalMatch | undefined {
  const candidates = candidateFinder(policy)(hospitals)(event);
  const [first] = candidates;
  if (!first) return undefined;

  // A full name and a single telling word both score 1, but the name is the surer sign: only
  // candidates that are equally sure leave the choice to the assignments.
  const equals = candidates.filter(
    ({ score, confidence }) => score === first.score && confidence === first.confidence,
  );
  const there = equals.filter(({ liesElsewhere }) => !liesElsewhere);
  const tied = there.length > 0 ? there : equals;
  const chosen = tied.length === 1 ? tied[0] : onlyAssigned(tied, covering);
  const rival = chosen && candidates.find((other) => speaksAgainst(other, chosen));
  if (chosen && !rival) {
    if (chosen.liesElsewhere || mayBeAnother(event, chosen)) {
      const confidence = Math.min(chosen.confidence, policy.confidence.ambiguous);
      return matchOf({ ...chosen, confidence }, ', but may mean another');
    }
    const remark = tied.length === 1 ? '' : ', where your assignment is';
    if (chosen.how !== 'town') return matchOf(chosen, remark);
    return matchOf({ ...chosen, confidence: policy.confidence.town }, remark);
  }
  const proposed = rival ?? tied[0] ?? first;
  const confidence = Math.min(proposed.confidence, policy.confidence.ambiguous);
  return matchOf({ ...proposed, confidence }, ', but so do others');
}

function onlyAssigned(
  tied: readonly HospitalCandidate[],
  covering: readonly DetectionAssignment[],
): HospitalCandidate | undefined {
  const assigned = tied.filter(({ hospital }) =>
    covering.some(({ hospitalId }) => hospitalId === hospital.id),
  );
  return assigned.length === 1 ? assigned[0] : undefined;
}

/**
 * Whether the event says something of the other hospital that it doesn't say of the chosen one. The
 * address of a hospital is often just its town, where others lie too, and hospitals of one name lie
 * in several towns. Neither the town nor an assignment may then settle the matter unseen.
 */
function speaksAgainst(other: HospitalCandidate, chosen: HospitalCandidate): boolean {
  if (chosen.how === 'name') {
    // "Duluth, MN" names one that was entered as "Duluth", and may be any other there.
    const isTown = other !== chosen && chosen.tellingWords.length === 0;
    return other.isAtAddress && (isTown || (other.how === 'name' && !chosen.isAtAddress));
  }
  // "Norwood Regional Medical Center" may be Norwood Hospital as well as "NRMC".
  if (chosen.how === 'initials') return isNamedBeside(other.hospital.location ?? '', other);
  if (chosen.how !== 'address' && chosen.how !== 'town') return false;

  const address = chosen.hospital.location ?? '';
  if (hasStreetNumber(address) && !other.isAtAddress) return false;
  return isNamedBeside(address, other) && !isNamedBeside(address, chosen);
}

/** Whether the location names a house that need not be this hospital, unless it has its street. */
function mayBeAnother(
  { location = '' }: TitleAndLocation,
  { how, signs }: HospitalCandidate,
): boolean {
  const houses = compareHouses(location, signs);
  return houses === 'perhaps two' || (houses === 'two houses' && how !== 'address');
}

function matchOf({ hospital, confidence, how }: HospitalCandidate, remark = ''): HospitalMatch {
  return { hospital, confidence, reason: REASONS[how](hospital.name) + remark };
}
