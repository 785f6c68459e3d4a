import type { Shift } from '../../records/shift';
import { isCalendarOwnedAllDay } from '../../shifts/shift-days';
import { findById } from '../../values/find-by-id';
import {
  zoneAt,
  type DetectionContext,
  type DetectionHospital,
} from '../detection/detection-context';
import { placeOn } from '../detection/placement';
import { isSamePlace } from '../detection/same-place';
import {
  elsewhereAmong,
  isNamesake,
  mayName,
  placeAmong,
  toldPlace,
} from '../detection/told-place';

/**
 * A shift whose title or location the calendar changed, at the hospital that the new ones tell of,
 * if the old ones had pointed to the hospital that it was at. Its pay is then that of its assignment
 * there.
 */
export function followPlace(before: Shift, after: Shift, context: DetectionContext): Shift {
  if (after.location === before.location && after.title === before.title) return after;
  const { hospitals, assignments } = context;
  const assigned = findById(assignments, before.assignmentId)?.hospitalId;
  const hospitalId = before.hospitalId ?? assigned;
  const stored = hospitalId === undefined ? NO_HOSPITAL : findById(hospitals, hospitalId);
  const hospital = stored && placeAmong([before], stored);
  // A hospital that came with the assignment goes with it.
  const isChosen = before.userEditedFields?.includes('hospitalId') && assigned !== hospitalId;
  if (!hospital || isChosen || !pointsTo(hospital, before, hospitals)) return after;

  const told = toldPlace(after, hospitals, hospital, before.title);
  const isElsewhere = told
    ? told === hospital && isNamesake([before], hospital)(after)
    : elsewhereAmong([before], hospital)(after);
  const place = isElsewhere ? 'elsewhere' : (told ?? hospital);
  if (place === hospital) return after;
  const { hospitalId: _left, assignmentId: _over, userEditedFields, ...rest } = after;
  const edited = userEditedFields?.filter(
    (field) => field !== 'hospitalId' && field !== 'assignmentId',
  );
  return {
    ...rest,
    ...(place !== 'elsewhere' && placeAt(place, after, context)),
    ...(edited && { userEditedFields: edited }),
  };
}

/** Whether the calendar only says in other words where a shift is: nothing that the user must know. */
export function isOnlyReworded(before: Shift, after: Shift, context: DetectionContext): boolean {
  const { hospitals, assignments } = context;
  const isAsBefore = UNWORDED.every((field) => after[field] === before[field]);
  if (!isAsBefore || before.sourceState === 'cancelled') return false;
  const hospitalId = before.hospitalId ?? findById(assignments, before.assignmentId)?.hospitalId;
  const hospital = findById(hospitals, hospitalId) ?? NO_HOSPITAL;
  const [was = '', is = ''] = [before.location, after.location];
  return isSamePlace(was, is, placeAmong([before, after], hospital));
}

const UNWORDED = ['title', 'start', 'end', 'hospitalId', 'assignmentId'] as const;

/** Stands for that of a shift that has none, and is named by texts that name no other. */
const NO_HOSPITAL: DetectionHospital = { id: '', name: '' };

/** Whether texts name the hospital, or may: the user has settled what a short name means. */
function pointsTo(
  hospital: DetectionHospital,
  shift: Shift,
  hospitals: readonly DetectionHospital[],
): boolean {
  const place = toldPlace(shift, hospitals, hospital);
  if (place) return place === hospital;
  return hospital.id === NO_HOSPITAL.id || mayName(shift, hospital);
}

/** The hospital, with its assignment on the shift's day if there is just one. */
function placeAt(
  hospital: DetectionHospital,
  shift: Shift,
  context: DetectionContext,
): Pick<Shift, 'hospitalId' | 'assignmentId'> {
  const dates = isCalendarOwnedAllDay(shift) ? shift.sourceDates : undefined;
  const event = { ...shift, allDay: dates !== undefined, dates };
  const { covering } = placeOn(event, context, zoneAt(hospital.id, context));
  const [assignment, other] = covering.filter(({ hospitalId }) => hospitalId === hospital.id);
  return { hospitalId: hospital.id, ...(assignment && !other && { assignmentId: assignment.id }) };
}
