import type { ReactNode } from 'react';
import { Modal, Pressable, ScrollView, View } from 'react-native';
import { GestureDetector, GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';
import { Text } from '@/platform/text';
import { useOverlaysHidden } from '../feedback/overlays';
import { TakesTaps, useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { column, radius, space } from '../theme/tokens';
import { ContainedRows } from './contained-rows';
import { keyboardFocusBoundary } from './keyboard-focus-boundary';
import type { Detent } from './sheet-detents';
import { useSheetPanel } from './use-sheet-panel';
import { useSheetWindow } from './use-sheet-window';

type Props = {
  visible: boolean;
  title: string;
  /** The user asks to close: the owner then sets `visible` to false. */
  onClose: () => void;
  /** Runs once the sheet has left the screen, for what opens another screen or window. */
  onDismiss?: () => void;
  /** The heights it can rest at. Without them it is as high as its content. */
  detents?: readonly Detent[];
  children?: ReactNode;
};

/**
 * A panel over the screen for a short task. The app lock takes its window down and back up: what
 * the content keeps in states of its own starts anew then, so typed text belongs to the owner.
 */
export function Sheet({ visible, title, onClose, onDismiss, detents = [], children }: Props) {
  const isHidden = useOverlaysHidden();
  const panel = useSheetPanel({ visible, detents, onClose });
  // The second tap of two that opened the sheet lands on the scrim.
  const closeByScrim = useTap(onClose);
  const { isUp, onShow } = useSheetWindow({
    visible,
    progress: panel.progress,
    enterTiming: panel.timing.snap,
    exitTiming: panel.timing.exit,
    onEnter: panel.reset,
    onDismiss,
  });

  return (
    <Modal
      transparent
      visible={isUp && !isHidden}
      animationType="none"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
      onShow={onShow}
    >
      <GestureHandlerRootView style={styles.fill}>
        <View ref={panel.windowRef} collapsable={false} style={styles.measure} />
        <Animated.View style={[styles.scrim, panel.scrimStyle]}>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`Close ${title}`}
            onPress={closeByScrim}
            style={styles.fill}
          />
        </Animated.View>
        <Animated.View
          aria-modal
          onLayout={panel.onPanelLayout}
          style={[styles.panel, panel.panelStyle]}
          {...keyboardFocusBoundary}
        >
          <GestureDetector gesture={panel.pan}>
            <View collapsable={false} style={styles.header}>
              <Grip
                label={`${panel.isLargest ? 'Shrink' : 'Expand'} ${title}`}
                onPress={panel.toggleDetent}
              />
              <Text accessibilityRole="header" style={type.h2}>
                {title}
              </Text>
            </View>
          </GestureDetector>
          <TakesTaps value={visible}>
            <ContainedRows value>
              {panel.hasDetents ? (
                <View style={styles.fill}>{children}</View>
              ) : (
                <ScrollView
                  bounces={false}
                  keyboardShouldPersistTaps="handled"
                  style={styles.scroll}
                  contentContainerStyle={styles.scrollContent}
                >
                  {children}
                </ScrollView>
              )}
            </ContainedRows>
          </TakesTaps>
        </Animated.View>
      </GestureHandlerRootView>
    </Modal>
  );
}

/** Where a finger takes hold of the sheet; a button only where there is another height to go to. */
function Grip({ label, onPress }: { label: string; onPress?: () => void }) {
  if (!onPress) {
    return (
      <View style={styles.grip}>
        <View style={styles.gripBar} />
      </View>
    );
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      hitSlop={space.md}
      onPress={onPress}
      style={styles.grip}
    >
      <View style={styles.gripBar} />
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  fill: { flex: 1 },
  measure: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  scrim: { position: 'absolute', inset: 0, backgroundColor: colors.scrim },
  panel: {
    ...column,
    position: 'absolute',
    gap: space.md,
    paddingHorizontal: space.lg,
    borderTopLeftRadius: radius.lg,
    borderTopRightRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  header: { gap: space.xs },
  grip: { alignItems: 'center', paddingVertical: space.sm },
  gripBar: { width: 40, height: 4, borderRadius: 2, backgroundColor: colors.border },
  // Over the panel's padding and back in, so that strips in it can scroll to the edges.
  scroll: { flexGrow: 0, flexShrink: 1, marginHorizontal: -space.lg },
  scrollContent: { gap: space.md, paddingHorizontal: space.lg },
}));
