/*
 * Binds a list of strings to a token field and sees that text still being typed isn't lost. Both
 * the handle given to the parent and the form's `finishTyping` commit through the same inner ref.
 */
import { useImperativeHandle, useLayoutEffect, useRef } from 'react';
import type { FieldValues } from 'react-hook-form';
import type { FieldBinding } from './field-binding';
import { fieldWatch } from './field-watch';
import { TokenField, type TokenFieldHandle, type TokenFieldProps } from './token-field';
import { useFormPick } from './use-form-pick';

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
  ref,
  ...rest
}: Props<Values, Output>) {
  const { value, change, review } = useFormPick({ control, name, onChange });
  const field = useRef<TokenFieldHandle>(null);
  // Without a mounted field there is nothing to commit, so the current tokens are returned, copied
  // because the bound list is readonly.
  const commit = () => field.current?.commit() ?? [...value];
  useImperativeHandle(ref, () => ({ commit }));

  useLayoutEffect(() => {
    const typing = fieldWatch(control)?.finishTyping;
    // Reads the ref when called, so the effect needn't run again for each value.
    const finish = () => void field.current?.commit();
    typing?.add(finish);
    return () => void typing?.delete(finish);
  }, [control]);

  return <TokenField {...rest} ref={field} value={value} onChange={change} review={review} />;
}
