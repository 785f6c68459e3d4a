import { shiftsOf, shiftsToAutoAttach } from '@/domain/assignments/assignment-shifts';
import { shiftsOfOtherStays } from '@/domain/assignments/stays';
import type { Assignment } from '@/domain/records/assignment';
import type { Shift } from '@/domain/records/shift';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import { applyRevertibly } from '@/store/edits/revert';
import { useStore } from '@/store/store';
import { offerUndo, runUndoable } from '@/ui/feedback/undo';

/**
 * Gives a saved assignment the shifts of its new days, and those of days that it has lost to whichever
 * has them, and says so: `before` is what it was. That is a change of its own, so that "Undo" takes back
 * those moves alone. `onSettled` runs once they are to stay.
 */
export function takeInShifts(
  assignmentId: Id,
  before: Assignment | undefined,
  onSettled = () => {},
): void {
  const moves = movesAfter(assignmentId, before);
  if (moves.size === 0) return onSettled();
  runUndoable({
    message: textOf(moves, assignmentId),
    apply: () => move(moves),
    commit: onSettled,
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
  onSettled: () => void,
): void {
  const moved = movedShifts(assignmentId, before);
  if (moved < 2) return takeInShifts(assignmentId, before, onSettled);
  const moves = movesAfter(assignmentId, before);
  const undoMoves = applyRevertibly(() => move(moves));
  const joined = moves.size > 0 ? `, and ${[...moves.values()].flat().length} joined` : '';
  const message = `${plural(moved, 'shift')} moved to ${placeOf(assignmentId)}${joined}`;
  offerUndo({ message, commit: onSettled }, () => {
    undoMoves();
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

/** Shifts by the assignment that they go to. */
type Moves = ReadonlyMap<Id, readonly Shift[]>;

function movesAfter(assignmentId: Id, before: Assignment | undefined): Moves {
  const state = useStore.getState();
  const { assignments, hospitals, shifts } = state;
  const assignment = findById(assignments, assignmentId);
  if (!assignment) return new Map();
  const loose = shiftsToAutoAttach(shifts, assignment, hospitals, before);
  const moves = shiftsOfOtherStays(assignment, before, state, nowIso(), loose);
  const joining = [...loose, ...(moves.get(assignmentId) ?? [])];
  return joining.length > 0 ? moves.set(assignmentId, joining) : moves;
}

function move(moves: Moves): void {
  for (const [assignmentId, joining] of moves) {
    const { assignments, saveAssignment } = useStore.getState();
    const assignment = findById(assignments, assignmentId);
    if (!assignment) continue;
    saveAssignment(
      assignment,
      joining.map(({ id }) => id),
    );
  }
}

/** "7 shifts moved to the assignment of their dates" */
function textOf(moves: Moves, assignmentId: Id): string {
  const joined = moves.get(assignmentId)?.length ?? 0;
  const others = [...moves.values()].flat().length - joined;
  const elsewhere = 'moved to the assignment of their dates';
  if (joined === 0) return `${plural(others, 'shift')} ${elsewhere}`;
  const text = `${plural(joined, 'shift')} in these dates joined ${placeOf(assignmentId)}`;
  return others > 0 ? `${text}, and ${others} ${elsewhere}` : text;
}

function placeOf(assignmentId: Id): string | undefined {
  const { assignments, hospitals } = useStore.getState();
  const assignment = findById(assignments, assignmentId);
  return findById(hospitals, assignment?.hospitalId)?.name ?? assignment?.title;
}
