import { localWallClock } from '../../dates/wall-clock';
import type { CalendarEvent } from '../../records/calendar-event';
import { eventAllDayRange } from '../../shifts/shift-days';
import { titleWords } from '../../text/fold-text';
import type { DateKey } from '../../values/date-key';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { remembered } from '../../values/remembered';
import { CALENDAR_POLICY, type PlacementPolicy } from '../policy';
import {
  assignmentsOn,
  zoneAt,
  type DetectionAssignment,
  type DetectionHospital,
  type PlacingContext,
} from './detection-context';
import { matchHospital, type HospitalMatch } from './hospital-match';
import { elsewhereAmong, isNamesake, namedHospitals, toldPlace } from './told-place';

/** Where and on which local date an event takes place. */
export type EventPlacement = {
  /** The zone in which the event was read. */
  zone?: string;
  date?: DateKey;
  /** The assignments that take the shifts of that date, the likeliest first. */
  covering: DetectionAssignment[];
  match?: HospitalMatch;
  /** Only while no hospital matches: the one assignment that the event can belong to. */
  onlyAssignment?: DetectionAssignment;
};

/** What says where an event takes place. */
export type EventToPlace = Pick<
  CalendarEvent,
  'title' | 'location' | 'start' | 'end' | 'allDay' | 'dates'
>;

/** Places an event as it reads in the given zone. */
export function placeOn(
  event: EventToPlace,
  context: PlacingContext,
  zone: string | undefined,
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): EventPlacement {
  const date = eventAllDayRange(event)?.startDate ?? localWallClock(event.start, zone)?.date;
  const covering = date === undefined ? [] : assignmentsOn(date, context.assignments);
  const found = matchHospital(event, context.hospitals, policy, covering);
  const isOther = found !== undefined && isAtNamesake(event, found.hospital, context);
  const match = isOther || !found ? undefined : matchByShifts(event, found, context, policy);
  const onlyAssignment = found ? undefined : onlyKnownAssignment(event, covering, context);
  return {
    ...(zone !== undefined && { zone }),
    ...(date !== undefined && { date }),
    covering,
    ...(match && { match }),
    ...(onlyAssignment && { onlyAssignment }),
  };
}

/**
 * A hospital that got another name since, or that a schedule calls by another, is only asked about
 * until the shifts at that location are known to be there.
 */
function matchByShifts(
  event: EventToPlace,
  match: HospitalMatch,
  { assignments, hospitals, shifts = NO_SHIFTS }: PlacingContext,
  policy: PlacementPolicy,
): HospitalMatch {
  const { hospital, confidence } = match;
  const { location = '' } = event;
  if (confidence >= CALENDAR_POLICY.inference.needsReviewBelow || !location) return match;
  const assignmentIds = [...(assignmentsByLocation(shifts).get(titleWords(location)) ?? [])];
  const isThere = (id: Id | undefined) => findById(assignments, id)?.hospitalId === hospital.id;
  if (assignmentIds.length === 0 || !assignmentIds.every(isThere)) return match;

  const isNamedAlone = [event, { title: '', location }].every((texts) => {
    const named = namedHospitals(texts, hospitals);
    return named.length > 0 && named.every((candidate) => candidate.hospital === hospital);
  });
  if (!isNamedAlone) return match;
  const reason = `Your shifts with this location are at ${hospital.name}`;
  return { hospital, confidence: policy.confidence.name, reason };
}

/** The assignments of the shifts with each location; of one without any, there is none. */
const assignmentsByLocation = remembered((shifts: NonNullable<PlacingContext['shifts']>) => {
  const known = new Map<string, Set<Id | undefined>>();
  for (const { assignmentId, deletedAt, location } of shifts) {
    if (!location || deletedAt !== undefined) continue;
    const words = titleWords(location);
    known.set(words, (known.get(words) ?? new Set()).add(assignmentId));
  }
  return known;
});

/** Beside an active assignment, any other takes only what names its hospital. */
function onlyKnownAssignment(
  event: EventToPlace,
  covering: readonly DetectionAssignment[],
  { hospitals, shifts = NO_SHIFTS }: PlacingContext,
): DetectionAssignment | undefined {
  const active = covering.filter(({ status }) => status === 'active');
  const [assignment, another] = active.length > 0 ? active : covering;
  if (!assignment || another) return undefined;
  const hospital = findById(hospitals, assignment.hospitalId);
  if (!hospital || toldPlace(event, hospitals, hospital) === 'elsewhere') return undefined;
  return elsewhereTest(shifts)(assignment)(hospital)(event) ? undefined : assignment;
}

const NO_SHIFTS: NonNullable<PlacingContext['shifts']> = [];

/** Made once for all events of a sync. */
const elsewhereTest = remembered((shifts: NonNullable<PlacingContext['shifts']>) =>
  remembered((assignment: DetectionAssignment) =>
    remembered((hospital: DetectionHospital) =>
      elsewhereAmong(
        shifts.filter(({ assignmentId }) => assignmentId === assignment.id),
        hospital,
      ),
    ),
  ),
);

/**
 * Whether an event writes out the initials of a hospital as another name than the shifts that are
 * there: work at "Norwood Regional Medical Center" would be paid as that at "NRMC" otherwise.
 */
function isAtNamesake(
  event: EventToPlace,
  hospital: DetectionHospital,
  { assignments, shifts = NO_SHIFTS }: PlacingContext,
): boolean {
  return namesakeTest(shifts)(assignments)(hospital)(event);
}

const namesakeTest = remembered((shifts: NonNullable<PlacingContext['shifts']>) =>
  remembered((assignments: readonly DetectionAssignment[]) =>
    remembered((hospital: DetectionHospital) => {
      const here = assignments.filter(({ hospitalId }) => hospitalId === hospital.id);
      const ids = new Set<Id | undefined>(here.map(({ id }) => id));
      return isNamesake(
        shifts.filter(({ assignmentId }) => ids.has(assignmentId)),
        hospital,
      );
    }),
  ),
);

/**
 * Places an event in the phone's zone, and again in the zone of where it lands: there it can begin
 * on another date, which other assignments cover. The second reading counts only when it lands in
 * that same zone.
 */
export function placeHospital(
  event: EventToPlace,
  context: PlacingContext,
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): EventPlacement {
  const placed = placeOn(event, context, context.timeZone, policy);
  const zoneOf = (placement: EventPlacement) =>
    zoneAt(placedHospitalId(placement), context, event.location);
  const zoneThere = zoneOf(placed);
  if (zoneThere === context.timeZone) return placed;

  const placedThere = placeOn(event, context, zoneThere, policy);
  return zoneOf(placedThere) === zoneThere ? placedThere : placed;
}

export function placedHospitalId(placement: EventPlacement): Id | undefined {
  return placement.match?.hospital.id ?? placement.onlyAssignment?.hospitalId;
}
