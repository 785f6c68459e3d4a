import { titleWords } from '../../text/fold-text';
import { appendTo } from '../../values/append-to';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { remembered, rememberedByText } from '../../values/remembered';
import type { PlacementPolicy } from '../policy';
import type { DetectionAssignment, DetectionHospital, PlacingContext } from './detection-context';
import {
  isStreetAddress,
  type HospitalCandidate,
  type TitleAndLocation,
} from './hospital-candidates';
import type { HospitalMatch } from './hospital-match';
import { houseWords } from './named-houses';
import {
  elsewhereAmong,
  isNamesake,
  namedHospitals,
  readsOtherwise,
  toldPlace,
} from './told-place';

/**
 * The hospital where all earlier shifts are that have the location of an event or, without one, its
 * title: a schedule may never say its name. Nobody looks at what is sure, so that the user is asked
 * where it may as well be another job.
 */
export function matchByShifts(
  event: TitleAndLocation,
  covering: readonly DetectionAssignment[],
  context: PlacingContext,
  policy: PlacementPolicy,
): HospitalMatch | undefined {
  const { hospitals } = context;
  const places = placesOf(context).byText.get(tellingText(event));
  const hospital = places?.size === 1 ? findById(hospitals, [...places][0]) : undefined;
  if (!hospital) return undefined;
  const others = covering.filter((assignment) => assignment.hospitalId !== hospital.id);
  if (others.length === covering.length) return undefined;
  const isOther = (named: HospitalCandidate) => named.hospital !== hospital;
  if (namedHospitals(event, hospitals).some(isOther)) return undefined;
  if (shiftsAt(hospital, context).isNamesake(event)) return undefined;

  const { location } = event;
  const isNamed = namedHospitals(location ? { title: '', location } : event, hospitals).length > 0;
  if (!isNamed && !isTelling(event, hospital, others, context)) return undefined;
  const reason = `Your shifts with this ${location ? 'location' : 'title'} are at ${hospital.name}`;
  return { hospital, confidence: policy.confidence.name, reason };
}

/** Whether texts that don't name the hospital can mean no other job of that day. */
function isTelling(
  event: TitleAndLocation,
  hospital: DetectionHospital,
  others: readonly DetectionAssignment[],
  context: PlacingContext,
): boolean {
  const place = toldPlace(event, context.hospitals, hospital) ?? hospital;
  if (place !== hospital || shiftsAt(hospital, context).readsOtherwise(event)) return false;
  // How the schedule of a hospital reads is only known once there are shifts.
  const { byHospital } = placesOf(context);
  if (!others.every(({ hospitalId }) => byHospital.has(hospitalId))) return false;
  if (event.location) return isStreetAddress(event.location);
  return others.length === 0 || houseWords(event.title).length > 0;
}

type Shifts = NonNullable<PlacingContext['shifts']>;
const NO_SHIFTS: Shifts = [];
const NO_ASSIGNMENTS: PlacingContext['assignments'] = [];

/** Where shifts know their hospitals themselves, the assignments may be left out. */
type PlacedShifts = Partial<Pick<PlacingContext, 'assignments' | 'shifts'>>;

/** What the shifts at a hospital tell of an event. Made once for all events of a sync. */
export function shiftsAt(hospital: DetectionHospital, context: PlacingContext) {
  return placesOf(context).at(hospital);
}

/**
 * Whether the shifts like one are all at other hospitals, as far as they are known to be at any. Before
 * the first shift at this one, nobody knows how its schedule reads.
 */
export function isKnownElsewhere(
  event: TitleAndLocation,
  hospitalId: Id,
  records: PlacedShifts,
): boolean {
  const { byHospital, byText } = placesOf(records);
  const places = [...(byText.get(tellingText(event)) ?? [])].filter((id) => id !== undefined);
  return places.length > 0 && !places.includes(hospitalId) && byHospital.has(hospitalId);
}

function placesOf({ assignments = NO_ASSIGNMENTS, shifts = NO_SHIFTS }: PlacedShifts) {
  return rememberedPlaces(shifts)(assignments);
}

const rememberedPlaces = remembered((shifts: Shifts) =>
  remembered((assignments: readonly DetectionAssignment[]) => {
    const byHospital = new Map<Id | undefined, TitleAndLocation[]>();
    /** The hospitals of the shifts with each text: `undefined` is one that isn't known. */
    const byText = new Map<string, Set<Id | undefined>>();
    for (const shift of shifts) {
      if (shift.deletedAt !== undefined) continue;
      const assignment = findById(assignments, shift.assignmentId);
      const hospitalId = assignment?.hospitalId ?? shift.hospitalId;
      appendTo(byHospital, hospitalId, shift);
      const text = tellingText(shift);
      byText.set(text, (byText.get(text) ?? new Set()).add(hospitalId));
    }
    const at = remembered((hospital: DetectionHospital) => {
      const there = byHospital.get(hospital.id) ?? [];
      return {
        isElsewhere: elsewhereAmong(there, hospital),
        isNamesake: isNamesake(there, hospital),
        readsOtherwise: readsOtherwise(there, hospital),
      };
    });
    return { at, byHospital, byText };
  }),
);

function tellingText({ location, title }: TitleAndLocation): string {
  return location ? `at ${wordsOf(location)}` : wordsOf(title);
}

// A calendar says the same few texts again and again.
const wordsOf = rememberedByText(titleWords);
