/*
 * Draws the weekday above the day of the month in a square. The tile is hidden from screen
 * readers, so the row around it must tell the day in its own text.
 */
import { View } from 'react-native';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { LEADING_SIZE } from '@/ui/components/row-size';
import { weekday } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { useIconSize } from '@/ui/theme/use-text-scale';

/** Leads a row with its day, today's standing out. By ear the row says the day itself. */
export function DateTile({ day }: { day: DateKey }) {
  // One side serves as width and height, which keeps the tile square at any size the hook gives.
  const side = useIconSize(LEADING_SIZE);
  // Date keys are compared as plain strings. From one such as '2026-03-05' the tile cuts '05', and
  // Number drops the zero to show 5.
  const isToday = useToday() === day;
  return (
    <View aria-hidden style={[styles.tile, isToday && styles.today, { width: side, height: side }]}>
      <Text
        maxFontSizeMultiplier={GLYPH_MAX_SCALE}
        style={[styles.weekday, isToday && styles.onToday]}
      >
        {weekday(day).toUpperCase()}
      </Text>
      <Text maxFontSizeMultiplier={GLYPH_MAX_SCALE} style={[styles.day, isToday && styles.onToday]}>
        {Number(day.slice(8))}
      </Text>
    </View>
  );
}

/**
 * In the style arrays above, the later entry wins: `today` replaces the tile's background and
 * `onToday` the colour of both texts.
 */
const styles = themedStyles(() => ({
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: colors.primarySoft,
  },
  today: { backgroundColor: colors.primary },
  onToday: { color: colors.onPrimary },
  weekday: { fontSize: 10, fontWeight: '700', letterSpacing: 0.3, color: colors.primary },
  day: {
    fontSize: 17,
    lineHeight: 20,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    color: colors.ink,
  },
}));
