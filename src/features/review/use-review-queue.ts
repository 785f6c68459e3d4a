import { useFocusEffect } from 'expo-router';
import { useMemo } from 'react';
import { unacceptedWork } from '@/domain/assignments/shifts-to-assign';
import { splitPastCandidates } from '@/domain/calendar/frozen-past';
import {
  pendingAssignmentSuggestions,
  reviewCounts,
  type ReviewCounts,
} from '@/domain/calendar/review-rules';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { enterReview } from '@/services/calendars/review-presence';
import { placedCandidates, unacceptedShifts, type Places } from '@/store/placed-candidates';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { useNow } from '@/ui/now';

/** What the calendars found and the user has yet to decide about, in order of time. */
export type ReviewQueue = {
  readonly current: readonly CandidateShift[];
  /** Over for more than a day. */
  readonly past: readonly CandidateShift[];
};

const selectReviewQueue = selector(['candidates'], ({ candidates }, now: Timestamp): ReviewQueue =>
  splitPastCandidates(candidates, now),
);

export function useReviewQueue(): ReviewQueue {
  const now = useNow().toISOString();
  return useStore((state) => selectReviewQueue(state, now));
}

/** A year has fewer shifts. A feed may hold thousands of events, which no phone can draw at once. */
const MOST_SHOWN = 500;

/**
 * The first ones of the queue, with the hospital and the assignment that each is proposed for. The
 * next ones follow when the user has decided about these. Of one assignment, all show at once.
 */
function placedQueue(
  { current, past }: ReviewQueue,
  places: Places,
  assignmentId: Id | undefined,
): ReviewQueue {
  if (assignmentId !== undefined) {
    const assignment = findById(places.assignments, assignmentId);
    const candidates = [...past, ...current];
    return {
      current: assignment ? unacceptedShifts(assignment, { ...places, candidates }) : [],
      past: [],
    };
  }
  const shown = (all: readonly CandidateShift[]) =>
    placedCandidates(places, all.slice(0, MOST_SHOWN));
  return { current: shown(current), past: shown(past) };
}

/** All that waits, or only the shifts of one assignment. */
export function usePlacedReviewQueue(assignmentId?: Id): ReviewQueue {
  const queue = useReviewQueue();
  const hospitals = useStore((state) => state.hospitals);
  const assignments = useStore((state) => state.assignments);
  const shifts = useStore((state) => state.shifts);
  return useMemo(
    () => placedQueue(queue, { hospitals, assignments, shifts }, assignmentId),
    [queue, hospitals, assignments, shifts, assignmentId],
  );
}

export function readPlacedReviewQueue(assignmentId?: Id): ReviewQueue {
  return placedQueue(readReviewQueue(), useStore.getState(), assignmentId);
}

/** The queue as it is at this moment. */
export function readReviewQueue(): ReviewQueue {
  return selectReviewQueue(useStore.getState(), nowIso());
}

const selectPendingSuggestions = selector(
  ['assignmentSuggestions'],
  ({ assignmentSuggestions }): readonly AssignmentSuggestion[] =>
    pendingAssignmentSuggestions(assignmentSuggestions),
);

export function usePendingAssignmentSuggestions(): readonly AssignmentSuggestion[] {
  return useStore(selectPendingSuggestions);
}

export function useReviewCounts(): ReviewCounts {
  const queue = useReviewQueue();
  const suggestions = usePendingAssignmentSuggestions();
  return useMemo(() => reviewCounts(queue, suggestions), [queue, suggestions]);
}

/** Whether what is over holds work that the user would miss the pay of. */
export function useHasUnacceptedWork(): boolean {
  const { past } = useReviewQueue();
  const shifts = useStore((state) => state.shifts);
  return useMemo(() => unacceptedWork(past, shifts, nowIso()).length > 0, [past, shifts]);
}

/** For the screens that show the queue: new shifts raise no alert while one has the focus. */
export function useReviewPresence(): void {
  useFocusEffect(enterReview);
}
