import { useEffect, useState } from 'react';
import { Pressable, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { Text } from '@/platform/text';
import { haptic } from '../feedback/haptic';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { hit, hitSlopFor, radius, space } from '../theme/tokens';
import { useLargeText, useTitleLines } from '../theme/use-text-scale';

const PADDING = space.xs;
const OPTION_HEIGHT = hit.min - 2 * PADDING;
const TEXT = 14;
/** In font sizes, of a letter in an ordinary word. */
const LETTER_WIDTH = 0.6;
/** Below this, large text would hardly be larger than standard text: the options stack instead. */
const LEAST_GROWTH = 1.25;
/** Quick, and without swinging past the option. */
const SPRING = { mass: 1, stiffness: 512, damping: 45, overshootClamping: true };

export type ChoiceOption<Value extends string | number = string> = {
  readonly value: Value;
  readonly label: string;
};

type Props<Value extends string | number> = {
  options: readonly ChoiceOption<Value>[];
  value: Value | null | undefined;
  onChange: (value: Value) => void;
  /** Names the control as a whole. */
  accessibilityLabel: string;
  disabled?: boolean;
};

/** How far the labels may grow before the longest word no longer fits its option. */
function mostScale(options: readonly ChoiceOption<string | number>[], room: number): number {
  const words = options.flatMap(({ label }) => label.split(' '));
  const letters = Math.max(...words.map((word) => word.length));
  return Math.max(1, room / (letters * LETTER_WIDTH * TEXT));
}

/** One of a few options, under a thumb that slides to it. */
export function Segmented<Value extends string | number>({
  options,
  value,
  onChange,
  accessibilityLabel,
  disabled = false,
}: Props<Value>) {
  const still = useReducedMotion();
  const lines = useTitleLines(2);
  const [width, setWidth] = useState(0);
  // Without a chosen option the thumb rests under the first one.
  const index = Math.max(
    0,
    options.findIndex((option) => option.value === value),
  );
  const place = useSharedValue(index);

  useEffect(() => {
    place.set(still ? index : withSpring(index, SPRING));
  }, [index, place, still]);

  const thumbWidth = (width - 2 * PADDING) / options.length;
  const isLarge = useLargeText();
  // Large letters need the room more than they need a margin.
  const paddingHorizontal = isLarge ? space.xs : space.sm;
  const limit = mostScale(options, thumbWidth - 2 * paddingHorizontal);
  const isStacked = isLarge && width > 0 && limit < LEAST_GROWTH;
  const shifted = useAnimatedStyle(() => ({
    transform: [{ translateX: place.get() * thumbWidth }],
  }));

  const choose = (chosen: Value) => {
    if (chosen === value) return;
    haptic('selection');
    onChange(chosen);
  };

  return (
    <View
      accessibilityRole="tablist"
      accessibilityLabel={accessibilityLabel}
      aria-disabled={disabled || undefined}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.track, isStacked && styles.stack, disabled && styles.disabled]}
    >
      {width > 0 && !isStacked ? (
        <Animated.View style={[styles.thumb, { width: thumbWidth }, shifted]} />
      ) : null}
      {options.map((option) => {
        const selected = option.value === value;
        // A single word has nowhere to break: where it is too long, it gets smaller instead.
        const labelLines = isStacked || option.label.includes(' ') ? lines : 1;
        return (
          <Pressable
            key={option.value}
            accessibilityRole="tab"
            aria-selected={selected}
            disabled={disabled}
            hitSlop={hitSlopFor(OPTION_HEIGHT)}
            onPress={() => choose(option.value)}
            style={[
              styles.option,
              { paddingHorizontal },
              isStacked ? [styles.line, selected && styles.chosen] : styles.share,
            ]}
          >
            <Text
              adjustsFontSizeToFit={labelLines === 1}
              maxFontSizeMultiplier={isStacked ? undefined : limit}
              numberOfLines={labelLines}
              style={[styles.label, selected && styles.selected]}
            >
              {option.label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = themedStyles(() => {
  const chosen = { borderRadius: radius.sm, backgroundColor: colors.raised };
  return {
    track: {
      flexDirection: 'row',
      padding: PADDING,
      borderRadius: radius.md,
      backgroundColor: colors.border,
    },
    stack: { flexDirection: 'column' },
    disabled: { opacity: 0.45 },
    thumb: {
      ...chosen,
      position: 'absolute',
      top: PADDING,
      bottom: PADDING,
      left: PADDING,
      shadowColor: colors.shadow,
      shadowOpacity: 0.08,
      shadowRadius: 2,
      shadowOffset: { width: 0, height: 1 },
      pointerEvents: 'none',
    },
    chosen,
    option: {
      minHeight: OPTION_HEIGHT,
      alignItems: 'center',
      justifyContent: 'center',
    },
    share: { flex: 1 },
    line: { minHeight: hit.min },
    label: {
      width: '100%',
      fontSize: TEXT,
      fontWeight: '600',
      textAlign: 'center',
      color: colors.muted,
    },
    selected: { color: colors.ink },
  };
});
