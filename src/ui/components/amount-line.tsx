import { StyleSheet, View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';

type Props = {
  label: string;
  cents: number;
  /** Set off from the lines above by a rule. */
  total?: boolean;
};

export function AmountLine({ label, cents, total }: Props) {
  return (
    <View style={[styles.line, total && styles.total]}>
      <Text style={styles.label}>{label}</Text>
      <Text style={type.amount}>{cents < 0 ? `−${money(-cents)}` : money(cents)}</Text>
    </View>
  );
}

const styles = themedStyles(() => ({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.md,
  },
  total: {
    paddingTop: space.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  },
  label: { ...type.body, flex: 1 },
}));
