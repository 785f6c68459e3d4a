import { useLayoutEffect, useMemo, useState, type ReactNode } from 'react';
import { Pressable, View, type AccessibilityActionEvent } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { mouse } from '@/platform/mouse';
import { Text } from '@/platform/text';
import { haptic } from '../feedback/haptic';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { themedStyles } from '../theme/themed-styles';
import { motion, radius, space } from '../theme/tokens';
import { tones, type Tone } from '../theme/tones';
import { Icon } from './icon';
import type { RowAccessibility } from './list-row';
import {
  ACTION_WIDTH,
  isArmed,
  releaseOf,
  sideOf,
  swipedTo,
  type SwipeSide,
} from './swipe-release';
import { useLatestCallback } from './use-latest-callback';

/** The movement that makes a swipe, or, the other way, leaves the finger to the list. */
const SWIPE_START = 12;

export type SwipeAction = {
  readonly label: string;
  readonly icon: IconName;
  readonly tone: Tone;
  /** Read out instead of the label. */
  readonly accessibilityLabel?: string;
  readonly onPress: () => void;
};

type Props = {
  /** Of the record in the row: a list may give the row another one. */
  id: string;
  /** Shows at the left when the row is swiped to the right. */
  leading?: SwipeAction;
  trailing?: SwipeAction;
  enabled?: boolean;
  /** As a function it gets the actions for the screen reader, for the row's own control. */
  children: ReactNode | ((accessibility: RowAccessibility) => ReactNode);
};

/** A row that a short swipe opens to show an action, and a long or quick one acts on at once. */
export function SwipeableRow({ id, leading, trailing, enabled = true, children }: Props) {
  const still = useReducedMotion();
  const [open, setOpen] = useState<string | null>(null);
  // Forgotten for good: were the row to show that record again, it would swallow the first tap.
  if (open !== null && open !== id) setOpen(null);

  const offset = useSharedValue(0);
  const start = useSharedValue(0);
  const armed = useSharedValue(false);
  const width = useSharedValue(0);
  /** The record that the finger took hold of; a swipe of it never acts on the next one. */
  const held = useSharedValue<string | null>(null);

  useLayoutEffect(() => {
    offset.set(0);
  }, [id, offset]);

  const timing = useMemo(
    () => ({
      snap: { duration: still ? 0 : motion.base, easing: Easing.out(Easing.cubic) },
      exit: { duration: still ? 0 : motion.fast, easing: Easing.in(Easing.cubic) },
    }),
    [still],
  );

  const act = useLatestCallback((swiped: string, side: SwipeSide) => {
    if (swiped !== id) return;
    setOpen(null);
    (side === 'leading' ? leading : trailing)?.onPress();
  });
  const actFromRest = (side: SwipeSide) => {
    offset.set(0);
    act(id, side);
  };

  const hasLeading = leading !== undefined;
  const hasTrailing = trailing !== undefined;
  const canSwipe = enabled && (hasLeading || hasTrailing);
  const pan = useMemo(() => {
    const has = { leading: hasLeading, trailing: hasTrailing };
    return Gesture.Pan()
      .enabled(canSwipe)
      .activeOffsetX([-SWIPE_START, SWIPE_START])
      .failOffsetY([-SWIPE_START, SWIPE_START])
      .onStart(() => {
        held.set(id);
        start.set(offset.get());
        armed.set(false);
      })
      .onUpdate(({ translationX }) => {
        if (held.get() !== id) return;
        const place = swipedTo(start.get() + translationX, has);
        const isNowArmed = isArmed(place, width.get(), has);
        if (isNowArmed && !armed.get()) scheduleOnRN(haptic, 'threshold');
        offset.set(place);
        armed.set(isNowArmed);
      })
      .onEnd(({ velocityX }, isLetGo) => {
        scheduleOnRN(mouse.ignoreClickAfterDrag);
        if (held.get() !== id) return;
        const place = offset.get();
        const direction = Math.sign(place);
        // The system also takes a finger away, for a call or its back gesture: that is no choice.
        const release = isLetGo ? releaseOf(place, velocityX, armed.get(), has) : 'close';
        armed.set(false);
        if (release !== 'commit') {
          const isRevealed = release === 'reveal';
          offset.set(withTiming(isRevealed ? direction * ACTION_WIDTH : 0, timing.snap));
          scheduleOnRN(setOpen, isRevealed ? id : null);
          return;
        }
        offset.set(
          withTiming(direction * width.get(), timing.exit, (finished) => {
            if (!finished) return;
            scheduleOnRN(act, id, sideOf(place));
            offset.set(withTiming(0, timing.snap));
          }),
        );
      });
  }, [act, armed, canSwipe, hasLeading, hasTrailing, held, id, offset, start, timing, width]);

  const close = () => {
    offset.set(withTiming(0, timing.snap));
    setOpen(null);
  };

  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  const accessibility = canSwipe ? accessibilityOf({ leading, trailing }, actFromRest) : {};
  return (
    <View onLayout={({ nativeEvent }) => width.set(nativeEvent.layout.width)} style={styles.row}>
      {leading ? (
        <ActionPanel
          action={leading}
          side="leading"
          offset={offset}
          onPress={() => actFromRest('leading')}
        />
      ) : null}
      {trailing ? (
        <ActionPanel
          action={trailing}
          side="trailing"
          offset={offset}
          onPress={() => actFromRest('trailing')}
        />
      ) : null}
      <GestureDetector gesture={pan} touchAction="pan-y">
        <Animated.View style={moved}>
          {typeof children === 'function' ? children(accessibility) : children}
          {open === id ? <Pressable {...UNREAD} onPress={close} style={styles.layer} /> : null}
        </Animated.View>
      </GestureDetector>
    </View>
  );
}

/** For what only a finger needs: the screen reader has named actions instead. */
const UNREAD = { accessible: false, 'aria-hidden': true, focusable: false, tabIndex: -1 } as const;

function accessibilityOf(
  actions: Readonly<Record<SwipeSide, SwipeAction | undefined>>,
  act: (side: SwipeSide) => void,
): RowAccessibility {
  const sides = (['leading', 'trailing'] as const).filter((side) => actions[side]);
  return {
    accessibilityActions: sides.map((side) => ({
      name: side,
      label: actions[side]?.accessibilityLabel ?? actions[side]?.label,
    })),
    onAccessibilityAction({ nativeEvent }: AccessibilityActionEvent) {
      const side = sides.find((name) => name === nativeEvent.actionName);
      if (side) act(side);
    },
  };
}

type ActionPanelProps = {
  action: SwipeAction;
  side: SwipeSide;
  offset: SharedValue<number>;
  onPress: () => void;
};

/** What the row uncovers: the action at its side, on a ground that fills the row. */
function ActionPanel({ action, side, offset, onPress }: ActionPanelProps) {
  const shown = useAnimatedStyle(() => {
    const isShown = offset.get() !== 0 && sideOf(offset.get()) === side;
    // The panels lie over each other, and the hidden one must not take the touches.
    return { opacity: isShown ? 1 : 0, pointerEvents: isShown ? 'auto' : 'none' };
  });
  return (
    <Animated.View
      style={[styles.panel, styles[side], { backgroundColor: tones[action.tone].fg }, shown]}
    >
      <Pressable {...UNREAD} onPress={onPress} style={styles.action}>
        <Icon name={action.icon} size={22} color={colors.onPrimary} />
        <Text adjustsFontSizeToFit minimumFontScale={0.5} numberOfLines={1} style={styles.label}>
          {action.label}
        </Text>
      </Pressable>
    </Animated.View>
  );
}

const styles = themedStyles(() => ({
  row: { borderRadius: radius.lg, overflow: 'hidden' },
  panel: { position: 'absolute', inset: 0, borderRadius: radius.lg },
  leading: { alignItems: 'flex-start' },
  trailing: { alignItems: 'flex-end' },
  action: {
    flex: 1,
    width: ACTION_WIDTH,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
  },
  label: {
    width: '100%',
    paddingHorizontal: space.xs,
    fontSize: 13,
    fontWeight: '600',
    textAlign: 'center',
    color: colors.onPrimary,
  },
  layer: { position: 'absolute', inset: 0 },
}));
