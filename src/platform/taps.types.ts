import type { GestureResponderEvent } from 'react-native';

export interface Taps {
  /**
   * Whether this press is the second half of a double tap. Ask once for every press of whatever
   * acts on a tap, since a phone tells by the press before.
   */
  isSecond(press: GestureResponderEvent): boolean;
}
