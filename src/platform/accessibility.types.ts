import type { ComponentRef } from 'react';
import type { Text, View } from 'react-native';

/** A switch in the system's accessibility settings. */
export interface AccessibilitySetting {
  current(): Promise<boolean>;
  /** Calls the listener on every change; gives the function that ends it. */
  subscribe(listener: (on: boolean) => void): () => void;
}

export interface Accessibility {
  readonly highContrast: AccessibilitySetting;
  readonly reduceMotion: AccessibilitySetting;
  readonly screenReader: AccessibilitySetting;
  /** Has the screen reader say the text. */
  announce(text: string): void;
  /** Moves the screen reader, or the focus of a keyboard, to this part of the screen. */
  focus(part: ComponentRef<typeof Text>): void;
  /** The last press came from a keyboard, with which a button is further away than it looks. */
  isByKeyboard(): boolean;
  /**
   * To the button of a toast that has just come up: the next press of the Tab key leads there, and
   * the one after it back. Gives the function that ends it.
   */
  leadToToast(button: ComponentRef<typeof View>): () => void;
}
