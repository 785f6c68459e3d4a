import { shiftsOf, shiftsToAutoAttach } from '@/domain/assignments/assignment-shifts';
import type { Assignment } from '@/domain/records/assignment';
import type { Shift } from '@/domain/records/shift';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { applyRevertibly } from '@/store/edits/revert';
import { useStore } from '@/store/store';
import { offerUndo, runUndoable } from '@/ui/feedback/undo';

/**
 * Gives a saved assignment the loose shifts of its new days, and says so: `before` is what it was.
 * That is a change of its own, so that "Undo" takes out those shifts alone.
 */
export function takeInShifts(assignmentId: Id, before: Assignment | undefined): void {
  const joining = joiningShifts(assignmentId, before);
  if (joining.length === 0) return;
  runUndoable({
    message: `${plural(joining.length, 'shift')} in these dates joined ${placeOf(assignmentId)}`,
    apply: () => join(assignmentId, joining),
  });
}

/**
 * The same after a save that may have moved the assignment to another hospital. Who corrected that for
 * one shift hears that the others went along, and can take back the whole save with `undoSave`.
 */
export function takeInShiftsAfter(
  undoSave: () => void,
  assignmentId: Id,
  before: Assignment | undefined,
): void {
  const moved = movedShifts(assignmentId, before);
  if (moved < 2) return takeInShifts(assignmentId, before);
  const joining = joiningShifts(assignmentId, before);
  const undoJoining = applyRevertibly(() => join(assignmentId, joining));
  const joined = joining.length > 0 ? `, and ${joining.length} joined` : '';
  const message = `${plural(moved, 'shift')} moved to ${placeOf(assignmentId)}${joined}`;
  offerUndo({ message }, () => {
    undoJoining();
    undoSave();
  });
}

/** How many shifts went to another hospital with their assignment. */
function movedShifts(assignmentId: Id, before: Assignment | undefined): number {
  const { assignments, hospitals, shifts } = useStore.getState();
  const hospitalId = findById(assignments, assignmentId)?.hospitalId;
  // One that is gone was the same hospital, entered a second time.
  const left = findById(hospitals, before?.hospitalId);
  if (!left || left.id === hospitalId) return 0;
  return shiftsOf(assignmentId, shifts).filter(({ deletedAt }) => !deletedAt).length;
}

function joiningShifts(assignmentId: Id, before: Assignment | undefined): Shift[] {
  const { assignments, hospitals, shifts } = useStore.getState();
  const assignment = findById(assignments, assignmentId);
  return assignment ? shiftsToAutoAttach(shifts, assignment, hospitals, before) : [];
}

function join(assignmentId: Id, joining: readonly Shift[]): void {
  const { assignments, saveAssignment } = useStore.getState();
  const assignment = findById(assignments, assignmentId);
  if (!assignment || joining.length === 0) return;
  saveAssignment(
    assignment,
    joining.map(({ id }) => id),
  );
}

function placeOf(assignmentId: Id): string | undefined {
  const { assignments, hospitals } = useStore.getState();
  const assignment = findById(assignments, assignmentId);
  return findById(hospitals, assignment?.hospitalId)?.name ?? assignment?.title;
}
