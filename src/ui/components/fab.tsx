/*
 * Draws a round button floating over a list, which slides down out of the way while `hidden` is
 * set and shrinks slightly under a finger. Two shared values drive this: `away` follows `hidden`
 * through an effect, and `scale` follows the press events. One animated style joins them into a
 * transform, so neither movement needs a render for each frame.
 */
import { useEffect } from 'react';
import { Pressable } from 'react-native';
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { haptic } from '../feedback/haptic';
import { ToastFloor } from '../feedback/toast-floor';
import { useTap } from '../navigation/use-tap';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { shadow } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { motion, space } from '../theme/tokens';
import { Icon } from './icon';
import { FAB_SIZE, useFabBottom, useFabClearance } from './use-fab-clearance';

const PRESSED_SCALE = 0.92;
/** Quick, with a little swing. */
const SPRING = { mass: 1, stiffness: 937, damping: 42 };

type Props = {
  icon: IconName;
  onPress: () => void;
  label: string;
  /** From `useFabHideOnScroll`. */
  hidden?: boolean;
};

/** The floating button of a list that adds a record. */
export function Fab({ icon, onPress, label, hidden = false }: Props) {
  const still = useReducedMotion();
  const bottom = useFabBottom();
  const clearance = useFabClearance();
  // 0 is in place and 1 is moved away. Starting from `hidden` spares a button that mounts hidden
  // the slide out.
  const away = useSharedValue(hidden ? 1 : 0);
  const scale = useSharedValue(1);

  // With reduced motion the duration is 0: the button still has to go away, but jumps there.
  useEffect(() => {
    away.set(withTiming(hidden ? 1 : 0, { duration: still ? 0 : motion.fast }));
  }, [away, hidden, still]);

  // With reduced motion a press leaves the size alone, and the opacity of the pressed style
  // remains as feedback.
  const scaleTo = (target: number) => {
    if (!still) scale.set(withSpring(target, SPRING));
  };
  const press = useTap(() => {
    haptic('tap');
    onPress();
  });

  // Halfway, with `away` at 0.5 and a clearance of 80, the button stands 40 lower. The move comes
  // before the scale, so a pressed button's distance isn't shrunk.
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateY: away.get() * clearance }, { scale: scale.get() }],
  }));
  return (
    <Animated.View
      aria-hidden={hidden}
      style={[styles.fab, { bottom, pointerEvents: hidden ? 'none' : 'auto' }, moved]}
    >
      <ToastFloor above={bottom} />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={label}
        android_ripple={{ color: colors.rippleOnPrimary, borderless: true, radius: FAB_SIZE / 2 }}
        disabled={hidden}
        onPress={press}
        onPressIn={() => scaleTo(PRESSED_SCALE)}
        onPressOut={() => scaleTo(1)}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      >
        <Icon name={icon} size={28} color={colors.onPrimary} />
      </Pressable>
    </Animated.View>
  );
}

const styles = themedStyles(() => ({
  fab: {
    position: 'absolute',
    right: space.lg,
    width: FAB_SIZE,
    height: FAB_SIZE,
    borderRadius: FAB_SIZE / 2,
    backgroundColor: colors.primary,
    ...shadow.raised,
  },
  button: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.8 },
}));
