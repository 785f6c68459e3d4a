import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { space } from '../theme/tokens';
import { useOverlaysHidden } from './overlays';
import { useToastSlot } from './toast';
import { ToastCard } from './toast-card';

/** Clears the tab bar and the buttons that screens keep at their bottom. */
const ABOVE_BOTTOM = 72;

/** Draws the toast that `showToast` has put up. The root layout places it once. */
export function ToastHost() {
  const toast = useToastSlot((slot) => slot.toast);
  const hidden = useOverlaysHidden();
  const { bottom } = useSafeAreaInsets();

  return (
    <View style={[styles.layer, { bottom: bottom + ABOVE_BOTTOM }, hidden && styles.hidden]}>
      {toast ? <ToastCard key={toast.id} toast={toast} /> : null}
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
