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
  onRemoveShift(shiftId: Id) {
    const { deleteShift, confirmShiftChange, reopenShiftChange } = useStore.getState();
    runUndoable({
      message: 'Shift removed',
      apply() {
        deleteShift(shiftId);
        confirmShiftChange(shiftId);
      },
      onUndo: () => reopenShiftChange(shiftId),
    });
  },
} as const;
