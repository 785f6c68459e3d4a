/*
 * Draws the two kinds of heading in the agenda list: one above the entries of a day, and one that
 * stands for a run of free days. Both are low lines whose touch area is widened from the same
 * height that the style uses. A press hands one day to the caller, which decides what opening it
 * means.
 */
import { Pressable } from 'react-native';
import { formatDateRange, formatWeekdayRange } from '@/domain/dates/format-dates';
import type { CalendarFilter } from '@/domain/shifts/calendar-entries';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { dayTitle } from '@/ui/format/dates';
import { colors } from '@/ui/theme/colors';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hitSlopFor, space } from '@/ui/theme/tokens';
import { FILTER_LABELS } from '../entry-looks';

/** The list stays dense; the finger gets more. */
const HEIGHT = 28;

/**
 * Gets the heading's own day, or the first day of a free stretch.
 */
type OpenDay = (day: DateKey) => void;

/** Stands above the entries of a day in the week and the month. */
export function DayHeading({ day, onOpen }: { day: DateKey; onOpen: OpenDay }) {
  useThemeKey();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="Opens this day"
      hitSlop={hitSlopFor(HEIGHT)}
      onPress={() => onOpen(day)}
      style={({ pressed }) => [styles.line, pressed && whilePressed.content]}
    >
      <Text style={styles.day}>{dayTitle(day)}</Text>
    </Pressable>
  );
}

type FreeDaysProps = {
  from: DateKey;
  to: DateKey;
  filter: CalendarFilter;
  onOpen: OpenDay;
};

/** A stretch of a week with nothing to list. */
export function FreeDays({ from, to, filter, onOpen }: FreeDaysProps) {
  useThemeKey();
  // With a filter on, other shifts may stand on these days, so they are called free only when
  // everything is shown.
  const what = filter === 'all' ? 'Free' : `Nothing ${FILTER_LABELS[filter].toLowerCase()}`;
  // The line itself shows only weekdays, which are enough within one week. The spoken label adds
  // the dates.
  const weekdays = formatWeekdayRange(from, to);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${what}, ${weekdays}, ${formatDateRange(from, to)}`}
      accessibilityHint="Opens the first of these days"
      hitSlop={hitSlopFor(HEIGHT)}
      onPress={() => onOpen(from)}
      style={({ pressed }) => [styles.line, pressed && whilePressed.content]}
    >
      <Text style={type.small}>{`${what} · ${weekdays}`}</Text>
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  line: { justifyContent: 'flex-end', minHeight: HEIGHT, paddingHorizontal: space.xs },
  day: { ...type.section, color: colors.primary },
}));
