import { NavigationContext } from 'expo-router/react-navigation';
import { createContext, use } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { taps } from '@/platform/taps';

/** False within a sheet that leaves. */
export const TakesTaps = createContext(true);

/**
 * Lets one tap have one effect. A screen or a sheet can still be tapped while it closes, and what a
 * tap has changed may have put another button under the finger: neither hears of the second tap.
 */
export function useTap(act: () => void): (press: GestureResponderEvent) => void {
  // None above the screens, in a dialog for instance.
  const screen = use(NavigationContext);
  const takesTaps = use(TakesTaps);
  return (press) => {
    const isSecond = taps.isSecond(press);
    if (isSecond || !takesTaps || screen?.isFocused() === false) return;
    act();
  };
}
