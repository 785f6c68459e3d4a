import type { FieldValues } from 'react-hook-form';
import type { FieldBinding } from './field-binding';
import { useFormField, type FormField } from './use-form-field';

/** Binds a field whose every change is a finished choice. */
export function useFormPick<Values extends FieldValues, Output, Value, Pick = Value>(
  binding: FieldBinding<Values, Output, Value, Pick>,
): FormField<Value, Pick> {
  const field = useFormField(binding);
  return {
    ...field,
    change(value) {
      field.change(value);
      field.touch();
    },
  };
}
