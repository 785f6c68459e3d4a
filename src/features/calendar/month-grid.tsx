/*
 * Draws one month as rows of weeks and lets a sideways swipe ask for the month before or after.
 * `MonthGrid` measures its own width, cuts the month into weeks and hands each `WeekRow` its days,
 * a seventh of that width and the shared sizes. A row looks up the bar segments of its days and
 * counts its lanes, then gives the same results to the `DayCell`s, which draw the pieces of bars,
 * and to `BarLabels`, which writes over them. Taps go up through `onSelect`, page turns through
 * `onChangeMonth`; the month and the selection themselves belong to the caller.
 */
import { memo, useMemo, useState } from 'react';
import { View } from 'react-native';
import Animated from 'react-native-reanimated';
import {
  monthOf,
  monthWeeks,
  weekdayOrder,
  type WeekStartDay,
} from '@/domain/dates/weeks-and-months';
import type { SpanSegment } from '@/domain/shifts/calendar-spans';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { colors } from '@/ui/theme/colors';
import { surface } from '@/ui/theme/surfaces';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { BarLabels } from './bar-labels';
import { DayCell, type Badges } from './day-cell';
import { laneCount, useGridSizes, type GridSizes } from './grid-sizes';
import { useHorizontalSwipe } from './use-horizontal-swipe';
import { usePageMotion } from './use-page-motion';

/**
 * Sunday first, whatever day the week starts on: `weekdayOrder` supplies the indexes in the order
 * to show, so this list must not be rotated itself.
 */
const WEEKDAY_LETTERS = ['S', 'M', 'T', 'W', 'T', 'F', 'S'] as const;

export type SegmentsByDay = ReadonlyMap<DateKey, readonly SpanSegment[]>;

/**
 * One shared array, so that a day without bars gets the same reference each time and the memoised
 * cells see no change.
 */
const NO_SEGMENTS: readonly SpanSegment[] = [];

type Props = {
  /** Its first day. */
  month: DateKey;
  today: DateKey;
  selected: DateKey;
  segments: SegmentsByDay;
  badges: Badges;
  weekStart: WeekStartDay;
  onSelect: (day: DateKey) => void;
  onChangeMonth: (step: 1 | -1) => void;
};

/** A month of bars: each shift in the colour and with the code of its place. */
export function MonthGrid({ month, weekStart, onChangeMonth, today, selected, ...rest }: Props) {
  const sizes = useGridSizes();
  // Stays 0 until the first layout, so the first draw has a `cellWidth` of 0.
  const [width, setWidth] = useState(0);
  const { follow, style } = usePageMotion(month);
  // The hook that supplies `follow` also supplies the style of the rows. The weekday letters lie
  // outside that animated view and keep their place.
  const swipe = useHorizontalSwipe({ onPage: onChangeMonth, onMove: follow });
  // Keeps the arrays of days the same between renders; the memo of `WeekRow` compares them by
  // reference.
  const weeks = useMemo(() => monthWeeks(month, weekStart), [month, weekStart]);
  return (
    <View style={styles.card}>
      <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} {...swipe}>
        <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.row}>
          {weekdayOrder(weekStart).map((weekday) => (
            <Text key={weekday} maxFontSizeMultiplier={GLYPH_MAX_SCALE} style={styles.letter}>
              {WEEKDAY_LETTERS[weekday]}
            </Text>
          ))}
        </View>
        <Animated.View style={style}>
          {weeks.map((week, index) => (
            <WeekRow
              // The rows stay and take the days of another month: that draws faster than new ones.
              key={index}
              {...rest}
              week={week}
              month={month}
              today={week.includes(today) ? today : undefined}
              selected={week.includes(selected) ? selected : undefined}
              sizes={sizes}
              cellWidth={width / 7}
            />
          ))}
        </Animated.View>
      </View>
    </View>
  );
}

type WeekRowProps = Pick<Props, 'month' | 'segments' | 'badges' | 'onSelect'> & {
  week: readonly DateKey[];
  /** Only in the week that has it. */
  today?: DateKey;
  selected?: DateKey;
  sizes: GridSizes;
  cellWidth: number;
};

/**
 * Choosing another day changes `selected` only for the week that loses it and the week that gains
 * it. The other rows skip the render as long as the caller keeps `segments`, `badges` and
 * `onSelect` stable.
 */
const WeekRow = memo(function WeekRow({ week, month, today, selected, ...rest }: WeekRowProps) {
  const { badges, sizes, cellWidth, onSelect } = rest;
  // In the order of `week`: the cells and the labels both look up a day's segments by its index.
  const segments = useMemo(
    () => week.map((day) => rest.segments.get(day) ?? NO_SEGMENTS),
    [rest.segments, week],
  );
  // One count for the whole week, so that its cells keep equal rows: bars in lanes 0 and 2 make 3
  // lanes on all seven days.
  const lanes = laneCount(segments);
  return (
    <View style={styles.row}>
      {week.map((day, index) => (
        <DayCell
          key={index}
          day={day}
          isInMonth={monthOf(day) === month}
          isToday={day === today}
          isSelected={day === selected}
          segments={segments[index] ?? NO_SEGMENTS}
          lanes={lanes}
          badges={badges}
          sizes={sizes}
          onSelect={onSelect}
        />
      ))}
      <BarLabels
        week={week}
        month={month}
        segments={segments}
        lanes={lanes}
        badges={badges}
        sizes={sizes}
        cellWidth={cellWidth}
      />
    </View>
  );
});

const styles = themedStyles(() => ({
  card: { ...surface, overflow: 'hidden', paddingVertical: space.sm },
  row: { flexDirection: 'row' },
  letter: {
    flex: 1,
    paddingBottom: space.xs,
    fontSize: 13,
    fontWeight: '600',
    textAlign: 'center',
    color: colors.textTertiary,
  },
}));
