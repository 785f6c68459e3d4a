import { StyleSheet, View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';

type Props = {
  label: string;
  cents: number;
  /** Set off from the lines above by a rule. */
  total?: boolean;
};

export function AmountLine({ label, cents, total }: Props) {
  const large = useLargeText();
  return (
    <View style={[styles.line, large && styles.wrapping, total && styles.total]}>
      <Text style={large ? type.body : styles.label}>{label}</Text>
      <Text style={styles.amount}>{cents < 0 ? `−${money(-cents)}` : money(cents)}</Text>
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
  // Where the two don't fit beside each other, the amount goes below.
  wrapping: { flexWrap: 'wrap', rowGap: 0 },
  total: {
    paddingTop: space.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  },
  label: { ...type.body, flex: 1 },
  amount: { ...type.amount, marginLeft: 'auto' },
}));
