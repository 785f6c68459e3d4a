import type { View } from 'react-native';

export interface Inert {
  /**
   * Takes what is in a view out of the reach of the Tab key, for what is drawn where it can't be
   * seen. Screen readers and fingers are kept away by the view's own properties.
   */
  set(view: View | null, isInert: boolean): void;
}
