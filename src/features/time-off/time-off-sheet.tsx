/*
 * Shows a sheet that creates a block of time off, or edits the stored one whose id it gets. The
 * block is read from the store and turned into form values, and the form's issues supply the one
 * problem that is shown and that blocks saving. Saving merges the form with the stored block and
 * then closes the sheet. Deleting asks first, and can be undone.
 */
import { TIME_OFF_KINDS, type TimeOff } from '@/domain/records/time-off';
import { TIME_OFF_KIND_LABELS } from '@/domain/shifts/time-off';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Sheet } from '@/ui/components/sheet';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { timeOffFormDefaults, timeOffFormSchema } from './time-off-form';

const KINDS = TIME_OFF_KINDS.map((value) => ({ value, label: TIME_OFF_KIND_LABELS[value] }));

type Props = {
  /** Nothing for a new block. */
  blockId?: Id;
  visible: boolean;
  onClose: () => void;
  onDismiss: () => void;
};

/** Enters or changes one block of time off. */
export function TimeOffSheet({ blockId, visible, onClose, onDismiss }: Props) {
  const today = useToday();
  // Undefined for a new block, which leaves `stored` empty and the Delete button out.
  const block = useStore((state) => findById(state.timeOff, blockId));
  const form = useRecordForm(timeOffFormSchema, {
    stored: block && timeOffFormDefaults(block, today),
    initial: () => timeOffFormDefaults(undefined, today),
  });
  const { control, values, issues } = form;
  const problem = issues[0]?.message;

  const save = form.saveChanges((changes, all) => {
    // Later spreads win: `all` fills in a new block, the stored block then puts back its own
    // fields, and `changes` goes on top. For a new block the middle spread adds nothing.
    useStore.getState().saveTimeOff({ ...all, ...block, ...changes });
    onClose();
  });

  return (
    <Sheet
      visible={visible}
      title={blockId ? 'Edit time off' : 'New time off'}
      onClose={onClose}
      onDismiss={onDismiss}
    >
      <FormSegmented
        control={control}
        name="kind"
        accessibilityLabel="Kind of time off"
        options={KINDS}
      />
      <FormDateField
        control={control}
        name="from"
        label="First day"
        onChange={(from) => {
          // Takes the last day along when the first day passes it: with 3 to 5 March, choosing the
          // 8th gives 8 to 8 March, while choosing the 1st leaves the 5th. shouldDirty marks the
          // last day as changed, though the user didn't touch it.
          if (from > values.to) form.setValue('to', from, { shouldDirty: true });
        }}
      />
      <FormDateField control={control} name="to" label="Last day" />
      <FormTextField
        control={control}
        name="note"
        label="Note (optional)"
        placeholder="Family trip, CME, boards…"
      />
      {problem ? <Text style={styles.problem}>{problem}</Text> : null}
      <Button
        label={blockId ? 'Save' : 'Add time off'}
        haptic="success"
        disabled={problem !== undefined}
        onPress={save}
      />
      {block ? (
        <Button
          label="Delete"
          icon="trash-outline"
          variant="dangerGhost"
          onPress={() => askToDelete(block, onClose)}
        />
      ) : null}
    </Sheet>
  );
}

function askToDelete({ id }: TimeOff, onDeleted: () => void): void {
  confirmDelete('Delete time off?', 'Shifts on these days are no longer flagged.', () => {
    // Runs once the user has confirmed; until then the sheet stays open behind the question.
    deleteUndoably('Time off', () => useStore.getState().deleteTimeOff(id));
    onDeleted();
  });
}

const styles = themedStyles(() => ({ problem: { ...type.small, color: colors.danger } }));
