import { useState } from 'react';
import type { TextInputProps } from 'react-native';

type Listeners = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Follows the focus of an input, so that its box can show it. */
export function useFocusRing({ onFocus, onBlur }: Listeners = {}) {
  const [focused, setFocused] = useState(false);
  const handlers: Required<Listeners> = {
    onFocus(event) {
      setFocused(true);
      onFocus?.(event);
    },
    onBlur(event) {
      setFocused(false);
      onBlur?.(event);
    },
  };
  return { focused, handlers };
}
