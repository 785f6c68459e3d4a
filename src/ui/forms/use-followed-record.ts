import { useLayoutEffect, useReducer, useRef, type RefObject } from 'react';
import type { FieldPath, FieldValues, UseFormReturn } from 'react-hook-form';
import { isSame } from '@/domain/values/is-same';
import { followRecord } from './record-changes';

type Followed<Values> = {
  /** What the untouched fields show. */
  readonly values: Values;
  readonly isStored: boolean;
};

type FollowedRecord<Values> = {
  readonly record: RefObject<Followed<Values>>;
  /** From here on these fields count as untouched: where "texas" was typed, the record's "TX" shows. */
  readonly letGo: (fields: readonly string[]) => void;
};

/**
 * Lets the fields that the user hasn't touched show the record as it now is. `stored` is the record
 * in the form's terms at every draw, and `opened` what the form began with.
 */
export function useFollowedRecord<Values extends FieldValues, Output>(
  form: UseFormReturn<Values, unknown, Output>,
  stored: Values | undefined,
  opened: Values,
): FollowedRecord<Values> {
  const record = useRef<Followed<Values>>({ values: opened, isStored: stored !== undefined });
  const [, redraw] = useReducer((draws: number) => draws + 1, 0);

  useLayoutEffect(() => {
    if (!stored) return;
    const before = record.current.values;
    record.current = { values: stored, isStored: true };
    if (isSame(before, stored)) return;
    const followed = followRecord(before, stored, form.getValues());
    form.reset(stored, {
      keepValues: true,
      keepErrors: true,
      keepTouched: true,
      keepIsSubmitted: true,
    });
    for (const [name, value] of followed) {
      form.setValue(name as FieldPath<Values>, value as never, { shouldDirty: true });
    }
  });

  return {
    record,
    letGo(fields) {
      const shown = fields.map((name) => [name, form.getValues()[name]]);
      const { values, isStored } = record.current;
      record.current = { values: { ...values, ...Object.fromEntries(shown) }, isStored };
      redraw();
    },
  };
}
