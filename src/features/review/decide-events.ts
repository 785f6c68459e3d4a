import { isStanding } from '@/domain/calendar/event-links';
import type { IgnorePatternKind } from '@/domain/records/ignore-pattern';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { runUndoable } from '@/ui/feedback/undo';

const shiftCount = ({ shifts }: StoreState) => shifts.filter(isStanding).length;

/**
 * Makes shifts of events that wait for review, and says how many more there are: some may have been
 * there, typed or planned.
 */
export function acceptEvents(candidateIds: readonly Id[], assignmentId?: Id | null): void {
  const before = useStore.getState();
  before.acceptCandidates(candidateIds, assignmentId);
  const added = shiftCount(useStore.getState()) - shiftCount(before);
  showToast(
    added > 0
      ? `${plural(added, 'shift')} added`
      : `${plural(candidateIds.length, 'shift')} accepted`,
  );
}

const ignoredCount = ({ candidates }: StoreState) =>
  candidates.filter(({ status }) => status === 'ignored').length;

/**
 * Ignores events that wait for review, and says how many went: what is remembered may mean more of
 * them than were chosen.
 */
export function ignoreEvents(candidateIds: readonly Id[], remember: IgnorePatternKind): void {
  // A sync may have taken the last one away while the user was asked.
  if (candidateIds.length === 0) return;
  const before = useStore.getState();
  let after = before;
  runUndoable({
    message: () => `${plural(ignoredCount(after) - ignoredCount(before), 'event')} ignored`,
    apply() {
      before.ignoreCandidates(candidateIds, remember);
      after = useStore.getState();
    },
    onUndo: () => before.reopenIgnored(before, after),
  });
}

/** Ignores the dates of an assignment. */
export function ignoreAssignmentDates(suggestionId: Id): void {
  runUndoable({
    message: '1 event ignored',
    apply: () => useStore.getState().ignoreAssignmentSuggestion(suggestionId),
  });
}
