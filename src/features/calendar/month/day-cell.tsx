/*
 * Draws one day of the month grid as a button: its number, a row for each lane of its week, and a
 * count of what found no room. Each bar is only this day's piece, whose edges depend on where the
 * day lies in the span, so that neighbouring cells join up to one bar. The codes are not written
 * here but laid over the whole week by `BarLabels`. Because that layer is silent, the button's
 * spoken label carries the place, type and state of each entry.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { entriesOnDay } from '@/domain/shifts/agenda';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import type { SpanSegment } from '@/domain/shifts/calendar-spans';
import type { PlaceBadge } from '@/domain/shifts/place-badges';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { heardAsChosen } from '@/ui/components/heard-as-chosen';
import { dayTitle } from '@/ui/format/dates';
import { colors } from '@/ui/theme/colors';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hit, space } from '@/ui/theme/tokens';
import { placeColor, SHIFT_TYPE_META, VERIFICATION_META } from '../entry-looks';
import { LANE_GAP, NUMBER_MARGIN, type GridSizes } from './grid-sizes';
import { barColors, barEdges, outsideBarColors, SpanBar } from './span-bar';

/**
 * Keyed by the id of an entry. An entry may have no badge: the spoken text then falls back on its
 * title.
 */
export type Badges = ReadonlyMap<Id, PlaceBadge>;

type Props = {
  day: DateKey;
  /** Whether it belongs to the month that the grid shows. */
  isInMonth: boolean;
  isToday: boolean;
  isSelected: boolean;
  segments: readonly SpanSegment[];
  /** How many rows of bars its week has. */
  lanes: number;
  badges: Badges;
  sizes: GridSizes;
  onSelect: (day: DateKey) => void;
};

/** A day of the month grid: a number, and the pieces of the bars that cross it. */
export const DayCell = memo(function DayCell(props: Props) {
  useThemeKey();
  const { day, isInMonth, isSelected, segments, lanes, badges, sizes, onSelect } = props;
  // Taken from all segments, also those in lanes that aren't drawn, so hidden entries are still
  // spoken. With 3 lanes and four bars of one entry each, 4 - 3 shows "+1"; a single bar with two
  // entries on this day gives 2 - 1, also "+1".
  const entries = segments.flatMap(({ span }) => entriesOnDay(span.entries, day));
  // A day and a night of one run share its bar: the second of them has none, as in a full week.
  const hidden = entries.length - segments.filter(({ span }) => span.lane < lanes).length;
  const spoken = [dayTitle(day), ...entries.map((entry) => describe(entry, badges))];
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={spoken.join('. ')}
      {...heardAsChosen(isSelected)}
      onPress={() => onSelect(day)}
      style={({ pressed }) => [styles.cell, pressed && whilePressed.content]}
    >
      <DayNumber {...props} />
      <View style={styles.lanes}>
        {Array.from({ length: lanes }, (_, lane) => {
          // Looked up by lane, not by position, since a day may have a bar in lane 1 and none in
          // lane 0. The empty lane keeps its height, or the bar below would slip out of line with
          // its neighbours.
          const segment = segments.find(({ span }) => span.lane === lane);
          if (!segment) return <View key={lane} style={{ height: sizes.lane }} />;
          const { span } = segment;
          const [left, right] = barEdges(span, day);
          // The first entry gives the colour, the same one that `BarLabels` takes its code from.
          const [entry] = entriesOnDay(span.entries, day);
          const place = placeColor(entry && badges.get(entry.id));
          return (
            <SpanBar
              key={lane}
              look={isInMonth ? barColors(span.verification, place) : outsideBarColors()}
              height={sizes.lane}
              left={left}
              right={right}
            />
          );
        })}
      </View>
      {hidden > 0 ? (
        <Text maxFontSizeMultiplier={GLYPH_MAX_SCALE} style={styles.hidden}>
          {`+${hidden}`}
        </Text>
      ) : null}
    </Pressable>
  );
});

/**
 * The later text styles win: a selected day has the light text of its filled circle even if it is
 * today or outside the month. The number is the end of the date key, where `Number` turns "07"
 * into 7.
 */
function DayNumber({ day, isInMonth, isToday, isSelected, sizes }: Props) {
  const circle = { width: sizes.number, height: sizes.number, borderRadius: sizes.number / 2 };
  // `false` for a day that isn't selected, which a style list ignores; today then stands out by
  // its bold, coloured number alone.
  const filled = isSelected && { backgroundColor: isToday ? colors.primary : colors.ink };
  return (
    <View style={[styles.circle, circle, filled]}>
      <Text
        maxFontSizeMultiplier={GLYPH_MAX_SCALE}
        style={[
          styles.number,
          !isInMonth && styles.outside,
          isToday && styles.today,
          isSelected && styles.selected,
        ]}
      >
        {Number(day.slice(8))}
      </Text>
    </View>
  );
}

/** What a bar says by its colour, code and glyph, in words. */
function describe({ id, title, shiftType, verification }: CalendarEntry, badges: Badges): string {
  // A missing type is dropped before joining, so that no empty pause is heard.
  const place = badges.get(id)?.name ?? title;
  const type = shiftType && SHIFT_TYPE_META[shiftType].label;
  return [place, type, VERIFICATION_META[verification].label].filter(Boolean).join(', ');
}

/**
 * `laneTop` counts on these distances: the circle, its margin above and below, then lanes with
 * their gap. With a circle of 30 and lanes of 18, the bars start at 34, 54 and 74. Any further
 * space above the lanes would part the labels from their bars.
 */
const styles = themedStyles(() => ({
  cell: { flex: 1, minHeight: hit.min, paddingBottom: space.xs },
  circle: {
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    marginVertical: NUMBER_MARGIN,
  },
  number: { fontSize: 16, fontVariant: ['tabular-nums'], color: colors.ink },
  outside: { color: colors.textTertiary },
  today: { fontWeight: '700', color: colors.primary },
  selected: { fontWeight: '700', color: colors.onPrimary },
  lanes: { gap: LANE_GAP },
  hidden: { fontSize: 11, fontWeight: '600', textAlign: 'center', color: colors.muted },
}));
