/*
 * Lets the user draw a signature into a form field. Strokes reach the form through `change`, but
 * the value flows to the pad only once, as its starting drawing.
 */
import { useState } from 'react';
import type { FieldValues } from 'react-hook-form';
import type { DrawnSignature } from '@/domain/records/drawn-signature';
import { SignaturePad } from '../components/signature-pad';
import type { FieldBinding } from './field-binding';
import { useFormPick } from './use-form-pick';

type Props<Values extends FieldValues, Output> = FieldBinding<
  Values,
  Output,
  DrawnSignature | undefined
> & { accessibilityLabel: string };

/** The pad keeps what it shows: later changes of the field don't redraw it. */
export function FormSignaturePad<Values extends FieldValues, Output>({
  accessibilityLabel,
  ...binding
}: Props<Values, Output>) {
  const { value, change } = useFormPick(binding);
  // State ignores its argument after the first render, so `initial` stays the same even though
  // `change` updates `value`.
  const [initial] = useState(value);
  return (
    <SignaturePad initial={initial} onChange={change} accessibilityLabel={accessibilityLabel} />
  );
}
