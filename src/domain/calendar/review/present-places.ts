import { addDays } from '../../dates/calendar-days';
import { timestampToDateKey } from '../../dates/local-dates';
import type { Assignment } from '../../records/assignment';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Hospital } from '../../records/hospital';
import type { InferredField, ShiftInference } from '../../records/shift-inference';
import { isOnCall } from '../../shifts/one-job';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { isSame } from '../../values/is-same';
import { presentFields } from '../../values/present-fields';
import type { PlacingContext } from '../detection/detection-context';
import { inferShift, RULE_FIELD_REASON } from '../detection/infer-shift';
import { inferredFieldStatus, withStoredPlaces } from '../review-rules';

/**
 * A candidate where the user's hospitals and assignments of today place it. They may have been
 * entered since it was found: accepted without them, its shift would earn nothing. An earlier version
 * of the app may also have taken work for call, or call for work.
 */
export function withPresentPlaces(
  candidate: CandidateShift,
  hospitals: readonly Hospital[],
  assignments: readonly Assignment[],
  context: PlacingContext,
): CandidateShift {
  const stored = withStoredPlaces(candidate, hospitals, assignments);
  const { confirmedInference, event, inference } = stored;
  if (!inference) return stored;

  /** What was found without a doubt, or confirmed, stays while nothing else comes into question. */
  const settled = (field: 'hospitalId' | 'assignmentId'): InferredField<Id> | undefined => {
    const status = inferredFieldStatus(inference, confirmedInference, field);
    if (status === 'confirmed') return inference[field];
    const isOpen = field === 'assignmentId' && hasRival(stored, assignments);
    return status === 'confident' && !isOpen ? inference[field] : undefined;
  };
  const isReadAlike = isOnCall({ title: event.title }) === (inference.type?.value === 'call');
  const isTypeSettled = isReadAlike || inference.type?.reason === RULE_FIELD_REASON;
  if (isTypeSettled && settled('hospitalId') && settled('assignmentId')) return stored;

  const today = inferShift(event, context);
  const type = isTypeSettled ? inference.type : today.type;
  const hospitalId = settled('hospitalId') ?? today.hospitalId;
  const isThere = (place: ShiftInference) => place.hospitalId?.value === hospitalId?.value;
  const assignmentId =
    settled('assignmentId') ??
    (isThere(today) ? today.assignmentId : undefined) ??
    (isThere(inference) ? inference.assignmentId : undefined);
  const present = presentFields({ ...inference, type, hospitalId, assignmentId });
  return isSame(present, inference) ? stored : { ...stored, inference: present };
}

/**
 * Whether the hospital has another assignment around the day of an event. It may have been made since
 * the event was found, perhaps at a better rate, and the days of the first one been changed.
 */
function hasRival(
  { event, inference }: CandidateShift,
  assignments: readonly Assignment[],
): boolean {
  const found = inference?.assignmentId;
  if (!found || found.reason === RULE_FIELD_REASON) return false;
  const day = timestampToDateKey(event.start);
  // Only placing the event tells its day at the hospital.
  const [before, after] = [addDays(day, -1), addDays(day, 1)];
  const hospitalId = findById(assignments, found.value)?.hospitalId;
  return assignments.some(
    (other) =>
      other.id !== found.value &&
      other.hospitalId === hospitalId &&
      other.startDate <= after &&
      before <= other.endDate,
  );
}
