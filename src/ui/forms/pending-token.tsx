/*
 * Draws a token as a dashed pill marked as pending; a tap only calls `onPress`. The layout has two
 * shapes, chosen by whether `useFirstLineLayout` returns anything: without it, token and tag share
 * one line, and with it they stand below each other, the icon sitting in a slot beside the first
 * line.
 */
import { Pressable, View } from 'react-native';
import { Text } from '@/platform/text';
import { FirstLineSlot } from '../components/first-line-slot';
import { Icon } from '../components/icon';
import { colors } from '../theme/colors';
import { pressed as whilePressed } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { hitSlopFor, space } from '../theme/tokens';
import { tones } from '../theme/tones';
import { useFirstLineLayout, useTitleLines } from '../theme/use-text-scale';

/**
 * Feeds the minimum height, the corner radius, the hit slop and the first-line layout, so these
 * change together.
 */
const HEIGHT = 40;
const BORDER = 1;

/** A token that waits to be confirmed elsewhere. */
export function PendingToken({ token, onPress }: { token: string; onPress: () => void }) {
  const lines = useTitleLines(1);
  // The first argument matches the font size of `styles.token` and has to follow it. The second is
  // the height inside the borders: 40 - 2 * 1 = 38.
  const firstLine = useFirstLineLayout(14, HEIGHT - 2 * BORDER);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${token}, pending confirmation`}
      hitSlop={hitSlopFor(HEIGHT)}
      onPress={onPress}
      style={({ pressed }) => [styles.pill, firstLine?.row, pressed && whilePressed.content]}
    >
      <FirstLineSlot style={firstLine?.slot}>
        <Icon name="time-outline" size={16} color={tones.warn.fg} />
      </FirstLineSlot>
      <View style={firstLine ? styles.lines : styles.line}>
        <Text numberOfLines={lines} style={[styles.token, firstLine?.label]}>
          {token}
        </Text>
        <Text style={styles.tag}>Pending</Text>
      </View>
    </Pressable>
  );
}

/**
 * The pill has a minimum height rather than a fixed one, so it can grow with wrapped text.
 * `flexShrink` with `minWidth: 0` lets a long token give way instead of pushing the tag out of the
 * pill.
 */
const styles = themedStyles(() => ({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    minHeight: HEIGHT,
    maxWidth: '100%',
    paddingHorizontal: space.md,
    borderWidth: BORDER,
    borderStyle: 'dashed',
    borderColor: tones.warn.fg,
    // A pill. Fully round corners would cut into the token once it wraps.
    borderRadius: HEIGHT / 2,
    backgroundColor: tones.warn.bg,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs, flexShrink: 1, minWidth: 0 },
  lines: { flexShrink: 1, minWidth: 0 },
  token: { flexShrink: 1, minWidth: 0, fontSize: 14, fontWeight: '500', color: colors.ink },
  tag: { fontSize: 13, fontWeight: '600', color: tones.warn.fg },
}));
