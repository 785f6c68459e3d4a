import { useWindowDimensions } from 'react-native';

export { Text, TextInput } from 'react-native';

/** How much larger than standard the user wants text: 1 is standard. */
export function useFontScale(): number {
  return useWindowDimensions().fontScale;
}

/** How much larger the system draws a text that is not the `Text` of this module. */
export const useSystemFontScale = useFontScale;

/** The room that a digit in bold takes at most, in font sizes. */
export const DIGIT_WIDTH = 0.6;
