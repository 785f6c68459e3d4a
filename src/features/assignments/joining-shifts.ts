import { shiftsToAutoAttach } from '@/domain/assignments/assignment-shifts';
import type { Assignment } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { runUndoable } from '@/ui/feedback/undo';

/**
 * Gives a saved assignment the loose shifts of its new days, and says so: `before` is what it was.
 * That is a change of its own, so that "Undo" takes out those shifts alone.
 */
export function takeInShifts(assignmentId: Id, before: Assignment | undefined): void {
  const { assignments, hospitals, shifts, saveAssignment } = useStore.getState();
  const assignment = findById(assignments, assignmentId);
  const joining = assignment ? shiftsToAutoAttach(shifts, assignment, hospitals, before) : [];
  if (!assignment || joining.length === 0) return;
  const place = findById(hospitals, assignment.hospitalId)?.name ?? assignment.title;
  runUndoable({
    message: `${plural(joining.length, 'shift')} in these dates joined ${place}`,
    apply: () =>
      saveAssignment(
        assignment,
        joining.map(({ id }) => id),
      ),
  });
}
