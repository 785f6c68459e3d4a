import { useState } from 'react';
import { StyleSheet, View, type StyleProp, type TextStyle } from 'react-native';
import { DIGIT_WIDTH, Text, useFontScale } from '@/platform/text';
import { formatNumberFrame, type NumberFormat } from '../format/number-frame';
import { useReducedMotion } from '../theme/accessibility-settings';
import { RunningNumber } from './running-number';

/** How wide a figure gets at most, in font sizes: signs take half the room of a digit. */
export function widthInEms(figure: string): number {
  const digits = figure.replace(/[^\d$]/g, '').length;
  return (DIGIT_WIDTH * (digits + figure.length)) / 2;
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
 * the layout and the screen reader; while it runs, another one lies over it.
 */
export function AnimatedNumber({
  value,
  format = 'count',
  style,
  numberOfLines,
  adjustsFontSizeToFit,
}: Props) {
  const still = useReducedMotion();
  const [settled, setSettled] = useState(value);
  const [room, setRoom] = useState(0);
  const fontSize = (StyleSheet.flatten(style)?.fontSize ?? 14) * useFontScale();

  const text = formatNumberFrame(format, value);
  // A text that shrinks to fit can't be matched by the running one, whose digits would be cut off.
  const widest = Math.max(widthInEms(text), widthInEms(formatNumberFrame(format, settled)));
  const fits = !adjustsFontSizeToFit || widest * fontSize <= room;
  const isRunning = settled !== value && !still && fits;
  if (settled !== value && !isRunning) setSettled(value);
  return (
    <View onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}>
      <Text
        accessibilityLabel={text}
        adjustsFontSizeToFit={adjustsFontSizeToFit}
        numberOfLines={numberOfLines}
        style={[style, styles.figure, isRunning && styles.invisible]}
      >
        {text}
      </Text>
      {isRunning ? (
        <RunningNumber
          from={settled}
          to={value}
          format={format}
          onSettled={setSettled}
          style={[style, styles.figure]}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  figure: { fontVariant: ['tabular-nums'] },
  invisible: { opacity: 0 },
});
