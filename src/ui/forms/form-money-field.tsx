/*
 * Binds a labelled text field to an amount in cents. The form holds cents or null while the field
 * shows the text kept by `useMoneyText`. Keyboard, placeholder and prefix are only defaults, since
 * the caller's props are spread after them.
 */
import type { FieldValues } from 'react-hook-form';
import type { Cents } from '@/domain/values/cents';
import type { FieldBinding } from './field-binding';
import { BoundTextField, type BoundTextProps } from './form-text-field';
import { useMoneyText } from './use-money-text';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, Cents | null> &
  BoundTextProps;

export function FormMoneyField<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  ...rest
}: Props<Values, Output>) {
  const field = useMoneyText({ control, name, onChange });
  return (
    <BoundTextField
      keyboardType="decimal-pad"
      placeholder="0.00"
      prefix="$"
      {...rest}
      field={field}
      text={field.text}
      onChangeText={field.changeText}
    />
  );
}
