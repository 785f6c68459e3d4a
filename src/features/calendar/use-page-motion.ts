import { useLayoutEffect, useRef } from 'react';
import { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import type { DateKey } from '@/domain/values/date-key';
import { useReducedMotion } from '@/ui/theme/accessibility-settings';
import { motion } from '@/ui/theme/tokens';

/** How far a page follows the finger: it hints that there is another one, and is never lost. */
const FOLLOW = 0.4;
/** From where the next page comes in. */
const ENTRY = 48;

const SETTLE = { duration: motion.base, easing: Easing.out(Easing.cubic) };

/** Shows in which direction the pages of a calendar turn. */
export function usePageMotion(page: DateKey) {
  const still = useReducedMotion();
  const offset = useSharedValue(0);
  const shown = useRef(page);

  useLayoutEffect(() => {
    if (shown.current === page) return;
    const side = page > shown.current ? 1 : -1;
    shown.current = page;
    if (still) return;
    offset.set(side * ENTRY);
    offset.set(withTiming(0, SETTLE));
  }, [offset, page, still]);

  const follow = (distance: number) => {
    if (!still) offset.set(distance === 0 ? withTiming(0, SETTLE) : distance * FOLLOW);
  };
  const style = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return { follow, style };
}
