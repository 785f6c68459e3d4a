/*
 * Shows an amount of cents as editable text behind its prefix, on one line. `useMoneyText` gives
 * the text for the bound value and takes each typed text back, after digits of other scripts have
 * been made plain. The same text sets the width of the input, while the review and error state of
 * the field pick its marks.
 */
import type { FieldValues } from 'react-hook-form';
import { View } from 'react-native';
import type { Cents } from '@/domain/values/cents';
import { Text, TextInput } from '@/platform/text';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { hit, radius, space } from '../theme/tokens';
import { useLayoutScale } from '../theme/use-text-scale';
import type { FieldBinding } from './field-binding';
import { emptyTextColor, fieldMarks } from './field-styles';
import { withPlainDigits } from './plain-digits';
import { useMoneyText } from './use-money-text';

/**
 * The floor of the width before scaling, so that an empty field doesn't shrink to its padding.
 */
const WIDTH = 90;
const DIGIT_WIDTH = 10;
/**
 * Beyond this many characters the input stops growing, so a long text can't widen the row without
 * end.
 */
const MOST_DIGITS = 12;

/** An amount that is cut off reads as another one, so the input grows with it. */
function widthFor(text: string): number {
  // Separators and signs count like digits: "1,250.00" has 8 characters, which gives 80 plus the
  // padding on both sides, and 90 is used if that is less.
  const digits = Math.min(text.length, MOST_DIGITS);
  return Math.max(WIDTH, digits * DIGIT_WIDTH + 2 * space.sm);
}

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, Cents | null> & {
  accessibilityLabel: string;
  /** Stands before the amount. */
  prefix?: string;
};

/** An amount at the end of a row. Its mark goes with the first edit: there is no label to tap. */
export function FormInlineMoneyField<Values extends FieldValues, Output>({
  accessibilityLabel,
  prefix = '$',
  ...binding
}: Props<Values, Output>) {
  const field = useMoneyText(binding);
  const scale = useLayoutScale();
  return (
    <View style={styles.row}>
      <Text aria-hidden style={type.body}>
        {prefix}
      </Text>
      <TextInput
        ref={field.ref}
        accessibilityLabel={accessibilityLabel}
        accessibilityHint={field.error}
        keyboardType="decimal-pad"
        onBlur={field.touch}
        onChangeText={(text) => field.changeText(withPlainDigits(text))}
        placeholder="0.00"
        placeholderTextColor={emptyTextColor(field.review)}
        style={[
          styles.input,
          { width: scale * widthFor(field.text) },
          fieldMarks(field.review, field.error),
        ]}
        value={field.text}
      />
    </View>
  );
}

const styles = themedStyles(() => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  input: {
    minHeight: hit.min,
    paddingHorizontal: space.sm,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
    fontSize: 16,
    textAlign: 'right',
    color: colors.ink,
  },
}));
