import { useFocusEffect } from 'expo-router';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { Control, DefaultValues, FieldPath, FieldValues } from 'react-hook-form';
import type { z } from 'zod';
import { useLatestCallback } from '../components/use-latest-callback';
import { haptic } from '../feedback/haptic';
import { watchFields } from './field-watch';
import { saysTheSame, validChanges, type FieldSchemas } from './record-changes';
import { savesTypedEntries } from './typed-entries';
import { unreadableAmounts } from './unreadable-amounts';
import { useUnsavedEntries } from './unsaved-entries';
import { useAskBeforeLosing } from './use-ask-before-losing';
import { useFollowedRecord } from './use-followed-record';
import { useFormIssues, type LiveForm } from './use-form-issues';
import { useCheckedForm } from './use-schema-form';

type Saving<Values, Output> = {
  /** The stored record as the form shows it, at every draw. */
  readonly stored: Values;
  /** Lays what the user changed over the record as it is stored at that moment. */
  readonly save: (changes: Partial<Output>) => void;
  /** When the user leaves a field, nothing is saved as long as any other one is wrong. */
  readonly together?: boolean;
};

type SelfSavingForm<Values extends FieldValues, Output> = LiveForm<Values> & {
  readonly control: Control<Values, unknown, Output>;
  /** What is wrong with a field at this moment, for one that says so while it is being typed. */
  readonly issueOf: (field: keyof Values & string) => string | undefined;
  /** Saves what is valid by now, and leaves alone what is still being typed. */
  readonly saveValid: () => void;
};

/**
 * A form without a Save button. A field saves itself when the user leaves it or picks something in
 * it. What is still being typed is saved too, wherever it is valid, when the screen or the form goes,
 * before an export and when the app is put away. Only changes are saved: anything else would count as
 * an edit, and outdo a real one from another phone.
 */
export function useSelfSavingForm<Values extends FieldValues, Output extends object>(
  schema: z.ZodType<Output, Values> & { readonly shape: FieldSchemas },
  { stored, save, together = false }: Saving<Values, Output>,
): SelfSavingForm<Values, Output> {
  const [opened] = useState(stored);
  const form = useCheckedForm(schema, {
    defaultValues: opened as DefaultValues<Values>,
    mode: 'onTouched',
  });
  const { control } = form;
  const { record, letGo } = useFollowedRecord(form, stored, opened);
  const { values, issues } = useFormIssues(form, schema);

  const names = Object.keys(schema.shape);
  const isUnsaved = (name: string) =>
    unreadableAmounts(control).includes(name) ||
    !saysTheSame(schema.shape[name]!, stored[name], values[name]);
  useUnsavedEntries(names.some(isUnsaved));
  // The others are saved on the way out.
  const lost = issues.find(({ field }) => isUnsaved(field));
  useAskBeforeLosing(lost !== undefined, `One entry isn't saved yet. ${lost?.message}`);

  const isValid = (name: string) =>
    !unreadableAmounts(control).includes(name) &&
    schema.shape[name]?.safeParse(form.getValues()[name]).success === true;

  function saveChanged(valid: readonly string[]): void {
    const fields = Object.fromEntries(valid.map((name) => [name, schema.shape[name]!]));
    const changes = validChanges(fields, record.current.values, form.getValues());
    if (Object.keys(changes).length > 0) save(changes as Partial<Output>);
  }

  const leave = useLatestCallback((left: string) => {
    const concerned = together ? names : [left];
    if (!concerned.every(isValid)) {
      haptic('warning');
      return;
    }
    saveChanged(concerned);
    letGo(concerned);
  });
  const [watch] = useState(() => watchFields(control, leave));

  const saveTyped = useLatestCallback(() => {
    for (const finish of watch.finishTyping) finish();
    const valid = names.filter(isValid);
    saveChanged(valid);
    // Nobody has left the others, so that nothing was said yet.
    const wrong = names.filter((name) => !valid.includes(name)) as FieldPath<Values>[];
    if (wrong.length > 0) void form.trigger(wrong);
  });
  const isOpen = useRef(false);
  // With the layout, as later on the fields are gone, and with them what they know of their texts.
  useLayoutEffect(() => {
    isOpen.current = true;
    const stop = savesTypedEntries(saveTyped);
    return () => {
      stop();
      saveTyped();
      isOpen.current = false;
    };
  }, [saveTyped]);
  useFocusEffect(
    useCallback(
      () => () => {
        if (isOpen.current) saveTyped();
      },
      [saveTyped],
    ),
  );

  return {
    control,
    values,
    issues,
    issueOf: (name) => issues.find(({ field }) => field === name)?.message,
    saveValid: () => saveChanged(names.filter(isValid)),
  };
}
