import { useEffect, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import { motion } from '../theme/tokens';

type Props = {
  /** From 0 to 1; what lies outside counts as the nearer end. */
  progress: number;
  accessibilityLabel: string;
  size?: number;
  strokeWidth?: number;
  color?: string;
  trackColor?: string;
  /** Stands in the middle of the ring. */
  children?: ReactNode;
};

export function ProgressRing({
  progress,
  accessibilityLabel,
  size = 64,
  strokeWidth = 6,
  color = colors.success,
  trackColor = colors.border,
  children,
}: Props) {
  const still = useReducedMotion();
  // Also 0 for no number at all, which is what 0 of 0 comes to.
  const share = progress > 0 ? Math.min(progress, 1) : 0;
  const target = share * 360;
  const angle = useSharedValue(target);

  useEffect(() => {
    const timing = { duration: motion.count, easing: Easing.out(Easing.cubic) };
    angle.set(still ? target : withTiming(target, timing));
  }, [angle, still, target]);

  const circle = { width: size, height: size, borderRadius: size / 2, borderWidth: strokeWidth };
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      aria-label={accessibilityLabel}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      style={[styles.ring, { width: size, height: size }]}
    >
      <View style={[styles.layer, circle, { borderColor: trackColor }]} />
      <HalfArc side="right" angle={angle} circle={circle} color={color} />
      <HalfArc side="left" angle={angle} circle={circle} color={color} />
      {children}
    </View>
  );
}

type HalfArcProps = {
  side: 'left' | 'right';
  angle: SharedValue<number>;
  circle: { width: number; height: number; borderRadius: number; borderWidth: number };
  color: string;
};

/**
 * One half of the ring: a window on a circle whose border is coloured half the way round. Turning
 * the circle brings that half into the window, from the top for the right half, from the bottom
 * for the left one.
 */
function HalfArc({ side, angle, circle, color }: HalfArcProps) {
  const isRight = side === 'right';
  const half = circle.width / 2;

  const shown = useAnimatedStyle(() => ({ opacity: angle.get() > (isRight ? 0 : 180) ? 1 : 0 }));
  const turned = useAnimatedStyle(() => {
    const degrees = isRight
      ? -135 + Math.min(angle.get(), 180)
      : 45 + Math.max(0, angle.get() - 180);
    return { transform: [{ rotate: `${degrees}deg` }] };
  });

  const window = { left: isRight ? half : 0, width: half, height: circle.height };
  return (
    <Animated.View style={[styles.window, window, shown]}>
      <Animated.View
        style={[
          styles.layer,
          styles.halfCircle,
          circle,
          { left: isRight ? -half : 0, borderTopColor: color, borderRightColor: color },
          turned,
        ]}
      />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  ring: { alignItems: 'center', justifyContent: 'center' },
  layer: { position: 'absolute', top: 0, left: 0 },
  window: { position: 'absolute', top: 0, overflow: 'hidden' },
  halfCircle: { borderColor: 'transparent' },
});
