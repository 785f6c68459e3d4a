/*
 * Draws one line of a bill: a label with an optional detail on the left, the amount on the right.
 * Large text changes the layout, so that a long label and its amount need not share one row.
 */
import { StyleSheet, View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';

type Props = {
  label: string;
  /** Below the label. */
  detail?: string;
  /**
   * May be negative. The sign is then set in front of the formatted positive amount: -1250 gives
   * "−" followed by what `money` makes of 1250.
   */
  cents: number;
  /** Set off from the lines above by a rule. */
  total?: boolean;
};

export function AmountLine({ label, detail, cents, total }: Props) {
  const large = useLargeText();
  return (
    <View style={[styles.line, large && styles.wrapping, total && styles.total]}>
      <View style={large ? styles.ownLine : styles.texts}>
        <Text style={type.body}>{keepDots(label)}</Text>
        {detail ? <Text style={type.small}>{keepDots(detail)}</Text> : null}
      </View>
      <Text style={styles.amount}>{cents < 0 ? `−${money(-cents)}` : money(cents)}</Text>
    </View>
  );
}

/**
 * `marginLeft: 'auto'` keeps the amount at the right edge even when it has wrapped below the
 * label. `ownLine` leaves out `flex: 1`, so the label takes its natural width and can push the
 * amount down.
 */
const styles = themedStyles(() => ({
  line: {
    flexDirection: 'row',
    alignItems: 'baseline',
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
  texts: { flex: 1, gap: 2 },
  ownLine: { flexShrink: 1, maxWidth: '100%' },
  amount: { ...type.amount, marginLeft: 'auto' },
}));
