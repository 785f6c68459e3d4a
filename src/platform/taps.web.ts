import type { Taps } from './taps.types';

export const taps: Taps = {
  isSecond({ nativeEvent }) {
    // The browser counts the clicks that follow each other at one place.
    return 'detail' in nativeEvent && Number(nativeEvent.detail) > 1;
  },
};
