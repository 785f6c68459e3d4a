/*
 * Joins a form field's value and error with its review flag, and passes edits and departures on to
 * whoever follows them. `change` and `touch` are separate, so a new value alone doesn't count as
 * leaving the field.
 */
import { useController, type FieldPath, type FieldValues, type RefCallBack } from 'react-hook-form';
import type { FieldBinding } from './field-binding';
import { useFieldReviewContext, type FieldReview } from './field-review';
import { fieldWatch } from './field-watch';

export type FormField<Value, Pick = Value> = {
  readonly value: Value;
  readonly change: (value: Pick) => void;
  /** The user has left the field. */
  readonly touch: () => void;
  /** For the input that takes the focus. */
  readonly ref: RefCallBack;
  readonly error: string | undefined;
  readonly review: FieldReview | undefined;
};

/** Binds one field of a form to an input. */
export function useFormField<Values extends FieldValues, Output, Value, Pick = Value>({
  control,
  name,
  onChange,
}: FieldBinding<Values, Output, Value, Pick>): FormField<Value, Pick> {
  const { field, fieldState } = useController<Values, FieldPath<Values>, Output>({ control, name });
  const review = useFieldReviewContext();
  return {
    value: field.value,
    // The form takes the value first, so the binding's own `onChange` can already read it there.
    change(value) {
      field.onChange(value);
      review?.edited(name);
      onChange?.(value);
    },
    // The form marks the field as touched before the watch, if there is one, hears of it.
    touch() {
      field.onBlur();
      fieldWatch(control)?.left(name);
    },
    ref: field.ref,
    error: fieldState.error?.message,
    review: review?.flag(name),
  };
}
