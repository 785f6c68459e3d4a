import { useIsFocused } from 'expo-router/react-navigation';
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { ScrollMemory as Memory } from './scroll-memory.types';

/** A browser takes a covered screen out of the layout, and forgets how far it was scrolled. */
export const ScrollMemory: Memory = function ScrollMemory({ children }) {
  const isShown = useIsFocused();
  const screen = useRef<View>(null);
  const places = useRef(new Map<Element, number>());

  useLayoutEffect(() => {
    const element: unknown = screen.current;
    if (!isShown || !(element instanceof HTMLElement)) return;
    for (const [area, top] of places.current) area.scrollTop = top;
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
