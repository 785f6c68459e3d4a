import { useId, useLayoutEffect, useState } from 'react';
import type { FieldValues } from 'react-hook-form';
import type { Cents } from '@/domain/values/cents';
import type { FieldBinding } from './field-binding';
import { isUnreadableMoney, moneyText, readMoneyText, UNREADABLE_AMOUNT } from './money-text';
import { noteUnreadableAmount } from './unreadable-amounts';
import { useFormField, type FormField } from './use-form-field';

export type MoneyField = FormField<Cents | null> & {
  readonly text: string;
  readonly changeText: (text: string) => void;
};

type Shown = {
  readonly text: string;
  /** What the form held when the text was shown or typed. */
  readonly value: Cents | null;
  /** The user has left a text that can't be read. While it is being typed, nothing is said. */
  readonly complains: boolean;
};

const asSet = (value: Cents | null): Shown => ({ text: moneyText(value), value, complains: false });

/** Binds an amount to an input that shows what was typed, as it was typed. */
export function useMoneyText<Values extends FieldValues, Output>(
  binding: FieldBinding<Values, Output, Cents | null>,
): MoneyField {
  const { control, name } = binding;
  const field = useFormField(binding);
  const input = useId();
  const [shown, setShown] = useState<Shown>(() => asSet(field.value));
  const unreadable = isUnreadableMoney(shown.text);

  // The value was changed elsewhere: by a reset, a rule, a suggestion.
  if (!Object.is(field.value, shown.value)) {
    const saysTheSame = readMoneyText(shown.text) === field.value;
    setShown(saysTheSame ? { ...shown, value: field.value } : asSet(field.value));
  }

  useLayoutEffect(() => {
    noteUnreadableAmount(control, input, unreadable ? name : null);
    return () => noteUnreadableAmount(control, input, null);
  }, [control, input, name, unreadable]);

  // The form keeps what it found on the last attempt to save, also when a new amount is set.
  const isStale = field.error === UNREADABLE_AMOUNT && !unreadable;
  const formError = isStale ? undefined : field.error;

  return {
    ...field,
    text: shown.text,
    changeText(text) {
      const value = readMoneyText(text);
      const stillUnreadable = isUnreadableMoney(text);
      setShown(({ complains }) => ({ text, value, complains: complains && stillUnreadable }));
      // Before the form hears of the change, since it may check itself at once.
      noteUnreadableAmount(control, input, stillUnreadable ? name : null);
      field.change(value);
    },
    touch() {
      setShown((newest) => ({ ...newest, complains: isUnreadableMoney(newest.text) }));
      field.touch();
    },
    error: shown.complains ? UNREADABLE_AMOUNT : formError,
  };
}
