/*
 * Shows a month inside a strip of month pages that follows the finger. `useMonthPager` turns the
 * month and the measured width into the pages to draw, and the swipe feeds its movement back to it
 * through `follow`. A finished swipe only calls `onChangeMonth`; the strip moves on when the
 * caller passes the new `month`.
 */
import { useState } from 'react';
import { View } from 'react-native';
import Animated from 'react-native-reanimated';
import { weekdayOrder } from '@/domain/dates/weeks-and-months';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { colors } from '@/ui/theme/colors';
import { surface } from '@/ui/theme/surfaces';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useGridSizes } from './grid-sizes';
import { MonthPage, type MonthPageProps } from './month-page';
import { useHorizontalSwipe } from './use-horizontal-swipe';
import { useMonthPager } from './use-month-pager';

/**
 * Sunday first; `weekdayOrder` picks the letters in the order of the chosen week start.
 */
const WEEKDAY_LETTERS = ['S', 'M', 'T', 'W', 'T', 'F', 'S'] as const;

type Props = MonthPageProps & {
  /**
   * Passed on to the page of `month` alone. That page takes having it as the sign that it is the
   * one shown.
   */
  selected: DateKey;
  onChangeMonth: (step: 1 | -1) => void;
};

/** A month of bars: each shift in the colour and with the code of its place. */
export function MonthGrid({ month, selected, onChangeMonth, ...page }: Props) {
  // Worked out once for all pages, so that their circles and lanes agree.
  const sizes = useGridSizes();
  // 0 until the first layout; the pages then fill the width by percentage.
  const [width, setWidth] = useState(0);
  const { pages, follow, strip } = useMonthPager(month, width);
  const swipe = useHorizontalSwipe({ onPage: onChangeMonth, onMove: follow });
  return (
    <View style={styles.card}>
      <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} {...swipe}>
        <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.letters}>
          {weekdayOrder(page.weekStart).map((weekday) => (
            <Text key={weekday} maxFontSizeMultiplier={GLYPH_MAX_SCALE} style={styles.letter}>
              {WEEKDAY_LETTERS[weekday]}
            </Text>
          ))}
        </View>
        <Animated.View style={strip}>
          {pages.map((each) => (
            <MonthPage
              key={each.month}
              {...page}
              {...each}
              selected={each.month === month ? selected : undefined}
              width={width}
              sizes={sizes}
            />
          ))}
        </Animated.View>
      </View>
    </View>
  );
}

const styles = themedStyles(() => ({
  card: { ...surface, overflow: 'hidden', paddingVertical: space.sm },
  letters: { flexDirection: 'row' },
  letter: {
    flex: 1,
    paddingBottom: space.xs,
    fontSize: 13,
    fontWeight: '600',
    textAlign: 'center',
    color: colors.textTertiary,
  },
}));
