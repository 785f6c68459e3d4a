/*
 * Shows where a calendar entry stands as a badge. A detected entry gets the same review badge that
 * is exported for use elsewhere; the others combine the text of statusLabel with the icon and tone
 * that lookOf picks.
 */
import type { StyleProp, ViewStyle } from 'react-native';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { Badge } from '@/ui/components/badge';
import { NEEDS_REVIEW_META } from '@/ui/format/badges';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { themedStyles } from '@/ui/theme/themed-styles';
import type { Tone } from '@/ui/theme/tones';
import { statusLabel, VERIFICATION_META } from './entry-looks';

/** Marks what the user has yet to look at. */
export function ReviewBadge({ style }: { style?: StyleProp<ViewStyle> }) {
  return <Badge {...NEEDS_REVIEW_META} style={style} />;
}

/** Says where an entry of the calendar stands. */
export function StatusTag({ entry }: { entry: CalendarEntry }) {
  if (entry.verification === 'detected') return <ReviewBadge />;
  return (
    <Badge
      label={statusLabel(entry)}
      {...lookOf(entry)}
      style={entry.verification === 'ignored' && styles.ignored}
    />
  );
}

/**
 * The order of the checks decides. Dropped confidence comes first, so an ignored entry that has it
 * shows the warning look, though it keeps the background of an ignored one. That an entry was
 * added automatically counts only when no earlier check applies.
 */
function lookOf(entry: CalendarEntry): { icon: IconName; tone: Tone } {
  const { icon } = VERIFICATION_META[entry.verification];
  if (entry.confidenceDropped) return { icon: 'trending-down', tone: 'warn' };
  if (entry.verification === 'changed') return { icon, tone: 'warn' };
  if (entry.verification === 'ignored') return { icon, tone: 'neutral' };
  return entry.autoAdded ? { icon: 'flash-outline', tone: 'info' } : { icon, tone: 'primary' };
}

const styles = themedStyles(() => ({ ignored: { backgroundColor: colors.bg } }));
