import type { FieldValues } from 'react-hook-form';
import type { FieldBinding } from './field-binding';
import { TokenField, type TokenFieldProps } from './token-field';
import { useFormField } from './use-form-field';

type Props<Values extends FieldValues, Output> = FieldBinding<
  Values,
  Output,
  readonly string[],
  string[]
> &
  Omit<TokenFieldProps, 'onChange' | 'review' | 'value'>;

export function FormTokenField<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  ...rest
}: Props<Values, Output>) {
  const field = useFormField({ control, name, onChange });
  return (
    <TokenField {...rest} value={field.value} onChange={field.change} review={field.review} />
  );
}
