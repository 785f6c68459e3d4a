import type { IgnorePatternKind } from '@/domain/records/ignore-pattern';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { offerUndo, runUndoable } from '@/ui/feedback/undo';

/** Makes shifts of events that wait for review. */
export function acceptEvents(candidateIds: readonly Id[], assignmentId?: Id | null): void {
  useStore.getState().acceptCandidates(candidateIds, assignmentId);
  showToast(`${plural(candidateIds.length, 'shift')} added`);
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
  before.ignoreCandidates(candidateIds, remember);
  const after = useStore.getState();
  const message = `${plural(ignoredCount(after) - ignoredCount(before), 'event')} ignored`;
  offerUndo({ message }, () => before.reopenIgnored(before, after));
}

/** Ignores the dates of an assignment. */
export function ignoreAssignmentDates(suggestionId: Id): void {
  runUndoable({
    message: '1 event ignored',
    apply: () => useStore.getState().ignoreAssignmentSuggestion(suggestionId),
  });
}
