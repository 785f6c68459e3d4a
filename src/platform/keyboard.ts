/*
 * Turns the system's keyboard events into frames that reach from the keyboard's top edge to the
 * bottom of the window. Showing and hiding both go through `frameOf`, and one function ends both
 * subscriptions.
 */
import {
  Dimensions,
  Keyboard as System,
  Platform,
  TextInput,
  type KeyboardEvent,
} from 'react-native';
import type { Keyboard, KeyboardFrame } from './keyboard.types';

function frameOf({ endCoordinates, duration }: KeyboardEvent): KeyboardFrame {
  // In a window 800 high, a keyboard whose top is at 500 gets the height 300.
  const top = endCoordinates.screenY;
  return {
    top,
    // Android's own height leaves out the navigation bar, which the keyboard covers too.
    height: Dimensions.get('window').height - top,
    // Android knows no duration and says 0.
    duration: duration || undefined,
  };
}

export const keyboard: Keyboard = {
  withMinus: Platform.OS === 'ios' ? 'numbers-and-punctuation' : 'numeric',
  subscribe({ onShow, onHide }) {
    const subscriptions = [
      System.addListener('keyboardDidShow', (event) => onShow(frameOf(event))),
      System.addListener('keyboardDidHide', (event) => onHide(frameOf(event))),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  },
  focusedField: () => TextInput.State.currentlyFocusedInput(),
};
