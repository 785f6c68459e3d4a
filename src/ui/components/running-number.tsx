import { useEffect } from 'react';
import { StyleSheet, type StyleProp, type TextStyle } from 'react-native';
import Animated, {
  Easing,
  useAnimatedProps,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { TextInput } from '@/platform/text';
import { formatNumberFrame, type NumberFormat } from '../format/number-frame';
import { motion } from '../theme/tokens';

const AnimatedTextInput = Animated.createAnimatedComponent(TextInput);

type Props = {
  from: number;
  /** Another figure turns the run towards it. */
  to: number;
  format: NumberFormat;
  onSettled: (figure: number) => void;
  style: StyleProp<TextStyle>;
};

/** The digits while they run, in a text box, which the display thread can write into. */
export function RunningNumber({ from, to, format, onSettled, style }: Props) {
  const running = useSharedValue(from);

  useEffect(() => {
    const timing = { duration: motion.count, easing: Easing.out(Easing.cubic) };
    running.set(
      withTiming(to, timing, (finished) => {
        // A newer figure cuts this run short and settles by itself.
        if (finished) scheduleOnRN(onSettled, to);
      }),
    );
  }, [onSettled, running, to]);

  const frame = useAnimatedProps(() => {
    const text = formatNumberFrame(format, running.get());
    return { text, defaultValue: text };
  });
  return (
    <AnimatedTextInput
      animatedProps={frame}
      aria-hidden
      defaultValue={formatNumberFrame(format, from)}
      editable={false}
      focusable={false}
      importantForAccessibility="no-hide-descendants"
      style={[style, styles.over]}
    />
  );
}

const styles = StyleSheet.create({
  over: { ...StyleSheet.absoluteFill, margin: 0, padding: 0, pointerEvents: 'none' },
});
