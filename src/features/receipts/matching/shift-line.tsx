import type { TextStyle } from 'react-native';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { useTitleLines } from '@/ui/theme/use-text-scale';

const DOT = ' · ';

/**
 * A shift as `useShiftLabel` names it. Of dozens that begin alike, the day at the end tells one from
 * the next: it stands out, and never breaks.
 */
export function ShiftLine({ label }: { label: string }) {
  const lines = useTitleLines(4);
  // A removed shift has no day.
  const at = label.lastIndexOf(DOT);
  const [names, day] = at === -1 ? [label, ''] : [label.slice(0, at) + DOT, label.slice(at + 3)];
  return (
    <Text numberOfLines={lines} style={styles.line}>
      {keepDots(names)}
      {day ? <Text style={styles.day}>{keepTogether(day)}</Text> : null}
    </Text>
  );
}

const styles = themedStyles(() => ({
  line: { fontSize: 15, color: colors.ink },
  day: { fontWeight: '700' } satisfies TextStyle,
}));
