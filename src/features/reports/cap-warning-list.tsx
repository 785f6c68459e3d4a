/*
 * Draws one warning box with a row for each cap warning it is given: the receipt category's label
 * and the short date as a title, and below it the sentence that capWarningText makes of the
 * warning. It holds no state and works out no cap itself, so whoever renders it decides which
 * warnings count. A single receipt's warning comes here as a list of one.
 */
import { View } from 'react-native';
import { capWarningText, type CapWarning } from '@/domain/receipts/reimbursement/spending-caps';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { shortDate } from '@/ui/format/dates';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';

/** Names the days on which more was spent than the payer gives back. */
export function CapWarningList({ warnings }: { warnings: readonly CapWarning[] }) {
  // Without this the box would still be drawn for an empty list, as a padded, coloured strip with
  // the alert role and nothing in it.
  if (warnings.length === 0) return null;
  return (
    <View accessibilityRole="alert" style={styles.box}>
      {warnings.map((warning) => (
        <View key={`${warning.date} ${warning.category}`} style={styles.row}>
          <Icon name="alert-circle" size={18} color={colors.warn} />
          <View style={styles.texts}>
            <Text style={styles.title}>
              {CATEGORY_META[warning.category].label} · {shortDate(warning.date)}
            </Text>
            <Text style={type.small}>{capWarningText(warning)}</Text>
          </View>
        </View>
      ))}
    </View>
  );
}

const styles = themedStyles(() => ({
  box: {
    gap: space.md,
    padding: space.md,
    borderRadius: radius.lg,
    backgroundColor: colors.warnSoft,
  },
  row: { flexDirection: 'row', gap: space.sm },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, fontWeight: '600', color: colors.ink },
}));
