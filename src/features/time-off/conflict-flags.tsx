/*
 * Draws the conflicts of a shift or an event as up to two boxes, one plain and one marked as a
 * warning. The conflicts are split by kind first, and one shared component then turns each group
 * into lines with an icon. Without conflicts nothing is drawn.
 */
import { View } from 'react-native';
import {
  bookingConflictLines,
  isCollision,
  type BookingConflict,
} from '@/domain/shifts/booking-conflicts';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';

/**
 * The record covers every kind of conflict, so a new kind doesn't compile until it has an icon.
 */
const ICONS: Readonly<Record<BookingConflict['kind'], IconName>> = {
  overlap: 'layers-outline',
  same_job: 'copy-outline',
  time_off: 'airplane-outline',
  travel: 'car-outline',
  planned: 'calendar-outline',
};

type Props = { conflicts?: readonly BookingConflict[] };

/** Warns below a shift or an event of what it collides with, and tells what it takes the place of. */
export function ConflictFlags({ conflicts = [] }: Props) {
  return (
    <>
      <Lines of={conflicts.filter(({ kind }) => kind === 'planned')} />
      <Lines of={conflicts.filter(isCollision)} isWarning />
    </>
  );
}

/**
 * An empty group returns null, as its box would otherwise show as a padded, coloured strip. Only
 * warnings get the alert role for screen readers. The warning style comes second in the list, so
 * its background replaces that of the box.
 */
function Lines({ of, isWarning = false }: { of: BookingConflict[]; isWarning?: boolean }) {
  if (of.length === 0) return null;
  return (
    <View
      accessibilityRole={isWarning ? 'alert' : undefined}
      style={[styles.box, isWarning && styles.warning]}
    >
      {bookingConflictLines(of).map(({ conflict, label }) => (
        <View key={label} style={styles.line}>
          <Icon
            name={ICONS[conflict.kind]}
            size={16}
            color={isWarning ? colors.warn : colors.info}
          />
          <Text style={styles.label}>{keepDots(label)}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = themedStyles(() => ({
  box: {
    gap: space.xs,
    padding: space.sm,
    borderRadius: radius.sm,
    backgroundColor: colors.infoSoft,
  },
  warning: { backgroundColor: colors.warnSoft },
  line: { flexDirection: 'row', gap: space.sm },
  label: { flex: 1, fontSize: 13, lineHeight: 18, color: colors.ink },
}));
