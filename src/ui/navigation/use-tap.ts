import { NavigationContext } from 'expo-router/react-navigation';
import { use } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { taps } from '@/platform/taps';

/**
 * Lets one tap have one effect. A screen can still be tapped while it closes, and what a tap has
 * changed may have put another button under the finger: neither hears of the second tap.
 */
export function useTap(act: () => void): (press: GestureResponderEvent) => void {
  // None above the screens, in a dialog for instance.
  const screen = use(NavigationContext);
  return (press) => {
    const isSecond = taps.isSecond(press);
    if (isSecond || screen?.isFocused() === false) return;
    act();
  };
}
