import { useState } from 'react';
import { Pressable, View } from 'react-native';
import Animated, { FadeInUp, FadeOutDown } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import {
  colors,
  hit,
  motion,
  radius,
  shadow,
  space,
  themedStyles,
  useReducedMotion,
  useTitleLines,
} from '../theme';
import { useOverlaysHidden } from './overlays';
import { hideToast, useToastSlot, type Toast, type ToastAction } from './toast';

/** Clears the tab bar and the buttons that screens keep at their bottom. */
const ABOVE_BOTTOM = 72;

const APPEAR = FadeInUp.duration(motion.base);
const VANISH = FadeOutDown.duration(motion.exit);

/** Draws the toast that `showToast` has put up. The root layout places it once. */
export function ToastHost() {
  const toast = useToastSlot((slot) => slot.toast);
  const hidden = useOverlaysHidden();
  const still = useReducedMotion();
  const { bottom } = useSafeAreaInsets();

  return (
    <View style={[styles.layer, { bottom: bottom + ABOVE_BOTTOM }, hidden && styles.hidden]}>
      {toast ? (
        <Animated.View
          key={toast.id}
          entering={still ? undefined : APPEAR}
          exiting={still ? undefined : VANISH}
          style={styles.toast}
        >
          <ToastLine toast={toast} />
        </Animated.View>
      ) : null}
    </View>
  );
}

function ToastLine({ toast }: { toast: Toast }) {
  const lines = useTitleLines(2);
  return (
    <>
      <View style={styles.message}>
        <Text style={styles.text} numberOfLines={lines} accessibilityRole="alert">
          {toast.message}
        </Text>
      </View>
      {toast.action ? <ActionButton toast={toast} action={toast.action} /> : null}
    </>
  );
}

function ActionButton({ toast, action }: { toast: Toast; action: ToastAction }) {
  // The toast can still be touched while it fades out, and "Undo" must not run twice.
  const [used, setUsed] = useState(false);

  const press = () => {
    setUsed(true);
    hideToast(toast.id);
    action.onPress();
  };

  return (
    <Pressable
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
  layer: {
    position: 'absolute',
    left: space.lg,
    right: space.lg,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  hidden: { display: 'none' },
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
  message: { flex: 1, paddingVertical: space.md },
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
