import { useMemo } from 'react';
import { useWatch, type FieldValues, type UseFormReturn } from 'react-hook-form';
import type { z } from 'zod';
import { formIssues, type FormIssue } from './form-issues';
import { UNREADABLE_AMOUNT } from './money-text';
import { useUnreadableAmounts } from './unreadable-amounts';

export type LiveForm<Values> = {
  readonly values: Values;
  /**
   * Empty when the form can be saved. An amount that can't be read comes last, and always as a
   * whole sentence, also in a form whose own messages are nouns for the screen to join.
   */
  readonly issues: readonly FormIssue[];
};

/** The values of the form and what keeps it from being saved, at every moment. */
export function useFormIssues<Values extends FieldValues, Context, Output>(
  { control }: Pick<UseFormReturn<Values, Context, Output>, 'control'>,
  schema: z.ZodType,
): LiveForm<Values> {
  // Watched as a whole, a form is complete: its defaults name every field.
  const values = useWatch({ control }) as Values;
  const unreadable = useUnreadableAmounts(control);

  const issues = useMemo(() => {
    const found = formIssues(schema, values);
    const fields = new Set(Array.from(unreadable.values(), (name) => name.split('.', 1)[0] ?? ''));
    // A field that the schema misses an amount in needs no second message.
    for (const { field } of found) fields.delete(field);
    return [...found, ...Array.from(fields, (field) => ({ field, message: UNREADABLE_AMOUNT }))];
  }, [schema, unreadable, values]);

  return { values, issues };
}
