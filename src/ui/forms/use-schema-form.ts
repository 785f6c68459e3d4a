import {
  get,
  set,
  useForm,
  type FieldErrors,
  type FieldValues,
  type ResolverResult,
  type UseFormProps,
  type UseFormReturn,
} from 'react-hook-form';
import type { z } from 'zod';
import { UNREADABLE_AMOUNT } from './money-text';
import { unreadableAmounts } from './unreadable-amounts';
import { useUnsavedEntries } from './unsaved-entries';

type Options<Values extends FieldValues, Output> = Omit<
  UseFormProps<Values, unknown, Output>,
  'resolver'
>;

/**
 * A form whose values the schema checks and converts before they are submitted. Save only what
 * `handleSubmit` gives: the schema alone takes an amount that can't be read for an empty one.
 */
export function useSchemaForm<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  options: Options<Values, Output>,
): UseFormReturn<Values, unknown, Output> {
  const form = useCheckedForm(schema, options);
  useUnsavedEntries(form.formState.isDirty);
  return form;
}

/** The same for a form that says by itself whether it holds anything unsaved. */
export function useCheckedForm<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  options: Options<Values, Output>,
): UseFormReturn<Values, unknown, Output> {
  const form: UseFormReturn<Values, unknown, Output> = useForm<Values, unknown, Output>({
    ...options,
    resolver: (values) => check(schema, values, unreadableAmounts(form.control)),
  });
  return form;
}

function check<Values extends FieldValues, Output>(
  schema: z.ZodType<Output, Values>,
  values: Values,
  unreadable: readonly string[],
): ResolverResult<Values, Output> {
  const result = schema.safeParse(values);
  if (result.success && unreadable.length === 0) return { values: result.data, errors: {} };

  const errors: FieldErrors<Values> = {};
  const add = (name: string, message: string) => {
    // A field shows one message, the first.
    if (!get(errors, name)) set(errors, name, { type: 'schema', message });
  };
  for (const name of unreadable) add(name, UNREADABLE_AMOUNT);
  for (const { path, message } of result.error?.issues ?? []) {
    add(path.join('.') || 'root', message);
  }
  return { values: {}, errors };
}
