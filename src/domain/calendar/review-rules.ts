import type { Assignment } from '../records/assignment';
import type { AssignmentSuggestion } from '../records/assignment-suggestion';
import type { CandidateShift } from '../records/candidate-shift';
import type { Hospital } from '../records/hospital';
import type { ConfirmedInference, InferredField, ShiftInference } from '../records/shift-inference';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { presentFields } from '../values/present-fields';
import { assertNever } from '../values/result';

/** The inferred fields in the order in which the review card lists them. */
export const INFERRED_SHIFT_FIELDS = ['type', 'hospitalId', 'assignmentId'] as const;
export type InferredShiftField = (typeof INFERRED_SHIFT_FIELDS)[number];

/** Whether an inferred field can be taken as it is. */
export type InferredFieldStatus = 'confident' | 'confirmed' | 'needsReview';

/** Nothing when nothing was inferred for the field. */
export function inferredFieldStatus(
  inference: ShiftInference | undefined,
  confirmed: ConfirmedInference | undefined,
  field: InferredShiftField,
): InferredFieldStatus | undefined {
  const status = ownStatus(inference, confirmed, field);
  // An assignment stands or falls with its hospital.
  const hospitalIsOpen = ownStatus(inference, confirmed, 'hospitalId') === 'needsReview';
  return status && field === 'assignmentId' && hospitalIsOpen ? 'needsReview' : status;
}

function ownStatus(
  inference: ShiftInference | undefined,
  confirmed: ConfirmedInference | undefined,
  field: InferredShiftField,
): InferredFieldStatus | undefined {
  const inferred = inference?.[field];
  if (!inferred) return undefined;
  if (!inferred.needsReview) return 'confident';
  return confirmed?.[field] === inferred.value ? 'confirmed' : 'needsReview';
}

/** Records that the user agrees with an inferred field; an assignment brings its hospital along. */
export function confirmInferredField(
  inference: ShiftInference | undefined,
  confirmed: ConfirmedInference | undefined,
  field: InferredShiftField,
): ConfirmedInference {
  if (!inference?.[field]) return { ...confirmed };
  const { type, hospitalId, assignmentId } = inference;
  switch (field) {
    case 'type':
      return { ...confirmed, type: type?.value };
    case 'hospitalId':
      return { ...confirmed, hospitalId: hospitalId?.value };
    case 'assignmentId':
      return {
        ...confirmed,
        assignmentId: assignmentId?.value,
        ...(hospitalId && { hospitalId: hospitalId.value }),
      };
    default:
      return assertNever(field);
  }
}

/** The inference in which what the user confirmed no longer needs review. */
export function reviewedInference(
  inference: ShiftInference | undefined,
  confirmed: ConfirmedInference | undefined,
): ShiftInference | undefined {
  if (!inference || !confirmed) return inference;
  return presentFields({
    ...inference,
    type: reviewedField(inference.type, confirmed.type),
    hospitalId: reviewedField(inference.hospitalId, confirmed.hospitalId),
    assignmentId: reviewedField(inference.assignmentId, confirmed.assignmentId),
  });
}

function reviewedField<Value, Field extends InferredField<Value>>(
  field: Field | undefined,
  confirmed: Value | undefined,
): Field | undefined {
  return field && field.value === confirmed ? { ...field, needsReview: false } : field;
}

/** The candidate as it becomes a shift: what the user confirmed counts like what was certain. */
export function reviewedCandidate(candidate: CandidateShift): CandidateShift {
  const inference = reviewedInference(candidate.inference, candidate.confirmedInference);
  return inference ? { ...candidate, inference } : candidate;
}

/**
 * Without a hospital or an assignment that the user has deleted since it was inferred. An
 * assignment that has moved to another hospital since is out as well: pay must never be booked
 * there.
 */
export function withStoredPlaces<Inferred extends { inference?: ShiftInference }>(
  candidate: Inferred,
  hospitals: readonly Hospital[],
  assignments: readonly Assignment[],
): Inferred {
  const { hospitalId, assignmentId } = candidate.inference ?? {};
  const lostHospital = hospitalId && !findById(hospitals, hospitalId.value);
  const assignment = findById(assignments, assignmentId?.value);
  const hasMoved = hospitalId && assignment?.hospitalId !== hospitalId.value;
  const lostAssignment = assignmentId && (!assignment || hasMoved);
  if (!lostHospital && !lostAssignment) return candidate;
  const inference = presentFields({
    ...candidate.inference,
    ...(lostHospital && { hospitalId: undefined }),
    ...(lostAssignment && { assignmentId: undefined }),
  });
  return { ...candidate, inference };
}

/**
 * The assignment to propose when the user accepts a candidate. The fallback serves only where
 * nothing was inferred: an inferred assignment in doubt is the user's to settle.
 */
export function preselectedAssignmentId(
  candidate: Pick<CandidateShift, 'inference' | 'confirmedInference'>,
  fallback?: Id,
): Id | undefined {
  const { inference, confirmedInference } = candidate;
  if (!inference) return fallback;
  const status = inferredFieldStatus(inference, confirmedInference, 'assignmentId');
  return status === 'needsReview' ? undefined : inference.assignmentId?.value;
}

/** The assignment to propose for several candidates at once: the one they all have. */
export function sharedPreselectedAssignmentId(
  candidates: readonly Pick<CandidateShift, 'inference' | 'confirmedInference'>[],
): Id | undefined {
  const ids = new Set(candidates.map((candidate) => preselectedAssignmentId(candidate)));
  const [first] = ids;
  return ids.size === 1 ? first : undefined;
}

/** The suggested assignments that wait for the user, the earliest first. */
export function pendingAssignmentSuggestions(
  suggestions: readonly AssignmentSuggestion[],
): AssignmentSuggestion[] {
  return suggestions
    .filter(({ status, deletedAt }) => status === 'pending' && deletedAt === undefined)
    .sort((a, b) => compareText(a.event.start, b.event.start));
}

/** How much waits for the user's review. */
export type ReviewCounts = {
  shifts: number;
  pastShifts: number;
  assignmentBlocks: number;
  /** Past shifts can wait, so the badge leaves them out. */
  badge: number;
};

export function reviewCounts(
  queue: { current: readonly unknown[]; past: readonly unknown[] },
  suggestions: readonly AssignmentSuggestion[],
): ReviewCounts {
  const shifts = queue.current.length;
  const assignmentBlocks = pendingAssignmentSuggestions(suggestions).length;
  return {
    shifts,
    pastShifts: queue.past.length,
    assignmentBlocks,
    badge: shifts + assignmentBlocks,
  };
}

/** What a first look at the calendars found, which decides how to go on from there. */
export function scanFindings(
  counts: Pick<ReviewCounts, 'shifts' | 'pastShifts' | 'assignmentBlocks'>,
): 'shifts' | 'assignment-blocks' | 'nothing' {
  if (counts.shifts > 0 || counts.pastShifts > 0) return 'shifts';
  return counts.assignmentBlocks > 0 ? 'assignment-blocks' : 'nothing';
}
