import type { Splash } from './splash.types';

/** A browser shows the page as it is: there is no splash screen. */
export const splash: Splash = {
  keep() {},
  hide() {},
};
