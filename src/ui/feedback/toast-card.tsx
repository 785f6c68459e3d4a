import { useState } from 'react';
import { Pressable, View } from 'react-native';
import Animated, { FadeInUp, FadeOutDown } from 'react-native-reanimated';
import { Text } from '@/platform/text';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import { shadow } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { hit, motion, radius, space } from '../theme/tokens';
import { useTitleLines } from '../theme/use-text-scale';
import { hideToast, type Toast, type ToastAction } from './toast';

const APPEAR = FadeInUp.duration(motion.base);
const VANISH = FadeOutDown.duration(motion.exit);

export function ToastCard({ toast }: { toast: Toast }) {
  const still = useReducedMotion();
  // The end tells most: the date of a shift, or where to find a receipt from now on.
  const lines = useTitleLines(4);
  return (
    <Animated.View
      entering={still ? undefined : APPEAR}
      exiting={still ? undefined : VANISH}
      style={styles.toast}
    >
      <View style={styles.message}>
        <Text style={styles.text} numberOfLines={lines} accessibilityRole="alert">
          {toast.message}
        </Text>
      </View>
      {toast.action ? <ActionButton toast={toast} action={toast.action} /> : null}
    </Animated.View>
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
