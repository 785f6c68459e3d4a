import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { enterScreen } from './keyboard-place';
import type { ScreenMemory as Memory } from './screen-memory.types';

/**
 * A browser takes a covered screen out of the layout, and forgets how far it was scrolled and what
 * had the focus.
 */
export const ScreenMemory: Memory = function ScreenMemory({ children }) {
  const isShown = useIsFocused();
  const screen = useRef<View>(null);
  const places = useRef(new Map<Element, number>());
  const [keyboard] = useState(() => ({ place: [] }));
  useEffect(() => (isShown ? enterScreen(keyboard) : undefined), [isShown, keyboard]);

  useLayoutEffect(() => {
    const element: unknown = screen.current;
    if (!isShown || !(element instanceof HTMLElement)) return;
    for (const [area, top] of places.current) {
      area.scrollTop = top;
      // One that was covered as it came to rest has told its list that it stands at the top.
      area.dispatchEvent(new Event('scroll'));
    }
    const note = ({ target }: Event) => {
      // An area without a height is one that is being covered.
      if (target instanceof Element && target.clientHeight > 0) {
        places.current.set(target, target.scrollTop);
      }
    };
    element.addEventListener('scroll', note, { capture: true, passive: true });
    return () => element.removeEventListener('scroll', note, { capture: true });
  }, [isShown]);

  return (
    <View ref={screen} style={{ display: 'contents' }}>
      {children}
    </View>
  );
};
