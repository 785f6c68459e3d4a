import type { Taps } from './taps.types';

/** From one lift of the finger to the next. */
const TOGETHER_MS = 400;
/** How far a finger strays that means to tap the same place. */
const NEAR = 40;

let last = { at: 0, x: 0, y: 0 };

export const taps: Taps = {
  isSecond({ nativeEvent }) {
    const before = last;
    // The phone's own time: a busy app hears of a tap long after it.
    last = { at: nativeEvent.timestamp, x: nativeEvent.pageX, y: nativeEvent.pageY };
    // What a screen reader presses has no place, and is never near.
    return (
      last.at - before.at < TOGETHER_MS && Math.hypot(last.x - before.x, last.y - before.y) < NEAR
    );
  },
};
