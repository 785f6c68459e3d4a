import type { FieldValues } from 'react-hook-form';
import type { FieldBinding } from './field-binding';
import { TextField, type TextFieldProps } from './text-field';
import { useFormField } from './use-form-field';

/** What a screen gives a bound text field beyond its binding. */
export type BoundTextProps = Omit<
  TextFieldProps,
  'onChange' | 'onChangeText' | 'ref' | 'review' | 'value'
>;

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, string> &
  BoundTextProps;

export function FormTextField<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  error,
  onBlur,
  ...rest
}: Props<Values, Output>) {
  const field = useFormField({ control, name, onChange });
  return (
    <TextField
      {...rest}
      ref={field.ref}
      value={field.value}
      onChangeText={field.change}
      onBlur={(event) => {
        field.touch();
        onBlur?.(event);
      }}
      review={field.review}
      error={error ?? field.error}
    />
  );
}
