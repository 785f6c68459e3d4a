import { useMemo, useRef, useState } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';
import { Gesture } from 'react-native-gesture-handler';
import { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';
import { scheduleOnRN } from 'react-native-worklets';
import type { KeyboardFrame } from '@/platform/keyboard.types';
import { mouse } from '@/platform/mouse';
import { useReducedMotion } from '../theme/accessibility-settings';
import { motion, space } from '../theme/tokens';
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

/** Of the window, for a sheet as high as its content. */
const AUTO_MAX_FRACTION = 0.8;
/** The movement before a drag begins. */
const DRAG_START = 8;

type Options = { visible: boolean; detents: readonly Detent[]; onClose: () => void };

function useSheetTiming() {
  const still = useReducedMotion();
  return useMemo(() => {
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
}

/** The place and height of a sheet's panel, which the display thread alone moves. */
export function useSheetPanel({ visible, detents, onClose }: Options) {
  // Not the window's dimensions, which in a browser get lower with the keyboard.
  const { height: windowHeight } = useSafeAreaFrame();
  const insets = useSafeAreaInsets();
  const timing = useSheetTiming();
  const windowRef = useRef<View>(null);

  const restingPlaces = detentHeights(detents, windowHeight).join();
  const heights = useMemo(
    () => (restingPlaces ? restingPlaces.split(',').map(Number) : []),
    [restingPlaces],
  );
  const hasDetents = heights.length > 0;
  const smallest = heights[0] ?? 0;

  /** The index of the height at which the panel rests. */
  const [settled, setSettled] = useState(0);
  const [wasVisible, setWasVisible] = useState(visible);
  if (visible !== wasVisible) {
    setWasVisible(visible);
    // Every entry starts at the smallest height.
    if (visible) setSettled(0);
  }

  const height = useSharedValue(smallest);
  const startHeight = useSharedValue(smallest);
  /** How far a finger has pushed the whole panel down. */
  const drag = useSharedValue(0);
  /** The panel's own height, where its content decides. */
  const measured = useSharedValue(windowHeight);
  /** How much of the window the keyboard covers. */
  const keyboard = useSharedValue(0);
  /** From 0, below the window, to 1. */
  const progress = useSharedValue(0);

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
        .onEnd(({ velocityY }, isLetGo) => {
          scheduleOnRN(mouse.ignoreClickAfterDrag);
          // A finger that the system takes away, for a call or its back gesture, asks for nothing.
          if (isLetGo && dismisses(drag.get(), velocityY, hasDetents ? smallest : measured.get())) {
            // The panel stays where it is until the owner closes the sheet.
            scheduleOnRN(requestClose);
            return;
          }
          drag.set(withTiming(0, timing.snap));
          if (!hasDetents) return;
          const index = restingDetent(heights, height.get(), velocityY);
          height.set(withTiming(heights[index] ?? smallest, timing.snap));
          scheduleOnRN(setSettled, index);
        }),
    [drag, hasDetents, height, heights, measured, requestClose, smallest, startHeight, timing],
  );

  const topLimit = insets.top + space.lg;
  const panelStyle = useAnimatedStyle(() => {
    const covered = keyboard.get();
    const available = windowHeight - covered - topLimit;
    const panelHeight = hasDetents ? Math.min(height.get(), available) : measured.get();
    const away = (1 - progress.get()) * (panelHeight + covered);
    return {
      bottom: covered,
      paddingBottom: space.lg + Math.max(0, insets.bottom - covered),
      transform: [{ translateY: drag.get() + away }],
      ...(hasDetents
        ? { height: panelHeight }
        : { maxHeight: Math.min(AUTO_MAX_FRACTION * windowHeight, available) }),
    };
  });
  const scrimStyle = useAnimatedStyle(() => ({ opacity: progress.get() }));

  const isLargest = settled === heights.length - 1;
  return {
    /** For an invisible view that fills the window. */
    windowRef,
    panelStyle,
    scrimStyle,
    pan,
    progress,
    timing,
    hasDetents,
    isLargest,
    /** Only where there is another height to go to. */
    toggleDetent:
      heights.length > 1
        ? () => {
            const next = isLargest ? 0 : settled + 1;
            setSettled(next);
            height.set(withTiming(heights[next] ?? smallest, timing.snap));
          }
        : undefined,
    /** Not with detents: every frame of a drag would then call the script thread. */
    onPanelLayout: hasDetents
      ? undefined
      : ({ nativeEvent }: LayoutChangeEvent) => measured.set(nativeEvent.layout.height),
    /** Back to the smallest height, undragged. */
    reset() {
      drag.set(0);
      height.set(smallest);
    },
  };
}
