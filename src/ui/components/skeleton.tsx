import { createContext, use, useEffect, useState, type ReactNode } from 'react';
import {
  StyleSheet,
  View,
  type DimensionValue,
  type StyleProp,
  type ViewStyle,
} from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { radius as radii } from '../theme/tokens';

const SWEEP_MS = 1_400;
const STRIP_WIDTH = 10;
/** The strips of the highlight band from left to right: it fades in and out at its edges. */
const STRIP_OPACITIES = [0.08, 0.2, 0.35, 0.45, 0.35, 0.2, 0.08] as const;
const BAND_WIDTH = STRIP_WIDTH * STRIP_OPACITIES.length;

/** How far the sweep of the group has come, from 0 to 1; null where nothing sweeps. */
const Sweep = createContext<SharedValue<number> | null>(null);

type GroupProps = { label?: string; style?: StyleProp<ViewStyle>; children?: ReactNode };

/** Stands in for content that loads: one thing to the screen reader, one sweep for all blocks. */
export function SkeletonGroup({ label = 'Loading', style, children }: GroupProps) {
  const still = useReducedMotion();
  const sweep = useSharedValue(0);

  useEffect(() => {
    if (still) return;
    const pass = withTiming(1, { duration: SWEEP_MS, easing: Easing.inOut(Easing.quad) });
    sweep.set(withRepeat(pass, -1));
    return () => {
      cancelAnimation(sweep);
      sweep.set(0);
    };
  }, [still, sweep]);

  return (
    <View accessible accessibilityRole="progressbar" aria-busy aria-label={label} style={style}>
      <Sweep value={still ? null : sweep}>{children}</Sweep>
    </View>
  );
}

type SkeletonProps = {
  width?: DimensionValue;
  height: number;
  radius?: number;
  style?: StyleProp<ViewStyle>;
};

/** One block in the place of a text or a picture. */
export function Skeleton({ width = '100%', height, radius = radii.sm, style }: SkeletonProps) {
  const sweep = use(Sweep);
  const [measured, setMeasured] = useState(0);
  return (
    <View
      onLayout={({ nativeEvent }) => setMeasured(nativeEvent.layout.width)}
      style={[styles.block, { width, height, borderRadius: radius }, style]}
    >
      {sweep && measured > 0 ? <Band sweep={sweep} width={measured} /> : null}
    </View>
  );
}

function Band({ sweep, width }: { sweep: SharedValue<number>; width: number }) {
  const place = useAnimatedStyle(() => ({
    transform: [{ translateX: -BAND_WIDTH + sweep.get() * (width + BAND_WIDTH) }],
  }));
  return (
    <Animated.View style={[styles.band, place]}>
      {STRIP_OPACITIES.map((opacity, index) => (
        <View key={index} style={[styles.strip, { opacity }]} />
      ))}
    </Animated.View>
  );
}

const styles = themedStyles(() => ({
  block: { overflow: 'hidden', backgroundColor: colors.border },
  band: { ...StyleSheet.absoluteFill, right: 'auto', width: BAND_WIDTH, flexDirection: 'row' },
  strip: { width: STRIP_WIDTH, backgroundColor: colors.surface },
}));
