/*
 * Draws one month of the strip, shown or waiting beside it. The page cuts its own share out of all
 * entries, lays it out as segments by day, and passes these to its weeks. Each `Week` picks the
 * segments of its days, counts its lanes and gives both to the day cells and to the labels above
 * them. A page beside the shown one is fully drawn but taken out of the layout flow, out of reach
 * and silent.
 */
import { memo, useLayoutEffect, useMemo, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { monthOf, monthWeeks, type WeekStartDay } from '@/domain/dates/weeks-and-months';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import type { SpanSegment } from '@/domain/shifts/calendar-spans';
import type { DateKey } from '@/domain/values/date-key';
import { inert } from '@/platform/inert';
import { BarLabels } from './bar-labels';
import { entriesOfGrid, gridSegments } from './calendar-month';
import { DayCell, type Badges } from './day-cell';
import { laneCount, type GridSizes } from './grid-sizes';

export type MonthPageProps = {
  /** Its first day. */
  month: DateKey;
  today: DateKey;
  /**
   * The whole list, the same for each page. A new array makes each page lay out its bars again, so
   * it should change only when the entries do.
   */
  entries: readonly CalendarEntry[];
  badges: Badges;
  weekStart: WeekStartDay;
  onSelect: (day: DateKey) => void;
};

type Props = MonthPageProps & {
  /** Only on the page that is shown. */
  selected?: DateKey;
  /** How far it lies along the strip of months. */
  left: number;
  /**
   * 0 until the grid is measured; the page then takes the full width instead.
   */
  width: number;
  sizes: GridSizes;
};

export const MonthPage = memo(function MonthPage({ month, entries, weekStart, ...props }: Props) {
  const { today, selected, left, width, ...rest } = props;
  const weeks = useMemo(() => monthWeeks(month, weekStart), [month, weekStart]);
  // Narrowed to the days of the grid and one on either side before the layout, which would
  // otherwise run over all entries for each page.
  const segments = useMemo(
    () => gridSegments(entriesOfGrid(entries, month, weekStart), month, weekStart),
    [entries, month, weekStart],
  );
  // There is no separate flag: `selected` being passed at all marks the shown page, even if none
  // of its weeks has that day.
  const isShown = selected !== undefined;
  const page = useRef<View>(null);
  // In an effect because the ref is empty during the first render, and a layout effect so that the
  // switch comes with the same commit that shows the page.
  useLayoutEffect(() => inert.set(page.current, !isShown), [isShown]);
  return (
    <View
      ref={page}
      aria-hidden={!isShown}
      importantForAccessibility={isShown ? 'auto' : 'no-hide-descendants'}
      // Placed by its layout, not by a transform: a phone looks for touched views where those lie.
      style={[!isShown && styles.beside, { left, width: width || '100%' }]}
    >
      {weeks.map((week) => (
        <Week
          key={week[0]}
          {...rest}
          week={week}
          month={month}
          segments={segments}
          today={week.includes(today) ? today : undefined}
          selected={selected && week.includes(selected) ? selected : undefined}
          cellWidth={width / 7}
        />
      ))}
    </View>
  );
});

type WeekProps = Pick<Props, 'month' | 'badges' | 'onSelect' | 'sizes'> & {
  week: readonly DateKey[];
  segments: ReadonlyMap<DateKey, readonly SpanSegment[]>;
  /** Only in the week that has it. */
  today?: DateKey;
  selected?: DateKey;
  cellWidth: number;
};

/**
 * Shared, so that an empty day keeps the same reference and its cell can skip the render.
 */
const NO_SEGMENTS: readonly SpanSegment[] = [];

/**
 * Gets `today` and `selected` only if they fall in it, so a new selection redraws at most the week
 * left and the week entered.
 */
const Week = memo(function Week({ week, month, today, selected, ...rest }: WeekProps) {
  const { badges, sizes, cellWidth, onSelect } = rest;
  // Index by index with `week`, as the cells and labels read it.
  const segments = useMemo(
    () => week.map((day) => rest.segments.get(day) ?? NO_SEGMENTS),
    [rest.segments, week],
  );
  // Counted for each week, so a quiet week stays lower than a full one.
  const lanes = laneCount(segments);
  return (
    <View style={styles.week}>
      {week.map((day, index) => (
        <DayCell
          key={day}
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

const styles = StyleSheet.create({
  // The page that is shown gives the grid its height.
  beside: { position: 'absolute', top: 0 },
  week: { flexDirection: 'row' },
});
