import { useNavigation, useRouter, type Href } from 'expo-router';
import { useRef } from 'react';

/**
 * Gives what closes a screen of the stack once its task is done, and `screens - 1` of those beneath
 * it. After a reload or a link there may be none beneath: then `fallback` opens in its place.
 */
export function useLeave(fallback: Href): (screens?: number) => void {
  const router = useRouter();
  const navigation = useNavigation();
  const hasLeft = useRef(false);

  return (screens = 1) => {
    // A save may end after the user has left by themselves: it must not close where they are now.
    if (hasLeft.current || !navigation.isFocused()) return;
    hasLeft.current = true;
    const beneath = navigation.getState()?.index ?? 0;
    if (beneath >= screens) {
      router.dismiss(screens);
      return;
    }
    if (beneath > 0) router.dismissAll();
    router.replace(fallback);
  };
}
