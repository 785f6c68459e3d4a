/*
 * Binds a yes-or-no field of a form to a switch row: the row shows the form's value, and a flip
 * goes back through `change`, with the hint as its detail.
 */
import type { FieldValues } from 'react-hook-form';
import { SwitchLine } from '../components/switch-line';
import type { FieldBinding } from './field-binding';
import { useFormPick } from './use-form-pick';

type Props<Values extends FieldValues, Output> = FieldBinding<Values, Output, boolean> & {
  label: string;
  hint?: string;
};

export function FormSwitch<Values extends FieldValues, Output>({
  label,
  hint,
  ...binding
}: Props<Values, Output>) {
  const { value, change } = useFormPick(binding);
  return <SwitchLine label={label} detail={hint} toggle={{ value, onValueChange: change }} />;
}
