import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback } from 'react';
import { pathTo } from '@/domain/paths';
import { useStore } from '@/store/store';

const SCREENS = { 'add-shift': pathTo('shift', 'new') };

/** For the tabs: opens, once, what the user chose to go on with after the first steps. */
export function useLaunchIntent(): void {
  const router = useRouter();
  const intent = useStore((state) => state.launchIntent);
  useFocusEffect(
    useCallback(() => {
      if (!intent) return;
      useStore.getState().setLaunchIntent(null);
      router.push(SCREENS[intent]);
    }, [intent, router]),
  );
}
