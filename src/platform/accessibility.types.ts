import type { ComponentRef } from 'react';
import type { Text } from 'react-native';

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
}
