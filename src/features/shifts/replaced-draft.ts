import { draftToReplace } from '@/domain/calendar/review/planned-shifts';
import type { Shift } from '@/domain/records/shift';
import { findById } from '@/domain/values/find-by-id';
import { useStore } from '@/store/store';
import { runUndoable } from '@/ui/feedback/undo';

/**
 * Lets a draft make way for a calendar's shift that the user has given to the assignment of an offer,
 * and says so: `before` is what the shift was. That is a change of its own, so that "Undo" brings back
 * the draft alone: the shift may be one more than the offer told of.
 */
export function replaceDraft(before: Shift): void {
  const state = useStore.getState();
  const shift = findById(state.shifts, before.id);
  const draft = shift && draftToReplace(shift, before, state);
  if (!draft) return;
  runUndoable({
    message: 'Takes the place of a draft shift',
    apply: () => state.replaceDraft(draft.id, before.id),
  });
}
