/*
 * Writes the place codes and glyphs over the bars of one week, as a layer above the day cells. It
 * goes through the segments day by day, picks the days on which a label starts and stretches each
 * label over the days its entry covers in that week. The bars themselves are drawn piecewise by
 * the cells, so lanes, edges and colours come from the same helpers here, or text and bar would
 * drift apart. The layer is hidden from screen readers and lets touches through to the cells.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { memo } from 'react';
import { View, type DimensionValue } from 'react-native';
import { monthOf } from '@/domain/dates/weeks-and-months';
import { entriesOnDay } from '@/domain/shifts/agenda';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import {
  MONTH_BAR_LABEL,
  monthBarShowsGlyph,
  type SpanSegment,
} from '@/domain/shifts/calendar-spans';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { useThemeKey } from '@/ui/theme/follows-theme';
import type { IconName } from '@/ui/theme/icon-name';
import { LANE_TEXT_MAX_SCALE } from '@/ui/theme/text-scale';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { placeColor, SHIFT_TYPE_META } from '../entry-looks';
import type { Badges } from './day-cell';
import { CODE_SIZE, laneTop, type GridSizes } from './grid-sizes';
import { BAR_INSETS, barColors, barEdges, outsideBarColors } from './span-bar';

type Props = {
  week: readonly DateKey[];
  month: DateKey;
  /** Of each day of the week. */
  segments: readonly (readonly SpanSegment[])[];
  /**
   * Must be the count that the cells of this week got; a label in a lane they don't draw would
   * float without a bar.
   */
  lanes: number;
  badges: Badges;
  sizes: GridSizes;
  /** Of one day; 0 until the grid is measured. */
  cellWidth: number;
};

/** The codes and glyphs on the bars of a week: one for each shift, over all the days it covers. */
export const BarLabels = memo(function BarLabels(props: Props) {
  useThemeKey();
  const { week, month, segments, lanes, badges, sizes, cellWidth } = props;
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.layer}>
      {week.flatMap((day, index) =>
        (segments[index] ?? []).map(({ span }) => {
          // Two entries of one run can share a bar on the same day; the first one gives the label.
          const [entry] = entriesOnDay(span.entries, day);
          // A label starts where its entry begins, and again on the first day of the row for an
          // entry that came over from the week before. A shift from Saturday to Monday, in weeks
          // that start on Sunday, is thus labelled in both rows.
          const isShown = span.lane < lanes && (entry?.from === day || index === 0);
          if (!entry || !isShown) return null;

          // Date keys compare as text in date order. The filter also cuts the entry off at the end
          // of this row.
          const covered = week.filter((each) => each >= day && each <= entry.to);
          // On the part of the bar that lies in this month, if there is one.
          const ownDays = covered.filter((each) => monthOf(each) === month);
          // With a shift from 30 January to 2 February in one row, the February grid centres the
          // label over the 1st and 2nd, two days instead of four. A bar wholly outside the month
          // keeps all its days and takes the quieter colours.
          const isInMonth = ownDays.length > 0;
          const labelled = isInMonth ? ownDays : covered;
          const [first = day] = labelled;
          const days = labelled.length;
          // The edges of the first and last labelled days, not of the whole span: the padding has
          // to match the bar pieces drawn on just those days.
          const [left] = barEdges(span, first);
          const [, right] = barEdges(span, labelled.at(-1) ?? day);
          const badge = badges.get(entry.id);
          const code = badge?.code ?? '?';
          const glyph = glyphOf(entry, day);
          // Three days of 50 points give 150, less the margin on both sides. Until the grid is
          // measured this says nothing about the real room.
          const width = cellWidth * days - 2 * space.xs;
          const fontSize = sizes.code;
          const hasRoom = monthBarShowsGlyph({ width, code, fontSize, glyphSize: sizes.glyph });
          const look = isInMonth
            ? barColors(span.verification, placeColor(badge))
            : outsideBarColors();
          const color = look.content;
          return (
            <View
              key={entry.id}
              style={[
                styles.label,
                {
                  top: laneTop(sizes, span.lane),
                  height: sizes.lane,
                  left: share(week.indexOf(first)),
                  width: share(days),
                  paddingLeft: BAR_INSETS[left] + LABEL_MARGIN,
                  paddingRight: BAR_INSETS[right] + LABEL_MARGIN,
                },
              ]}
            >
              {glyph && hasRoom ? (
                <Ionicons
                  name={glyph}
                  size={sizes.glyph}
                  color={color}
                  // Its width must not change when the icons' font has loaded.
                  style={{ width: sizes.glyph }}
                />
              ) : null}
              <Text
                // Fitted anew when the glyph leaves it more room.
                key={String(hasRoom)}
                adjustsFontSizeToFit
                minimumFontScale={0.8}
                maxFontSizeMultiplier={LANE_TEXT_MAX_SCALE}
                numberOfLines={1}
                ellipsizeMode="clip"
                style={[styles.code, { color }]}
              >
                {code}
              </Text>
            </View>
          );
        }),
      )}
    </View>
  );
});

/** Between a label and the end of its bar. */
const LABEL_MARGIN = 2;

/**
 * A percentage of the row, so that labels are in place even before the width is known: two days
 * give about 28.57%.
 */
const share = (days: number): DimensionValue => `${(days * 100) / 7}%`;

/** A change shows where the shift begins, the kind of shift everywhere else. */
function glyphOf({ verification, from, shiftType }: CalendarEntry, day: DateKey): IconName | null {
  // In a following week `day` is no longer `from`, so a changed shift shows its type there, or no
  // glyph if it has none.
  if (verification === 'changed' && from === day) return 'alert';
  return shiftType ? SHIFT_TYPE_META[shiftType].icon : null;
}

const styles = themedStyles(() => ({
  layer: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  label: {
    position: 'absolute',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: MONTH_BAR_LABEL.glyphGap,
  },
  code: { flexShrink: 1, fontSize: CODE_SIZE, fontWeight: '700' },
}));
