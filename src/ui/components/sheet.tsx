import { useMemo, useRef, useState, type ReactNode } from 'react';
import { Modal, Pressable, ScrollView, View } from 'react-native';
import { Gesture, GestureDetector, GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { scheduleOnRN } from 'react-native-worklets';
import type { KeyboardFrame } from '@/platform/keyboard.types';
import { mouse } from '@/platform/mouse';
import { Text } from '@/platform/text';
import { useOverlaysHidden } from '../feedback';
import { colors, motion, radius, space, themedStyles, type, useReducedMotion } from '../theme';
import { ContainedRows } from './contained-rows';
import { keyboardFocusBoundary } from './keyboard-focus-boundary';
import { measureKeyboardOverlap } from './keyboard-overlap';
import {
  detentHeights,
  dismisses,
  draggedDown,
  draggedPanel,
  restingDetent,
  type Detent,
} from './sheet-detents';
import { useKeyboardEvents } from './use-keyboard-events';
import { useLatestCallback } from './use-latest-callback';
import { useSheetWindow } from './use-sheet-window';

/** Of the window, for a sheet as high as its content. */
const AUTO_MOST_SHARE = 0.8;
/** The movement before a drag begins. */
const DRAG_START = 8;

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
  // Not the window's dimensions, which in a browser get lower with the keyboard.
  const { height: windowHeight } = useSafeAreaFrame();
  const insets = useSafeAreaInsets();
  const still = useReducedMotion();
  const isHidden = useOverlaysHidden();
  const windowRef = useRef<View>(null);
  const [settled, setSettled] = useState(0);
  const [wasVisible, setWasVisible] = useState(visible);
  if (visible !== wasVisible) {
    setWasVisible(visible);
    // Every entry starts at the smallest height.
    if (visible) setSettled(0);
  }

  const restingPlaces = detentHeights(detents, windowHeight).join();
  const heights = useMemo(
    () => (restingPlaces ? restingPlaces.split(',').map(Number) : []),
    [restingPlaces],
  );
  const hasDetents = heights.length > 0;
  const smallest = heights[0] ?? 0;

  const height = useSharedValue(smallest);
  const startHeight = useSharedValue(smallest);
  const drag = useSharedValue(0);
  const panelHeight = useSharedValue(windowHeight);
  const keyboard = useSharedValue(0);
  const progress = useSharedValue(0);

  const timing = useMemo(() => {
    const easeOut = Easing.out(Easing.cubic);
    const lasting = (milliseconds: number) => (still ? 0 : milliseconds);
    return {
      snap: { duration: lasting(motion.base), easing: easeOut },
      exit: { duration: lasting(motion.exit), easing: Easing.in(Easing.cubic) },
      keyboard: ({ duration = motion.fast }: KeyboardFrame) => ({
        duration: lasting(duration),
        easing: easeOut,
      }),
    };
  }, [still]);

  const { isUp, onShow } = useSheetWindow({
    visible,
    progress,
    enterTiming: timing.snap,
    exitTiming: timing.exit,
    onEnter() {
      drag.set(0);
      height.set(smallest);
    },
    onDismiss,
  });

  useKeyboardEvents({
    onShow: (frame) =>
      measureKeyboardOverlap(windowRef.current, frame, (overlap) =>
        keyboard.set(withTiming(overlap, timing.keyboard(frame))),
      ),
    onHide: (frame) => keyboard.set(withTiming(0, timing.keyboard(frame))),
  });

  const requestClose = useLatestCallback(onClose);
  const pan = useMemo(
    () =>
      Gesture.Pan()
        .activeOffsetY([-DRAG_START, DRAG_START])
        .onStart(() => {
          startHeight.set(height.get());
        })
        .onUpdate(({ translationY }) => {
          if (!hasDetents) {
            drag.set(draggedDown(translationY));
            return;
          }
          const panel = draggedPanel(heights, startHeight.get(), translationY);
          height.set(panel.height);
          drag.set(panel.drag);
        })
        .onEnd(({ velocityY }) => {
          scheduleOnRN(mouse.ignoreClickAfterDrag);
          if (dismisses(drag.get(), velocityY, hasDetents ? smallest : panelHeight.get())) {
            scheduleOnRN(requestClose);
            return;
          }
          drag.set(withTiming(0, timing.snap));
          if (!hasDetents) return;
          const index = restingDetent(heights, height.get(), velocityY);
          height.set(withTiming(heights[index] ?? smallest, timing.snap));
          scheduleOnRN(setSettled, index);
        }),
    [drag, hasDetents, height, heights, panelHeight, requestClose, smallest, startHeight, timing],
  );

  const isLargest = settled === heights.length - 1;
  const toggleDetent = () => {
    const next = isLargest ? 0 : settled + 1;
    setSettled(next);
    height.set(withTiming(heights[next] ?? smallest, timing.snap));
  };

  const topLimit = insets.top + space.lg;
  const scrimStyle = useAnimatedStyle(() => ({ opacity: progress.get() }));
  const panelStyle = useAnimatedStyle(() => {
    const covered = keyboard.get();
    const available = windowHeight - covered - topLimit;
    const away = (1 - progress.get()) * (panelHeight.get() + covered);
    return {
      bottom: covered,
      paddingBottom: space.lg + Math.max(0, insets.bottom - covered),
      transform: [{ translateY: drag.get() + away }],
      ...(hasDetents
        ? { height: Math.min(height.get(), available) }
        : { maxHeight: Math.min(AUTO_MOST_SHARE * windowHeight, available) }),
    };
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
      <GestureHandlerRootView style={styles.window}>
        <View ref={windowRef} collapsable={false} style={styles.measure} />
        <Animated.View style={[styles.scrim, scrimStyle]}>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`Close ${title}`}
            onPress={onClose}
            style={styles.window}
          />
        </Animated.View>
        <Animated.View
          aria-modal
          onLayout={({ nativeEvent }) => panelHeight.set(nativeEvent.layout.height)}
          style={[styles.panel, panelStyle]}
          {...keyboardFocusBoundary}
        >
          <GestureDetector gesture={pan}>
            <View collapsable={false} style={styles.header}>
              <Grip
                label={`${isLargest ? 'Shrink' : 'Expand'} ${title}`}
                onPress={heights.length > 1 ? toggleDetent : undefined}
              />
              <Text accessibilityRole="header" style={type.h2}>
                {title}
              </Text>
            </View>
          </GestureDetector>
          <ContainedRows value>
            {hasDetents ? (
              <View style={styles.window}>{children}</View>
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
  window: { flex: 1 },
  measure: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  scrim: { position: 'absolute', inset: 0, backgroundColor: colors.scrim },
  panel: {
    position: 'absolute',
    left: 0,
    right: 0,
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
