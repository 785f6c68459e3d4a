/*
 * Shows the question on a shift that came in from the calendar without review, with one button
 * that takes it away and one that confirms it. Both handlers look up whether the shift is listed
 * as changed before they act, because an open change is settled along with the answer. Removal
 * goes through `runUndoable` and can be taken back; confirming offers no undo.
 */
import { StyleSheet, View } from 'react-native';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { runUndoable } from '@/ui/feedback/undo';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

type Props = {
  entry: Pick<CalendarEntry, 'confidenceDropped'>;
  shiftId: Id;
  /** Lets the shift's own screen close. */
  onRemoved?: () => void;
};

/** Asks whether a shift that was added without review is right. */
export function AutoAddedReview({ entry, shiftId, onRemoved }: Props) {
  const { confidenceDropped } = entry;
  return (
    <View style={styles.review}>
      <Text style={type.small}>
        {confidenceDropped
          ? 'Added automatically, but your calendar event changed and Velno is now less sure it is a shift. It stays out of invoices, timesheets and shares until you confirm it.'
          : 'Added automatically from your calendar. It stays out of invoices, timesheets and shares until you confirm it.'}
      </Text>
      <ButtonRow>
        <Button
          label="Undo"
          icon="arrow-undo"
          variant="secondary"
          size="md"
          width="fill"
          onPress={() => {
            // Anything but a plain `true` counts as no drop, so an undo then reopens the change.
            removeAutoAdded(shiftId, confidenceDropped === true);
            onRemoved?.();
          }}
        />
        <Button
          label="Confirm"
          icon="checkmark"
          size="md"
          width="fill"
          haptic="success"
          onPress={() => confirmAutoAdded(shiftId)}
        />
      </ButtonRow>
    </View>
  );
}

const isChanged = (shiftId: Id) => useStore.getState().changedShiftIds.includes(shiftId);

function confirmAutoAdded(shiftId: Id): void {
  const { confirmAutoAddedShift, confirmShiftChange } = useStore.getState();
  // Read before the first action runs, so that the answer is the one from before the store is
  // written to.
  const wasChanged = isChanged(shiftId);
  confirmAutoAddedShift(shiftId);
  if (wasChanged) confirmShiftChange(shiftId);
}

function removeAutoAdded(shiftId: Id, confidenceDropped: boolean): void {
  const actions = useStore.getState();
  // Taken once and shared by `apply` and `onUndo`: the undo may only reopen a change that `apply`
  // has settled.
  const wasChanged = isChanged(shiftId);
  runUndoable({
    message: 'Shift removed',
    apply() {
      actions.undoAutoAddedShift(shiftId);
      if (wasChanged) actions.confirmShiftChange(shiftId);
    },
    // A changed shift whose confidence did not drop gets its open change back; one whose
    // confidence dropped comes back with the change still settled.
    onUndo() {
      actions.reinstateAutoAddedShift(shiftId);
      // The drop was all that had changed, and whoever brings the shift back has answered it.
      if (wasChanged && !confidenceDropped) actions.reopenShiftChange(shiftId);
    },
  });
}

const styles = StyleSheet.create({ review: { gap: space.sm } });
