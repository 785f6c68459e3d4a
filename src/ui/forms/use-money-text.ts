import { useId, useLayoutEffect, useState } from 'react';
import type { FieldValues } from 'react-hook-form';
import type { Cents } from '@/domain';
import type { FieldBinding } from './field-binding';
import { isUnreadableMoney, moneyText, readMoneyText, UNREADABLE_AMOUNT } from './money-text';
import { noteUnreadableAmount } from './unreadable-amounts';
import { useFormField, type FormField } from './use-form-field';

export type MoneyField = FormField<Cents | null> & {
  readonly text: string;
  readonly changeText: (text: string) => void;
};

/** Binds an amount to an input that shows what was typed, as it was typed. */
export function useMoneyText<Values extends FieldValues, Output>(
  binding: FieldBinding<Values, Output, Cents | null>,
): MoneyField {
  const { control, name } = binding;
  const field = useFormField(binding);
  const input = useId();
  const [shown, setShown] = useState({ text: moneyText(field.value), value: field.value });
  const [complains, setComplains] = useState(false);
  const unreadable = isUnreadableMoney(shown.text);

  // The value was changed elsewhere: by a reset, a rule, a suggestion.
  if (!Object.is(field.value, shown.value)) {
    const saysTheSame = readMoneyText(shown.text) === field.value;
    setShown({
      text: saysTheSame ? shown.text : moneyText(field.value),
      value: field.value,
    });
  }

  useLayoutEffect(() => {
    noteUnreadableAmount(control, input, unreadable ? name : null);
    return () => noteUnreadableAmount(control, input, null);
  }, [control, input, name, unreadable]);

  return {
    ...field,
    text: shown.text,
    changeText(text) {
      const value = readMoneyText(text);
      const stillUnreadable = isUnreadableMoney(text);
      setShown({ text, value });
      setComplains((before) => before && stillUnreadable);
      // Before the form hears of the change, since it may check itself at once.
      noteUnreadableAmount(control, input, stillUnreadable ? name : null);
      field.change(value);
    },
    touch() {
      setComplains(unreadable);
      field.touch();
    },
    error: complains ? UNREADABLE_AMOUNT : field.error,
  };
}
