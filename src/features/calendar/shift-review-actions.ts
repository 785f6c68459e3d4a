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
  onRemoveShift: (shiftId: Id) => removeShifts([shiftId], 'Shift removed'),
} as const;

/** Deletes shifts, which also answers what their calendar has changed. */
export function removeShifts(shiftIds: readonly Id[], message: string): void {
  const { changedShiftIds, deleteShift, confirmShiftChange, reopenShiftChange } =
    useStore.getState();
  const asked = shiftIds.filter((id) => changedShiftIds.includes(id));
  runUndoable({
    message,
    apply() {
      for (const id of shiftIds) {
        deleteShift(id);
        confirmShiftChange(id);
      }
    },
    onUndo: () => asked.forEach(reopenShiftChange),
  });
}
