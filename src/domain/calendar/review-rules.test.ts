/*
 * Pins down how inferred values move through review: the status of each field, what confirming one
 * does to the others, which assignment is proposed, and how waiting items are counted. The cases
 * share one event and two builders for certain and doubtful values. Confirmations are passed in
 * separately from the inference, so the tests can combine matching, differing and absent ones.
 */
import { expect, test } from 'vitest';
import type { AssignmentSuggestion } from '../records/assignment-suggestion';
import type { CandidateShift } from '../records/candidate-shift';
import type { ShiftInference } from '../records/shift-inference';
import {
  confirmInferredField,
  inferredFieldStatus,
  pendingAssignmentSuggestions,
  preselectedAssignmentId,
  reviewCounts,
  reviewedCandidate,
  reviewedInference,
  scanFindings,
  sharedPreselectedAssignmentId,
} from './review-rules';

const NOW = '2025-03-05T10:00:00.000Z';
const sure = <Value>(value: Value) => ({ value, confidence: 0.95, needsReview: false, reason: '' });
/**
 * Differs from `sure` in both confidence and `needsReview`, and keeps the value and the empty
 * reason.
 */
const unsure = <Value>(value: Value) => ({ ...sure(value), confidence: 0.5, needsReview: true });
const event: CandidateShift['event'] = {
  provider: 'google',
  externalId: 'e1',
  calendarId: 'c1',
  title: 'Night',
  start: NOW,
  end: NOW,
  allDay: false,
  status: 'confirmed',
  updated: NOW,
};

test('an assignment waits for review as long as its hospital does', () => {
  const inference: ShiftInference = { hospitalId: unsure('h1'), assignmentId: sure('a1') };
  const statusOf = (field: 'type' | 'hospitalId' | 'assignmentId', confirmed = {}) =>
    inferredFieldStatus(inference, confirmed, field);
  expect(statusOf('type')).toBeUndefined();
  // Confirming h2 has no effect while the inference says h1; a confirmation counts only for the
  // same value.
  expect(statusOf('hospitalId', { hospitalId: 'h2' })).toBe('needsReview');
  // The assignment itself is certain at 0.95, yet it waits because h1 is still in doubt.
  expect(statusOf('assignmentId')).toBe('needsReview');
  expect(statusOf('hospitalId', { hospitalId: 'h1' })).toBe('confirmed');
  // Settling the hospital frees the assignment, but as "confident" and not "confirmed", since a1
  // itself was never confirmed.
  expect(statusOf('assignmentId', { hospitalId: 'h1' })).toBe('confident');
});

test('confirming an assignment confirms its hospital, and both then count as certain', () => {
  const inference: ShiftInference = {
    type: unsure('night'),
    hospitalId: unsure('h1'),
    assignmentId: unsure('a1'),
  };
  const confirmed = confirmInferredField(inference, undefined, 'assignmentId');
  expect(confirmed).toEqual({ hospitalId: 'h1', assignmentId: 'a1' });
  // With nothing inferred for the field, earlier confirmations come back unchanged. The strict
  // comparison would also fail on an added `type: undefined`.
  expect(confirmInferredField({}, confirmed, 'type')).toStrictEqual(confirmed);

  const candidate: CandidateShift = {
    id: 'c1',
    event,
    score: 0.8,
    reasons: [],
    inference,
    confirmedInference: confirmed,
    status: 'pending',
    discoveredAt: NOW,
  };
  // Only `needsReview` flips; the confidence stays 0.5, and the unconfirmed type still waits.
  expect(reviewedCandidate(candidate)).toStrictEqual({
    ...candidate,
    inference: {
      type: unsure('night'),
      hospitalId: { ...unsure('h1'), needsReview: false },
      assignmentId: { ...unsure('a1'), needsReview: false },
    },
  });
  // A confirmed assignment is settled, also while its hospital is not.
  const alone = reviewedInference(inference, { assignmentId: 'a1' });
  expect(alone?.assignmentId?.needsReview).toBe(false);
  expect(alone?.hospitalId?.needsReview).toBe(true);
});

test('proposes the inferred assignment, and the covering one only where none was inferred', () => {
  const certain = { inference: { assignmentId: sure('a1') } };
  const doubtful = { inference: { assignmentId: unsure('a1') } };
  expect(preselectedAssignmentId(certain, 'a9')).toBe('a1');
  // A doubtful inference blocks the covering assignment a9 too: the choice stays empty instead of
  // falling back.
  expect(preselectedAssignmentId(doubtful, 'a9')).toBeUndefined();
  expect(preselectedAssignmentId({}, 'a9')).toBe('a9');

  expect(sharedPreselectedAssignmentId([certain, certain])).toBe('a1');
  // One candidate without a proposal is enough to leave the whole selection without a shared one.
  expect(sharedPreselectedAssignmentId([certain, doubtful])).toBeUndefined();
  expect(sharedPreselectedAssignmentId([{}, {}])).toBeUndefined();
  expect(sharedPreselectedAssignmentId([])).toBeUndefined();
});

test('counts what waits for review', () => {
  const suggestion = (id: string, start: string, changes = {}): AssignmentSuggestion => ({
    id,
    event: { ...event, start },
    reasons: [],
    status: 'pending',
    discoveredAt: NOW,
    ...changes,
  });
  // The later start is listed first, so the expected order proves sorting by start. The ignored
  // and the deleted entry must both drop out, the latter although its status is still pending.
  const suggestions = [
    suggestion('late', '2025-05-01T05:00:00.000Z'),
    suggestion('ignored', NOW, { status: 'ignored' }),
    suggestion('deleted', NOW, { deletedAt: NOW }),
    suggestion('early', '2025-04-01T05:00:00.000Z'),
  ];
  expect(pendingAssignmentSuggestions(suggestions).map(({ id }) => id)).toEqual(['early', 'late']);

  const counts = reviewCounts({ current: [1, 2], past: [3] }, suggestions);
  // The badge is 2 shifts plus 2 assignment blocks, so 4; the past shift is counted apart and
  // doesn't raise it.
  expect(counts).toEqual({ shifts: 2, pastShifts: 1, assignmentBlocks: 2, badge: 4 });
  // One past shift is enough to report shifts, ahead of the two assignment blocks.
  expect(scanFindings({ ...counts, shifts: 0 })).toBe('shifts');
  expect(scanFindings({ ...counts, shifts: 0, pastShifts: 0 })).toBe('assignment-blocks');
  expect(scanFindings({ shifts: 0, pastShifts: 0, assignmentBlocks: 0 })).toBe('nothing');
});
