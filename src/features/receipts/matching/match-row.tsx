import type { Control } from 'react-hook-form';
import { View } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Tickable } from '@/ui/components/tickable';
import { fieldArrayPath } from '@/ui/forms/field-binding';
import { FormInlineMoneyField } from '@/ui/forms/form-inline-money-field';
import { colors } from '@/ui/theme/colors';
import { surface } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText, useSecondaryLines } from '@/ui/theme/use-text-scale';
import { ShiftLine } from './shift-line';
import type { SplitForm, SplitFormOutput } from './split-form';

type Props = {
  control: Control<SplitForm, unknown, SplitFormOutput>;
  shiftId: Id;
  label: string;
  /** Why the shift is suggested. Once it is ticked, its share needs the room. */
  reasons: readonly string[] | undefined;
  /** Stands before the amount. */
  prefix: string;
  /** Where the shift stands in the split; below 0 while it isn't ticked. */
  position: number;
  onToggle: () => void;
  /** Hears the shift whose amount is being typed; null once the user has left it. */
  onEdit: (shiftId: Id | null) => void;
};

/** A shift to tick, with its share of the receipt. */
export function MatchRow(props: Props) {
  const { control, shiftId, label, reasons, prefix, position, onToggle, onEdit } = props;
  const large = useLargeText();
  const reasonLines = useSecondaryLines(1);
  const ticked = position >= 0;
  return (
    <View style={[styles.row, ticked && styles.ticked, !large && styles.sideBySide]}>
      <Tickable ticked={ticked} onPress={onToggle} style={!large && styles.tick}>
        <ShiftLine label={label} />
        {reasons && !ticked ? (
          <Text numberOfLines={reasonLines} style={type.small}>
            Suggested: {keepDots(reasons.join(' · '))}
          </Text>
        ) : null}
      </Tickable>
      {ticked ? (
        <View onFocus={() => onEdit(shiftId)} onBlur={() => onEdit(null)} style={styles.amount}>
          <FormInlineMoneyField
            // Rows are drawn again for other shifts, and shares move up when one before them goes.
            key={`${position} ${shiftId}`}
            control={control}
            name={fieldArrayPath('shares', position, 'amountCents')}
            accessibilityLabel="Allocated amount"
            prefix={prefix}
          />
        </View>
      ) : null}
    </View>
  );
}

const styles = themedStyles(() => ({
  row: { ...surface, paddingVertical: space.xs, paddingHorizontal: space.xs },
  sideBySide: { flexDirection: 'row', alignItems: 'center' },
  ticked: { backgroundColor: colors.primarySoft, borderColor: colors.primary },
  tick: { flex: 1 },
  amount: { alignItems: 'flex-end', paddingHorizontal: space.sm },
}));
