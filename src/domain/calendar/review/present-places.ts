import type { Assignment } from '../../records/assignment';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Hospital } from '../../records/hospital';
import type { InferredField, ShiftInference } from '../../records/shift-inference';
import type { Id } from '../../values/id';
import { presentFields } from '../../values/present-fields';
import type { PlacingContext } from '../detection/detection-context';
import { inferShift } from '../detection/infer-shift';
import { inferredFieldStatus, withStoredPlaces } from '../review-rules';

/**
 * A candidate where the user's hospitals and assignments of today place it. They may have been
 * entered since it was found: accepted without them, its shift would earn nothing.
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
  if (settled('hospitalId') && settled('assignmentId')) return stored;

  const today = inferShift(event, context);
  const hospitalId = settled('hospitalId') ?? today.hospitalId ?? inference.hospitalId;
  const isThere = (place: ShiftInference) => place.hospitalId?.value === hospitalId?.value;
  const assignmentId =
    settled('assignmentId') ??
    (isThere(today) ? today.assignmentId : undefined) ??
    (isThere(inference) ? inference.assignmentId : undefined);
  if (hospitalId === inference.hospitalId && assignmentId === inference.assignmentId) return stored;
  return { ...stored, inference: presentFields({ ...inference, hospitalId, assignmentId }) };
}
