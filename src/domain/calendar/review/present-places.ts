import type { Assignment } from '../../records/assignment';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Hospital } from '../../records/hospital';
import type { InferredField, ShiftInference } from '../../records/shift-inference';
import { isOnCall } from '../../shifts/one-job';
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

  /** What was found without a doubt, or confirmed, stays. */
  const settled = (field: 'hospitalId' | 'assignmentId'): InferredField<Id> | undefined => {
    const status = inferredFieldStatus(inference, confirmedInference, field);
    return status === 'confident' || status === 'confirmed' ? inference[field] : undefined;
  };
  const isReadAlike = isOnCall({ title: event.title }) === (inference.type?.value === 'call');
  const isTypeSettled = isReadAlike || inference.type?.reason === RULE_FIELD_REASON;
  if (isTypeSettled && settled('hospitalId') && settled('assignmentId')) return stored;

  const today = inferShift(event, context);
  const type = isTypeSettled ? inference.type : today.type;
  const hospitalId = settled('hospitalId') ?? today.hospitalId ?? inference.hospitalId;
  const isThere = (place: ShiftInference) => place.hospitalId?.value === hospitalId?.value;
  const assignmentId =
    settled('assignmentId') ??
    (isThere(today) ? today.assignmentId : undefined) ??
    (isThere(inference) ? inference.assignmentId : undefined);
  const present = presentFields({ ...inference, type, hospitalId, assignmentId });
  return isSame(present, inference) ? stored : { ...stored, inference: present };
}
