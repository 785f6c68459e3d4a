import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { haptic } from '@/ui/feedback/haptic';
import { runUndoable } from '@/ui/feedback/undo';

function decide(action: 'confirmShiftChange' | 'takeCalendarVersion' | 'keepCancelledShift') {
  return (shiftId: Id) => {
    useStore.getState()[action](shiftId);
    haptic('success');
  };
}

/** What the user can say to a shift whose calendar event has changed. */
export const shiftReviewActions = {
  onConfirmChange: decide('confirmShiftChange'),
  onUseCalendarVersion: decide('takeCalendarVersion'),
  onKeepShift: decide('keepCancelledShift'),
  onRemoveShift: (shiftId: Id) => removeShift(shiftId, 'Shift removed'),
} as const;

/** Deletes a shift, which also answers what its calendar has changed. */
export function removeShift(shiftId: Id, message: string): void {
  const { changedShiftIds, deleteShift, confirmShiftChange, reopenShiftChange } =
    useStore.getState();
  const isAsked = changedShiftIds.includes(shiftId);
  runUndoable({
    message,
    apply() {
      deleteShift(shiftId);
      confirmShiftChange(shiftId);
    },
    onUndo: () => {
      if (isAsked) reopenShiftChange(shiftId);
    },
  });
}
