import { Pressable } from 'react-native';
import { Text } from '@/platform/text';
import { FirstLineSlot, Icon } from '../components';
import {
  colors,
  hitSlopFor,
  pressed as whilePressed,
  radius,
  space,
  themedStyles,
  tones,
  useFirstLineLayout,
  useTitleLines,
} from '../theme';

const HEIGHT = 40;
const BORDER = 1;

/** A token that waits to be confirmed elsewhere. */
export function PendingToken({ token, onPress }: { token: string; onPress: () => void }) {
  const lines = useTitleLines(1);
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
      <Text numberOfLines={lines} style={[styles.token, firstLine?.label]}>
        {token}
      </Text>
      <FirstLineSlot style={firstLine?.slot}>
        <Text style={styles.tag}>Pending</Text>
      </FirstLineSlot>
    </Pressable>
  );
}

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
    borderRadius: radius.pill,
    backgroundColor: tones.warn.bg,
  },
  token: { flexShrink: 1, minWidth: 0, fontSize: 14, fontWeight: '500', color: colors.ink },
  tag: { fontSize: 13, fontWeight: '600', color: tones.warn.fg },
}));
