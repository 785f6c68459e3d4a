import { useEffect, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

/** Near the top the button always shows. */
const TOP = 60;
const LEAST_MOVEMENT = 12;

/**
 * Hides the floating button while the user scrolls down. Give it the list that shows: another one
 * brings the button back, since a short list could not be scrolled up to do so.
 */
export function useFabHideOnScroll(list: readonly unknown[]) {
  const [hiddenOver, setHiddenOver] = useState<readonly unknown[] | null>(null);
  const anchor = useRef<number | null>(null);

  useEffect(() => {
    // Wherever the new list stands, its first movement starts from there.
    anchor.current = null;
  }, [list]);

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { y } = nativeEvent.contentOffset;
    const moved = y - (anchor.current ?? y);
    const isDecided = y <= TOP || Math.abs(moved) >= LEAST_MOVEMENT;
    if (isDecided || anchor.current === null) anchor.current = y;
    if (isDecided) setHiddenOver(y > TOP && moved > 0 ? list : null);
  };

  return { hidden: hiddenOver === list, scrollHandlers: { onScroll, scrollEventThrottle: 16 } };
}
