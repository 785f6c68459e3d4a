/*
 * Draws a labelled text input with its review mark and error. The caller keeps the text; the only
 * state here is the focus, which changes the look of the box. Input props pass through to the text
 * input, except that typed text may have its digits made plain before the caller hears of it.
 */
import type { ComponentRef, Ref } from 'react';
import { View, type TextInputProps } from 'react-native';
import { Text, TextInput } from '@/platform/text';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { FieldError } from './field-error';
import { FieldLabel } from './field-label';
import type { FieldReview } from './field-review';
import { emptyTextColor, fieldMarks, fieldStyles } from './field-styles';
import { takesNumbers, withPlainDigits } from './plain-digits';
import { useFocusRing } from './use-focus-ring';

export type TextFieldProps = TextInputProps & {
  label: string;
  review?: FieldReview;
  error?: string;
  /** Stands before the text, a currency for instance. */
  prefix?: string;
  size?: 'md' | 'hero';
  /** The text input itself. */
  ref?: Ref<ComponentRef<typeof TextInput>>;
};

export function TextField({
  label,
  review,
  error,
  prefix,
  size = 'md',
  style,
  onFocus,
  onBlur,
  ...input
}: TextFieldProps) {
  const { focused, handlers } = useFocusRing({ onFocus, onBlur });
  // Later styles win, so `multilineFocused` must follow `multiline` to replace its padding.
  const box = [
    fieldStyles.box,
    input.multiline && styles.multiline,
    focused && fieldStyles.focused,
    focused && input.multiline && styles.multilineFocused,
    size === 'hero' && styles.heroBox,
    fieldMarks(review, error),
  ];
  // What stands before `...input` is a default that a caller may override, such as the
  // accessibility label, which reads "Rate, Required" for the label "Rate" with the error
  // "Required".
  const common = {
    accessibilityLabel: error ? `${label}, ${error}` : label,
    placeholderTextColor: emptyTextColor(review),
    ...handlers,
    ...input,
    // Must follow `...input`, or the caller's own `onChangeText` would replace this wrapper and
    // get the digits as typed.
    onChangeText: (text: string) =>
      input.onChangeText?.(takesNumbers(input) ? withPlainDigits(text) : text),
  };

  // With a prefix the box styles move to the row around both, and the input goes bare. Gaining or
  // losing the prefix while open mounts a new input, which drops the focus.
  return (
    <View style={styles.field}>
      <FieldLabel label={label} review={review} />
      {prefix ? (
        <View style={[styles.prefixed, box]}>
          <Text aria-hidden style={[styles.prefix, styles[size]]}>
            {prefix}
          </Text>
          <TextInput {...common} style={[fieldStyles.bare, styles[size], style]} />
        </View>
      ) : (
        <TextInput {...common} style={[box, styles[size], style]} />
      )}
      <FieldError error={error} />
    </View>
  );
}

const styles = themedStyles(() => ({
  field: { gap: space.sm },
  prefixed: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  prefix: { color: colors.muted },
  multiline: { minHeight: 88, paddingVertical: space.md, textAlignVertical: 'top' },
  multilineFocused: { paddingVertical: space.md - 1 },
  heroBox: { minHeight: 60 },
  md: { fontSize: 16 },
  hero: { fontSize: 28, fontWeight: '700' },
}));
