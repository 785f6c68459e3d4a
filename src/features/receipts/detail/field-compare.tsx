/*
 * Draws one field of a receipt as a table row, in one of two layouts that depend on whether a
 * replacement is given. Without one, the row is a label, a value and a check mark; with one, the
 * first value is struck through, the second stands below it, and a pill may offer an action. The
 * history and the re-read both build their tables from these rows and wrap them in the exported
 * table style. All values go through formatValue, so both tables write them alike.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { AuditedField, AuditValue } from '@/domain/records/receipt';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { useTap } from '@/ui/navigation/use-tap';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hitSlopFor, radius, space } from '@/ui/theme/tokens';
import { useLargeText, useLayoutScale } from '@/ui/theme/use-text-scale';
import { FIELD_LABEL, formatValue } from './field-values';

type Action = {
  readonly label: string;
  readonly icon: IconName;
  /**
   * The visible label is the same on every row of a table, such as "Revert", so this one has to
   * name the field for a screen reader.
   */
  readonly accessibilityLabel: string;
  readonly onPress: () => void;
};

type Props = {
  field: AuditedField;
  /**
   * What the field held before, or holds now when the replacement is only a proposal. Null,
   * undefined and an empty string are written as "Empty".
   */
  value: AuditValue | undefined;
  currency: string;
  /** What the field holds, or would hold, instead. */
  replacement?: { readonly prefix: string; readonly value: AuditValue; readonly note?: string };
  /**
   * Drawn only together with a replacement; a row without one ignores it.
   */
  action?: Action;
  /** For every row but the first. */
  divider?: boolean;
};

/** Room for "Reimbursement", the longest of the labels, so that all values begin below each other. */
const LABEL_WIDTH = 104;

/** A line of a table that compares what a field held with what it holds now. */
export function FieldCompareRow(props: Props) {
  const { field, value, currency, replacement, action, divider } = props;
  const large = useLargeText();
  // The label column grows with the text: at a scale of 1 it is 104 wide, at 1.5 it is 156. With
  // large text the fixed width is dropped and the row may wrap instead.
  const labelWidth = LABEL_WIDTH * useLayoutScale();
  const label = FIELD_LABEL[field];
  const text = formatValue(field, value, currency);
  // No replacement means that nothing differs. The check mark is a bare icon, so its wrapper
  // carries the word "Unchanged" for a screen reader.
  if (!replacement) {
    return (
      <View
        style={[styles.row, styles.sideBySide, large && styles.wrapping, divider && styles.divider]}
      >
        <View style={large ? styles.growing : [styles.texts, styles.sideBySide]}>
          <Text style={[type.small, !large && { width: labelWidth }]}>{label}</Text>
          <Text style={[styles.value, !large && styles.texts]}>{text}</Text>
        </View>
        <View accessible accessibilityRole="image" accessibilityLabel="Unchanged">
          <Icon name="checkmark" size={18} color={colors.textTertiary} />
        </View>
      </View>
    );
  }
  // The values have the whole width: an amount or a date that is cut reads as another one.
  return (
    <View style={[styles.row, divider && styles.divider]}>
      <View style={[styles.sideBySide, styles.wrapping]}>
        <Text style={[type.small, styles.growing]}>{label}</Text>
        {action ? <ActionPill {...action} /> : null}
      </View>
      <Text style={[styles.value, compareStyles.replaced]}>{text}</Text>
      <Text style={styles.value}>
        <Text style={type.small}>{replacement.prefix} </Text>
        {formatValue(field, replacement.value, currency)}
      </Text>
      {replacement.note ? <Text style={styles.note}>{replacement.note}</Text> : null}
    </View>
  );
}

/**
 * The pill is drawn lower than a comfortable touch target, so hitSlop extends the area that reacts
 * beyond its edges without moving the layout.
 */
function ActionPill({ label, icon, accessibilityLabel, onPress }: Action) {
  const press = useTap(onPress);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      hitSlop={hitSlopFor(PILL_HEIGHT)}
      onPress={press}
      style={({ pressed }) => [styles.pill, pressed && whilePressed.content]}
    >
      <Icon name={icon} size={14} color={colors.primary} />
      <Text style={styles.pillText}>{label}</Text>
    </Pressable>
  );
}

/**
 * Serves both as the minimum height of the pill and as the basis of its hitSlop, so the two have
 * to change together. ActionPill stands above it but reads it only when it renders, after the
 * module has loaded.
 */
const PILL_HEIGHT = 32;

/**
 * The replaced style must come after the value style in a style array: the later entry wins, which
 * turns the weight of 600 into 400 and the ink into the muted colour.
 */
export const compareStyles = themedStyles(() => ({
  table: {
    paddingHorizontal: space.md,
    borderRadius: radius.md,
    backgroundColor: colors.bg,
  },
  replaced: { color: colors.muted, fontWeight: '400', textDecorationLine: 'line-through' },
}));

const styles = themedStyles(() => ({
  row: { gap: 2, paddingVertical: space.sm },
  divider: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.border },
  sideBySide: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  // With large text, what stands at the right goes below: no word breaks for it.
  wrapping: { flexWrap: 'wrap' },
  growing: { flexGrow: 1, flexShrink: 1 },
  texts: { flex: 1 },
  value: { fontSize: 15, fontWeight: '600', color: colors.ink },
  note: { ...type.small, color: colors.warn },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    minHeight: PILL_HEIGHT,
    paddingHorizontal: space.md,
    borderRadius: radius.pill,
    backgroundColor: colors.primarySoft,
  },
  pillText: { fontSize: 13, fontWeight: '600', color: colors.primary },
}));
