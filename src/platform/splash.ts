import * as SplashScreen from 'expo-splash-screen';
import type { Splash } from './splash.types';

export const splash: Splash = {
  keep() {
    // Rejects when there is no splash screen to keep, as after a reload in development.
    SplashScreen.preventAutoHideAsync().catch(() => undefined);
  },
  hide: () => SplashScreen.hide(),
};
