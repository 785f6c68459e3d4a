import type { Control, FieldPath, FieldPathValue, FieldValues } from 'react-hook-form';

/** The names of the fields that hold a `Value` and nothing else, and may be set to a `Pick`. */
export type FieldName<Values extends FieldValues, Value, Pick = Value> = {
  [Name in FieldPath<Values>]: [FieldPathValue<Values, Name>, Pick] extends [
    Value,
    FieldPathValue<Values, Name>,
  ]
    ? Name
    : never;
}[FieldPath<Values>];

/** What ties an input to a field of a form. */
export type FieldBinding<Values extends FieldValues, Output, Value, Pick = Value> = {
  control: Control<Values, unknown, Output>;
  name: FieldName<Values, Value, Pick>;
  /** Hears each change, after the form. */
  onChange?: (value: Pick) => void;
};

/** The name of a field inside an element of a form's list: "shares.0.amountCents". */
export function fieldArrayPath<List extends string, Field extends string>(
  list: List,
  index: number,
  field: Field,
): `${List}.${number}.${Field}` {
  return `${list}.${index}.${field}`;
}
