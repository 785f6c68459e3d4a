/*
 * Lets the user choose one assignment, or none where that is allowed, in four layouts that share
 * the same data. The exported component labels the assignments once and passes them to the layout
 * for the given placement. One layout shows the choices as chips; the other three open a sheet
 * with a common list. The choice goes back through `onChange`, and the caller holds the current
 * value.
 */
import { useMemo } from 'react';
import { Pressable, View } from 'react-native';
import { assignmentLabel } from '@/domain/assignments/assignment-label';
import type { Assignment } from '@/domain/records/assignment';
import { keepDots } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Icon } from '@/ui/components/icon';
import { ListRow } from '@/ui/components/list-row';
import { RecyclingList } from '@/ui/components/recycling-list';
import { Sheet } from '@/ui/components/sheet';
import { useSheetChoice } from '@/ui/components/use-sheet-choice';
import { fieldStyles } from '@/ui/forms/field-styles';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';

/**
 * Serves both as the choice that clears the assignment and as the text shown when there is none.
 */
const NONE = 'No assignment';

/**
 * What the layouts work with: ids and finished titles instead of whole records.
 */
type PickerProps = {
  assignments: readonly { readonly id: Id; readonly title: string }[];
  value: Id | undefined;
  /**
   * Gets undefined when the user picks no assignment.
   */
  onChange: (assignmentId: Id | undefined) => void;
  /** Offers to make a new one. */
  onCreate?: () => void;
  label?: string;
  /** What happens without a choice, if that is something else than no assignment. */
  unchosen?: string | undefined;
};

type Props = Omit<PickerProps, 'assignments'> & {
  /** Those to choose from; a value that isn't among them shows as none. */
  assignments: readonly Assignment[];
  /**
   * Chips among other content, or one line for where there is little room. A button asks for the one
   * that something is to be made for, and the last chip of a row opens what the row leaves out.
   */
  placement: 'inline' | 'footer' | 'button' | 'chip';
};

/** Chooses the assignment that shifts or an invoice belong to, or none. */
export function AssignmentPicker({ placement, assignments, ...rest }: Props) {
  const today = useToday();
  // The labels depend on today as well as on the records, so they are made again when the day
  // changes.
  const labelled = useMemo(
    () => assignments.map((each) => ({ id: each.id, title: assignmentLabel(each, today) })),
    [assignments, today],
  );
  const picker = { ...rest, assignments: labelled };
  // A new placement needs a case here, or the picker would draw nothing for it.
  switch (placement) {
    case 'inline':
      return <AssignmentChips {...picker} />;
    case 'footer':
      return <AssignmentField {...picker} />;
    case 'button':
      return <AssignmentButton {...picker} />;
    case 'chip':
      return <AllAssignmentsChip {...picker} />;
  }
}

function AssignmentChips({ assignments, value, onChange, onCreate, label }: PickerProps) {
  // The entry without an id comes first and is the selected one while the value is undefined.
  const choices = [{ id: undefined, title: NONE }, ...assignments];
  return (
    <View style={styles.chips}>
      {label ? (
        <Text aria-hidden style={type.label}>
          {label}
        </Text>
      ) : null}
      <ChipRow role="radiogroup" accessibilityLabel={label ?? 'Assignment'}>
        {choices.map(({ id, title }) => (
          <Chip key={id ?? ''} label={title} selected={id === value} onPress={() => onChange(id)} />
        ))}
      </ChipRow>
      {onCreate ? (
        <View style={styles.create}>
          <Button label="New assignment" icon="add" variant="link" size="sm" onPress={onCreate} />
        </View>
      ) : null}
    </View>
  );
}

function AssignmentField({
  assignments,
  value,
  onChange,
  onCreate,
  label = 'Assignment',
  unchosen,
}: PickerProps) {
  // A title made of the hospital and the dates is long, and its end tells it from the next.
  const choiceLines = useTitleLines(2);
  const { open, choose, sheet } = useSheetChoice(run);
  // The text falls back in steps: the title of the matching assignment, then the caller's
  // `unchosen` text, then no assignment. A value that is missing from the list therefore reads
  // like no value.
  const choice = assignments.find(({ id }) => id === value)?.title ?? unchosen ?? NONE;
  // With an `unchosen` text, an undefined value means that something else will happen, not that
  // the user chose none. The row for no assignment then stays without its tick.
  const isChosen = (id: Id | undefined) => id === value && (id !== undefined || !unchosen);
  // Choosing only changes a value, so it is reported at once and the sheet closes after it. Making
  // a new assignment goes through `choose` instead.
  const pick = (id: Id | undefined) => {
    onChange(id);
    sheet.onClose();
  };

  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${label}, ${choice}`}
        accessibilityHint="Opens the list of assignments"
        onPress={open}
        style={({ pressed }) => [fieldStyles.box, styles.field, pressed && fieldStyles.pressed]}
      >
        <View style={styles.texts}>
          <Text style={type.small}>{label}</Text>
          <Text numberOfLines={choiceLines} style={styles.choice}>
            {keepDots(choice)}
          </Text>
        </View>
        <Icon name="chevron-forward" size={18} color={colors.textTertiary} />
      </Pressable>
      <Sheet {...sheet} title={label} detents={['medium', 'large']}>
        <AssignmentList
          choices={[{ id: undefined, title: NONE }, ...assignments]}
          isChosen={isChosen}
          onPick={pick}
          onCreate={onCreate && (() => choose(onCreate))}
        />
      </Sheet>
    </>
  );
}

/**
 * For a row of chips that shows only some of the assignments. Its list has no entry for none and
 * no offer to make one; with 12 assignments the chip reads "All 12".
 */
function AllAssignmentsChip({ assignments, value, onChange, label = 'Assignment' }: PickerProps) {
  const { open, sheet } = useSheetChoice(run);
  const shown = `All ${assignments.length}`;
  return (
    <>
      <Chip label={shown} accessibilityLabel={`${shown} assignments`} onPress={open} />
      <Sheet {...sheet} title={label} detents={['medium', 'large']}>
        <AssignmentList
          choices={assignments}
          isChosen={(id) => id === value}
          onPick={(id) => {
            onChange(id);
            sheet.onClose();
          }}
        />
      </Sheet>
    </>
  );
}

/** The choice opens something, for which the sheet has to be gone. */
function AssignmentButton({ assignments, onChange, onCreate, label = 'Assignment' }: PickerProps) {
  // Both picking and creating are handed to `choose` as callbacks rather than called directly. No
  // `isChosen` is passed to the list, so no row is ticked.
  const { open, choose, sheet } = useSheetChoice(run);
  return (
    <>
      <Button label={label} icon="add" variant="secondary" onPress={open} />
      <Sheet {...sheet} title={label} detents={['medium', 'large']}>
        <AssignmentList
          choices={assignments}
          onPick={(id) => choose(() => onChange(id))}
          onCreate={onCreate && (() => choose(onCreate))}
        />
      </Sheet>
    </>
  );
}

/**
 * What the sheet's hook is given as a choice is itself a function, so acting on it means calling
 * it.
 */
const run = (next: () => void) => next();

type ListProps = {
  /**
   * At most one choice may lack an id, since such a row gets the empty text as its list key.
   */
  choices: readonly { readonly id: Id | undefined; readonly title: string }[];
  isChosen?: (id: Id | undefined) => boolean;
  onPick: (id: Id | undefined) => void;
  onCreate?: (() => void) | undefined;
};

/**
 * The list is told about `isChosen` through `extraData`, because the choices can stay the same
 * while the selection changes, and rows already drawn would then keep their old tick.
 */
function AssignmentList({ choices, isChosen = () => false, onPick, onCreate }: ListProps) {
  return (
    <>
      <RecyclingList
        data={choices}
        extraData={isChosen}
        keyExtractor={({ id }) => id ?? ''}
        renderItem={({ item: { id, title } }) => (
          <ListRow
            title={title}
            selected={isChosen(id)}
            right={
              isChosen(id) ? <Icon name="checkmark" size={20} color={colors.primary} /> : false
            }
            onPress={() => onPick(id)}
          />
        )}
      />
      {/* Below the list, not at its end: years of assignments would hide it. */}
      {onCreate ? <ListRow icon="add" title="New assignment" onPress={onCreate} /> : null}
    </>
  );
}

const styles = themedStyles(() => ({
  chips: { gap: space.sm },
  create: { alignSelf: 'flex-start' },
  field: { flexDirection: 'row', alignItems: 'center', gap: space.sm, paddingVertical: space.xs },
  texts: { flex: 1 },
  choice: { fontSize: 15, fontWeight: '600', color: colors.ink },
}));
