import { datedConflictLabel, type BookingConflict } from '@/domain/shifts/booking-conflicts';
import { Text } from '@/platform/text';
import { useCapped } from '@/ui/components/capped-list';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';

/** What an offer collides with: a month of nights may overlap with thirty shifts. */
export function OfferConflicts({ conflicts }: { conflicts: readonly BookingConflict[] }) {
  const { shown, toggle } = useCapped(conflicts);
  return (
    <>
      {shown.map((conflict, i) => (
        <Text key={i} style={styles.conflict}>
          {datedConflictLabel(conflict)}
        </Text>
      ))}
      {toggle}
    </>
  );
}

const styles = themedStyles(() => ({ conflict: { ...type.small, color: colors.warn } }));
