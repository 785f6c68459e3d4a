import { useEffect, useRef, useState } from 'react';
import { Animated, Pressable, View } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { accessibility } from '@/platform/accessibility';
import { NATIVE_DRIVER } from '@/platform/native-driver';
import { Text } from '@/platform/text';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import { shadow } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { hit, motion, radius, space } from '../theme/tokens';
import { useLargeText, useTitleLines } from '../theme/use-text-scale';
import { hideToast, type Toast, type ToastAction } from './toast';

/** The way of a toast: it comes from above its place, and leaves downwards. */
const ABOVE = 0;
const THERE = 1;
const BELOW = 2;
const FADE = { inputRange: [ABOVE, THERE, BELOW], outputRange: [0, 1, 0] };
const DROP = { inputRange: [ABOVE, THERE, BELOW], outputRange: [-25, 0, 25] };

type Props = {
  toast: Toast;
  /** Another toast may take the place of one that leaves. */
  isLeaving: boolean;
  onGone: (toast: Toast) => void;
};

export function ToastCard({ toast, isLeaving, onGone }: Props) {
  const still = useReducedMotion();
  const [way] = useState(() => new Animated.Value(ABOVE));
  useEffect(() => {
    const duration = isLeaving ? motion.exit : motion.base;
    const run = Animated.timing(way, {
      toValue: isLeaving ? BELOW : THERE,
      duration: still ? 0 : duration,
      useNativeDriver: NATIVE_DRIVER,
    });
    run.start(({ finished }) => {
      if (finished && isLeaving) onGone(toast);
    });
    return run.stop;
  }, [isLeaving, onGone, still, toast, way]);

  // The end tells most: the date of a shift, or where to find a receipt from now on.
  const lines = useTitleLines(4);
  // Beside a large button, the text would have room for half a word.
  const isStacked = useLargeText() && toast.action !== undefined;
  return (
    <Animated.View
      style={[
        styles.toast,
        isStacked && styles.stacked,
        isLeaving && styles.leaving,
        !toast.action && styles.plain,
        { opacity: way.interpolate(FADE), transform: [{ translateY: way.interpolate(DROP) }] },
      ]}
    >
      <View style={isStacked ? styles.messageAbove : styles.message}>
        <Text style={styles.text} numberOfLines={lines} accessibilityRole="alert">
          {keepDots(toast.message)}
        </Text>
      </View>
      {toast.action ? <ActionButton toast={toast} action={toast.action} /> : null}
    </Animated.View>
  );
}

function ActionButton({ toast, action }: { toast: Toast; action: ToastAction }) {
  // The toast can still be touched while it fades out, and "Undo" must not run twice.
  const [used, setUsed] = useState(false);
  const button = useRef<View>(null);
  useEffect(
    () => (used || !button.current ? undefined : accessibility.leadToToast(button.current)),
    [used],
  );

  const press = () => {
    setUsed(true);
    hideToast(toast.id);
    action.onPress();
  };

  return (
    <Pressable
      ref={button}
      accessibilityRole="button"
      accessibilityLabel={`${action.label}: ${toast.message}`}
      disabled={used}
      hitSlop={space.sm}
      onPress={press}
      style={({ pressed }) => [styles.action, pressed && styles.actionPressed]}
    >
      <Text style={styles.actionLabel}>{action.label}</Text>
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  toast: {
    width: '100%',
    maxWidth: 480,
    minHeight: hit.min + space.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingLeft: space.lg,
    paddingRight: space.xs,
    borderRadius: radius.md,
    backgroundColor: colors.ink,
    ...shadow.raised,
  },
  stacked: { flexDirection: 'column', alignItems: 'flex-end', gap: 0, paddingBottom: space.xs },
  leaving: { position: 'absolute', bottom: 0, pointerEvents: 'none' },
  /** There is nothing to press in it, and there may be beneath it. */
  plain: { pointerEvents: 'none' },
  message: { flex: 1, paddingVertical: space.md },
  messageAbove: { width: '100%', paddingTop: space.md, paddingRight: space.md },
  text: { fontSize: 15, color: colors.onPrimary },
  action: {
    minWidth: hit.min,
    minHeight: hit.min,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.md,
    borderRadius: radius.sm,
  },
  actionPressed: { backgroundColor: colors.rippleOnPrimary },
  actionLabel: { fontSize: 15, fontWeight: '700', color: colors.primarySoft },
}));
