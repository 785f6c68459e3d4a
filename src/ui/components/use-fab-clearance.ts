import { BottomTabBarHeightContext } from 'expo-router/js-tabs';
import { use } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { space } from '../theme/tokens';

export const FAB_SIZE = 60;

/** The distance from the bottom of the screen; above a tab bar, that bar clears the safe area. */
export function useFabBottom(): number {
  const { bottom } = useSafeAreaInsets();
  const isAboveTabBar = use(BottomTabBarHeightContext) !== undefined;
  return space.lg + (isAboveTabBar ? 0 : bottom);
}

/** The space a list leaves below its last item, so that it can scroll clear of the button. */
export function useFabClearance(): number {
  return useFabBottom() + FAB_SIZE + space.lg;
}
