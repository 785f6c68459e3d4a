import { useEffect, useState } from 'react';
import { StyleSheet, View, type StyleProp, type TextStyle } from 'react-native';
import Animated, {
  Easing,
  useAnimatedProps,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { Text, TextInput, useFontScale } from '@/platform/text';
import { formatNumberFrame, type NumberFormat } from '../format/number-frame';
import { useReducedMotion } from '../theme/accessibility-settings';
import { motion } from '../theme/tokens';

const AnimatedTextInput = Animated.createAnimatedComponent(TextInput);

/** How wide a figure gets at most, in font sizes: signs take half the room of a digit. */
function widthInEms(figure: string): number {
  const digits = figure.replace(/[^\d$]/g, '').length;
  return 0.7 * digits + 0.35 * (figure.length - digits);
}

type Props = {
  value: number;
  format?: NumberFormat;
  style?: StyleProp<TextStyle>;
  numberOfLines?: number;
  adjustsFontSizeToFit?: boolean;
};

/**
 * A figure that runs from its old to its new value. The final figure is there from the start, for
 * the layout and the screen reader; while it runs, a text box that the display thread can write
 * into lies over it.
 */
export function AnimatedNumber({
  value,
  format = 'count',
  style,
  numberOfLines,
  adjustsFontSizeToFit,
}: Props) {
  const still = useReducedMotion();
  const running = useSharedValue(value);
  const [settled, setSettled] = useState(value);
  const [room, setRoom] = useState(0);
  const fontSize = (StyleSheet.flatten(style)?.fontSize ?? 14) * useFontScale();

  useEffect(() => {
    if (still) {
      running.set(value);
      return;
    }
    const timing = { duration: motion.count, easing: Easing.out(Easing.cubic) };
    running.set(
      withTiming(value, timing, (finished) => {
        // A newer value cuts this run short and settles by itself.
        if (finished) scheduleOnRN(setSettled, value);
      }),
    );
  }, [running, still, value]);

  const frame = useAnimatedProps(() => {
    const text = formatNumberFrame(format, running.get());
    return { text, defaultValue: text };
  });

  const text = formatNumberFrame(format, value);
  const settledText = formatNumberFrame(format, settled);
  // A text that shrinks to fit can't be matched by the text box, which would cut its digits off.
  const widest = Math.max(widthInEms(text), widthInEms(settledText)) * fontSize;
  const fits = !adjustsFontSizeToFit || widest <= room;
  const animating = !still && settled !== value && fits;
  return (
    <View onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}>
      <Text
        accessibilityLabel={text}
        adjustsFontSizeToFit={adjustsFontSizeToFit}
        numberOfLines={numberOfLines}
        style={[style, styles.figure, animating && styles.invisible]}
      >
        {text}
      </Text>
      {animating ? (
        <AnimatedTextInput
          animatedProps={frame}
          aria-hidden
          defaultValue={settledText}
          editable={false}
          focusable={false}
          importantForAccessibility="no-hide-descendants"
          style={[style, styles.figure, styles.over]}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  figure: { fontVariant: ['tabular-nums'] },
  invisible: { opacity: 0 },
  over: { ...StyleSheet.absoluteFill, margin: 0, padding: 0, pointerEvents: 'none' },
});
