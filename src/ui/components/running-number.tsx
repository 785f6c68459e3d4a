/*
 * Counts from one figure to another and reports when it gets there. An animated value runs outside
 * React; a listener copies it into state, and each copy is drawn through the number format. The
 * text is hidden from screen readers and lies over its parent, letting touches through.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, type StyleProp, type TextStyle } from 'react-native';
import { Text } from '@/platform/text';
import { formatNumberFrame, type NumberFormat } from '../format/number-frame';
import { motion } from '../theme/tokens';

type Props = {
  from: number;
  /** Another figure turns the run towards it. */
  to: number;
  format: NumberFormat;
  onSettled: (figure: number) => void;
  style: StyleProp<TextStyle>;
};

/** The digits while they run. */
export function RunningNumber({ from, to, format, onSettled, style }: Props) {
  // `from` counts at mount only. Later runs start wherever the value stands: if `to` changes to 20
  // while 60 is showing, it runs from 60 to 20.
  const [running] = useState(() => new Animated.Value(from));
  const [figure, setFigure] = useState(from);

  useEffect(() => {
    const listener = running.addListener(({ value }) => setFigure(value));
    return () => running.removeListener(listener);
  }, [running]);

  useEffect(() => {
    const run = Animated.timing(running, {
      toValue: to,
      duration: motion.count,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: false,
    });
    // A newer figure cuts this run short and settles by itself.
    run.start(({ finished }) => {
      if (finished) onSettled(to);
    });
    // `onSettled` has to keep its identity between renders, or each new one would stop the run and
    // start it over at full duration.
    return run.stop;
  }, [onSettled, running, to]);

  return (
    <Text
      aria-hidden
      ellipsizeMode="clip"
      importantForAccessibility="no-hide-descendants"
      numberOfLines={1}
      style={[style, styles.over]}
    >
      {formatNumberFrame(format, figure)}
    </Text>
  );
}

const styles = StyleSheet.create({
  over: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
});
