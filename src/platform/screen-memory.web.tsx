import { useNavigation } from 'expo-router';
import { CommonActions, useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { enterScreen } from './keyboard-place';
import type { ScreenMemory as Memory } from './screen-memory.types';

let isNoted = false;

/**
 * The router notes the first page before its screens are there. Whoever came back to it with the
 * browser's own button would get new ones, so it has to note them again.
 */
function useFirstPageNoted(): void {
  const navigation = useNavigation();
  useEffect(() => {
    const state = navigation.getState();
    if (isNoted || !state) return;
    isNoted = true;
    navigation.dispatch(CommonActions.reset(state));
  }, [navigation]);
}

/**
 * A browser takes a covered screen out of the layout, and forgets how far it was scrolled and what
 * had the focus.
 */
export const ScreenMemory: Memory = function ScreenMemory({ children }) {
  useFirstPageNoted();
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
