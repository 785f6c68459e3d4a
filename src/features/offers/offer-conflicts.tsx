/*
 * Lists conflicts as dated warning lines, shortened by useCapped, whose toggle stands below them.
 * It renders nothing for an empty list, so callers can pass their conflicts without a check.
 */
import { View } from 'react-native';
import { datedConflictLabel, type BookingConflict } from '@/domain/shifts/booking-conflicts';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useCapped } from '@/ui/components/capped-list';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

/** What an offer collides with: a month of nights may overlap with thirty shifts. */
export function OfferConflicts({ conflicts }: { conflicts: readonly BookingConflict[] }) {
  // Must stay above the early return: React needs the same hooks in each render, also when the
  // conflicts come or go while the form is edited.
  const { shown, toggle } = useCapped(conflicts);
  if (conflicts.length === 0) return null;
  return (
    <View style={styles.list}>
      {shown.map((conflict, i) => (
        <Text key={i} style={styles.conflict}>
          {keepDots(datedConflictLabel(conflict))}
        </Text>
      ))}
      {toggle}
    </View>
  );
}

const styles = themedStyles(() => ({
  list: { gap: space.xs },
  conflict: { ...type.small, color: colors.warn },
}));
