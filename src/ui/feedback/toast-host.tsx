import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useKeyboardEvents } from '../components/use-keyboard-events';
import { space } from '../theme/tokens';
import { useOverlaysHidden } from './overlays';
import { useToastSlot, type Toast } from './toast';
import { ToastCard } from './toast-card';
import { useToastFloor } from './toast-floor';

/** Clears the tab bar, at the least. */
const ABOVE_BOTTOM = 72;

/** Draws the toast that `showToast` has put up. The root layout places it once. */
export function ToastHost() {
  const toast = useToastSlot((slot) => slot.toast);
  const [shown, setShown] = useState<readonly Toast[]>([]);
  if (toast && !shown.includes(toast)) setShown([...shown, toast]);
  const remove = useCallback(
    (gone: Toast) => setShown((toasts) => toasts.filter((each) => each !== gone)),
    [],
  );
  const hidden = useOverlaysHidden();
  const { bottom } = useSafeAreaInsets();
  const [covered, setCovered] = useState(0);
  useKeyboardEvents({
    onShow: ({ height }) => setCovered(height),
    onHide: () => setCovered(0),
  });
  // The keyboard lies over the window, and nobody could press an "Undo" behind it.
  const edge = Math.max(bottom, covered);
  const place = Math.max(edge + ABOVE_BOTTOM, useToastFloor() + space.sm);

  return (
    <View style={[styles.layer, { bottom: place }, hidden && styles.hidden]}>
      {shown.map((each) => (
        <ToastCard key={each.id} toast={each} isLeaving={each !== toast} onGone={remove} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: space.lg,
    right: space.lg,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  hidden: { display: 'none' },
});
