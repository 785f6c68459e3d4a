/*
 * Binds text fields to a form in two layers. `FormTextField` is for fields that hold a string;
 * `BoundTextField` only needs a text and a handler, so fields that hold something else can share
 * its handling of focus, blur, review and errors.
 */
import type { FieldValues } from 'react-hook-form';
import type { FieldBinding } from './field-binding';
import { TextField, type TextFieldProps } from './text-field';
import { useFormField, type FormField } from './use-form-field';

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
  ...rest
}: Props<Values, Output>) {
  const field = useFormField({ control, name, onChange });
  return <BoundTextField {...rest} field={field} text={field.value} onChangeText={field.change} />;
}

type BoundTextFieldProps = BoundTextProps & {
  /**
   * Leaves out the value and its setter, so a field of any type fits.
   */
  field: Pick<FormField<unknown>, 'error' | 'ref' | 'review' | 'touch'>;
  text: string;
  onChangeText: (text: string) => void;
};

/** Shows a field of a form as a text, whatever the form holds. */
export function BoundTextField({ field, text, error, onBlur, ...rest }: BoundTextFieldProps) {
  return (
    <TextField
      {...rest}
      ref={field.ref}
      value={text}
      onBlur={(event) => {
        // The form learns of the blur first; a handler of the caller runs after that. The caller's
        // error likewise goes before the form's.
        field.touch();
        onBlur?.(event);
      }}
      review={field.review}
      error={error ?? field.error}
    />
  );
}
