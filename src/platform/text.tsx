import { forwardRef, type ComponentRef, type ReactNode } from 'react';
import { Text as BaseText, useWindowDimensions, type TextProps } from 'react-native';
import { keepLastWord } from './last-word';

export { TextInput } from 'react-native';

const isWritten = (part: unknown) => typeof part === 'string' || typeof part === 'number';

function withLastWord(children: ReactNode): ReactNode {
  if (typeof children === 'string') return keepLastWord(children);
  const isText = Array.isArray(children) && children.every(isWritten);
  return isText ? keepLastWord(children.join('')) : children;
}

export const Text = forwardRef<ComponentRef<typeof BaseText>, TextProps>(function Text(props, ref) {
  // What can be copied stays as it was written.
  const children = props.selectable ? props.children : withLastWord(props.children);
  return (
    <BaseText {...props} ref={ref}>
      {children}
    </BaseText>
  );
});

/** How much larger than standard the user wants text: 1 is standard. */
export function useFontScale(): number {
  return useWindowDimensions().fontScale;
}

/** How much larger the system draws a text that is not the `Text` of this module. */
export const useSystemFontScale = useFontScale;

/** The room that a digit in bold takes at most, in font sizes. */
export const DIGIT_WIDTH = 0.6;
