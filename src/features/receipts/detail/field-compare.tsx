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
import { useLargeText } from '@/ui/theme/use-text-scale';
import { FIELD_LABEL, formatValue } from './field-values';

type Action = {
  readonly label: string;
  readonly icon: IconName;
  readonly accessibilityLabel: string;
  readonly onPress: () => void;
};

type Props = {
  field: AuditedField;
  value: AuditValue | undefined;
  currency: string;
  /** What the field holds, or would hold, instead. */
  replacement?: { readonly prefix: string; readonly value: AuditValue; readonly note?: string };
  action?: Action;
  /** For every row but the first. */
  divider?: boolean;
};

/** A line of a table that compares what a field held with what it holds now. */
export function FieldCompareRow(props: Props) {
  const { field, value, currency, replacement, action, divider } = props;
  const large = useLargeText();
  const label = FIELD_LABEL[field];
  const text = formatValue(field, value, currency);
  if (!replacement) {
    return (
      <View style={[styles.row, styles.sideBySide, divider && styles.divider]}>
        <View style={[styles.texts, !large && styles.sideBySide]}>
          <Text style={[type.small, !large && styles.label]}>{label}</Text>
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
      <View style={styles.sideBySide}>
        <Text style={[type.small, styles.texts]}>{label}</Text>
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

const PILL_HEIGHT = 32;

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
  texts: { flex: 1 },
  label: { width: 92 },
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
