import type { FieldValues } from 'react-hook-form';
import type { Cents } from '@/domain';
import type { FieldBinding } from './field-binding';
import type { BoundTextProps } from './form-text-field';
import { TextField } from './text-field';
import { useMoneyText } from './use-money-text';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, Cents | null> &
  BoundTextProps;

export function FormMoneyField<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  error,
  onBlur,
  ...rest
}: Props<Values, Output>) {
  const field = useMoneyText({ control, name, onChange });
  return (
    <TextField
      keyboardType="decimal-pad"
      placeholder="0.00"
      prefix="$"
      {...rest}
      ref={field.ref}
      value={field.text}
      onChangeText={field.changeText}
      onBlur={(event) => {
        field.touch();
        onBlur?.(event);
      }}
      review={field.review}
      error={error ?? field.error}
    />
  );
}
