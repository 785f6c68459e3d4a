import type { Taps } from './taps.types';

export const taps: Taps = {
  isSecond({ nativeEvent }: { nativeEvent?: object }) {
    // The browser counts the clicks that follow each other at one place. The Enter key clicks only
    // buttons and links: on a checkbox or a tab, the press comes without such an event.
    return nativeEvent !== undefined && 'detail' in nativeEvent && Number(nativeEvent.detail) > 1;
  },
};
