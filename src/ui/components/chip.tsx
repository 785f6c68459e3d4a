/*
 * Draws a pill that is either a button or an option to choose, with optional icons and a count
 * beside its label. The role decides how a press is handled and which aria states are set, while
 * `selected` decides the colours. The label's measured height feeds back into the layout: once it
 * wraps, the slots beside it are styled to stay level with its first line.
 */
import { useState } from 'react';
import { Pressable, View, type LayoutChangeEvent } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { Text, useFontScale } from '@/platform/text';
import { haptic } from '../feedback/haptic';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { themedStyles } from '../theme/themed-styles';
import { hit, hitSlopFor, radius, space } from '../theme/tokens';
import { tones } from '../theme/tones';
import { useFirstLineLayout } from '../theme/use-text-scale';
import { FirstLineSlot } from './first-line-slot';
import { Icon } from './icon';

const TEXT = 14;
const GLYPH = 16;
const BORDER = 1;
/** In font sizes: one line of any font is lower than this, two lines are higher. */
const ONE_LINE = 1.8;

type Props = {
  label: string;
  /** Makes the chip an option that is chosen or not, instead of a button. */
  selected?: boolean;
  onPress?: () => void;
  /**
   * Left out, it is `radio` when `selected` is given, even as false, and `button` when `selected`
   * is undefined.
   */
  role?: 'radio' | 'checkbox' | 'button';
  icon?: IconName;
  trailingIcon?: IconName;
  /** For a button that opens something. */
  expanded?: boolean;
  /**
   * Zero is shown as well; only undefined leaves the count out.
   */
  count?: number;
  /** Read out instead of the label. */
  accessibilityLabel?: string;
};

export function Chip({
  label,
  selected,
  onPress,
  role = selected === undefined ? 'button' : 'radio',
  icon,
  trailingIcon,
  expanded,
  count,
  accessibilityLabel,
}: Props) {
  const fontScale = useFontScale();
  const [wraps, setWraps] = useState(false);
  // The height passed on is the room inside the chip, its least height less the border above and
  // below. The hook runs on every render, though its result is used only while the label wraps.
  const firstLineLayout = useFirstLineLayout(TEXT, hit.min - 2 * BORDER);
  const firstLine = wraps ? firstLineLayout : undefined;

  const isOption = role !== 'button';
  // Needed only with a count, which is then read after the name, as in "Open, 3". Without a count
  // or a label of its own, the chip leaves the reading to its text.
  const spoken = accessibilityLabel ?? label;
  const content = selected ? colors.onPrimary : colors.ink;
  // A checked checkbox swaps its icon for the checkmark. A selected radio keeps its icon and shows
  // the choice by colour.
  const leading = selected && role === 'checkbox' ? 'checkmark' : icon;

  // Options call `onPress` directly instead of through `useTap`, and give a selection haptic
  // first. The button role plays none here.
  const choose = () => {
    haptic('selection');
    onPress?.();
  };
  // What it has removed or added moves the next chip under the finger.
  const press = useTap(() => onPress?.());
  // At font scale 1 the limit is 1.8 * 14 = 25.2, so a label 18 high counts as one line and one 36
  // high as wrapped. The font scale is a factor because larger text would otherwise pass the limit
  // on a single line.
  const noteLines = ({ nativeEvent }: LayoutChangeEvent) =>
    setWraps(nativeEvent.layout.height > ONE_LINE * TEXT * fontScale);

  return (
    <Pressable
      accessibilityRole={role}
      accessibilityLabel={count === undefined ? accessibilityLabel : `${spoken}, ${count}`}
      aria-checked={isOption ? selected === true : undefined}
      aria-expanded={isOption ? undefined : expanded}
      aria-selected={isOption ? undefined : selected}
      hitSlop={hitSlopFor(hit.min)}
      onPress={isOption ? choose : press}
      style={({ pressed }) => [
        styles.chip,
        selected && styles.selected,
        pressed && (selected ? styles.selectedPressed : styles.pressed),
        firstLine?.row,
      ]}
    >
      <FirstLineSlot style={firstLine?.slot}>
        {leading ? (
          <Icon name={leading} size={GLYPH} color={selected ? colors.onPrimary : colors.primary} />
        ) : null}
      </FirstLineSlot>
      <Text onLayout={noteLines} style={[styles.label, { color: content }, firstLine?.label]}>
        {keepDots(label)}
      </Text>
      <FirstLineSlot style={firstLine?.slot}>
        {count === undefined ? null : <Count count={count} onSelected={selected} />}
      </FirstLineSlot>
      <FirstLineSlot style={firstLine?.slot}>
        {trailingIcon ? <Icon name={trailingIcon} size={GLYPH} color={content} /> : null}
      </FirstLineSlot>
    </Pressable>
  );
}

/**
 * On a selected chip the colours are reversed, as a badge in the chip's own primary colour would
 * not stand out. Otherwise zero is neutral and other counts are primary.
 */
function Count({ count, onSelected }: { count: number; onSelected?: boolean }) {
  const tone = count === 0 ? tones.neutral : tones.primary;
  const { fg, bg } = onSelected ? { fg: colors.primary, bg: colors.onPrimary } : tone;
  return (
    <View style={[styles.count, { backgroundColor: bg }]}>
      <Text style={[styles.countText, { color: fg }]}>{count}</Text>
    </View>
  );
}

const styles = themedStyles(() => ({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    minHeight: hit.min,
    minWidth: hit.min,
    maxWidth: '100%',
    paddingHorizontal: space.md,
    borderWidth: BORDER,
    // A pill. Fully round corners would cut into what stands in them once the label wraps.
    borderRadius: hit.min / 2,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  selected: { borderColor: colors.primary, backgroundColor: colors.primary },
  pressed: { backgroundColor: colors.primarySoft },
  selectedPressed: { opacity: 0.85 },
  label: { flexShrink: 1, minWidth: 0, fontSize: TEXT, fontWeight: '500' },
  count: {
    minWidth: 20,
    alignItems: 'center',
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: radius.pill,
  },
  countText: { fontSize: 13, fontWeight: '600', fontVariant: ['tabular-nums'] },
}));
