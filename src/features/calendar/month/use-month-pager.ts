import { useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { addMonths, monthsBetween } from '@/domain/dates/weeks-and-months';
import type { DateKey } from '@/domain/values/date-key';
import { useReducedMotion } from '@/ui/theme/accessibility-settings';
import { motion, space } from '@/ui/theme/tokens';

const SETTLE = { duration: motion.base, easing: Easing.out(Easing.cubic) };

/** Between two months, where a finger pulls in the next one. */
const GAP = space.lg;

/** A month on the strip on which they lie side by side. */
export type Page = { readonly month: DateKey; readonly left: number };

/**
 * Moves the strip of months. Those beside the shown one are drawn as soon as there is time, so that
 * turning the page draws next to nothing, and a finger pulls in the month that it asks for.
 */
export function useMonthPager(month: DateKey, width: number) {
  const still = useReducedMotion();
  const step = width + GAP;
  const [first] = useState(month);
  const at = monthsBetween(first, month);
  /** In pages, from the first month that was shown. */
  const place = useSharedValue(at);
  const last = useRef(at);

  useLayoutEffect(() => {
    const distance = Math.abs(at - last.current);
    last.current = at;
    if (distance === 0) return;
    // Between distant months there is nothing to slide past.
    place.set(still || distance > 1 ? at : withTiming(at, SETTLE));
  }, [at, place, still]);

  const settled = useDeferredValue<DateKey | null>(month, null);
  const drawn = settled && width > 0 ? [-1, 0, 1].map((months) => addMonths(settled, months)) : [];
  const pages = [...new Set([...drawn, month])].map((each): Page => ({
    month: each,
    left: monthsBetween(first, each) * step,
  }));

  return {
    pages,
    /** Lets the strip follow a finger that has moved so far; 0 once it has let go. */
    follow(distance: number): void {
      place.set(distance === 0 ? withTiming(at, SETTLE) : at - distance / step);
    },
    strip: useAnimatedStyle(() => ({ transform: [{ translateX: -place.get() * step }] })),
  };
}
