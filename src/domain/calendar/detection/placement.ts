import { assignmentsOn } from '../../assignments/assignments-by-day';
import { localWallClock } from '../../dates/wall-clock';
import type { CalendarEvent } from '../../records/calendar-event';
import { eventAllDayRange } from '../../shifts/shift-days';
import type { DateKey } from '../../values/date-key';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { CALENDAR_POLICY, type PlacementPolicy } from '../policy';
import {
  zoneAt,
  type DetectionAssignment,
  type DetectionHospital,
  type PlacingContext,
} from './detection-context';
import { isKnownElsewhere, matchByShifts, shiftsAt } from './earlier-shifts';
import { matchHospital, type HospitalMatch } from './hospital-match';
import { toldPlace } from './told-place';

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
  const isSure = found && found.confidence >= CALENDAR_POLICY.inference.needsReviewBelow;
  const known = isSure ? undefined : matchByShifts(event, covering, context, policy);
  const isOther = found && !known && isAtAnother(event, found.hospital, context);
  const match = known ?? (isOther ? undefined : found);
  const onlyAssignment = found || known ? undefined : onlyKnownAssignment(event, covering, context);
  return {
    ...(zone !== undefined && { zone }),
    ...(date !== undefined && { date }),
    covering,
    ...(match && { match }),
    ...(onlyAssignment && { onlyAssignment }),
  };
}

/**
 * Whether earlier shifts speak against a hospital that an event seems to name: work at "Norwood Regional
 * Medical Center" would be paid as that at "NRMC" otherwise, and "Clinic Duluth" again and again as work
 * at Duluth Hospital, however often the user has put it right.
 */
function isAtAnother(
  event: EventToPlace,
  hospital: DetectionHospital,
  context: PlacingContext,
): boolean {
  return (
    shiftsAt(hospital, context).isNamesake(event) || isKnownElsewhere(event, hospital.id, context)
  );
}

/** Beside another assignment, whatever its status, none takes what names no hospital. */
function onlyKnownAssignment(
  event: EventToPlace,
  covering: readonly DetectionAssignment[],
  context: PlacingContext,
): DetectionAssignment | undefined {
  const [assignment, another] = covering;
  if (!assignment || another) return undefined;
  const hospital = findById(context.hospitals, assignment.hospitalId);
  if (!hospital || toldPlace(event, context.hospitals, hospital) === 'elsewhere') return undefined;
  if (shiftsAt(hospital, context).isElsewhere(event)) return undefined;
  return isKnownElsewhere(event, hospital.id, context) ? undefined : assignment;
}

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
