import { useState } from 'react';
import type { DefaultValues, FieldValues, UseFormReturn } from 'react-hook-form';
import type { z } from 'zod';
import { changedFields } from './record-changes';
import { unreadableAmounts } from './unreadable-amounts';
import { useAskBeforeLosing } from './use-ask-before-losing';
import { useFollowedRecord } from './use-followed-record';
import { useFormIssues, type LiveForm } from './use-form-issues';
import { useSchemaForm } from './use-schema-form';

type Source<Values> = {
  /** The stored record as the form shows it, at every draw. None while there is no such record. */
  readonly stored: Values | undefined;
  /** What a new record starts from. Asked once, when the form opens. */
  readonly initial: () => Values;
};

type RecordForm<Values extends FieldValues, Output> = UseFormReturn<Values, unknown, Output> &
  LiveForm<Values> & {
    /**
     * Gives what a Save button runs. Once the form is valid, `save` hears what the user changed, to
     * be laid over the record as it is stored then, and beside it all that the form says. Of a new
     * record everything is a change.
     */
    saveChanges(save: (changes: Partial<Output>, all: Output) => void): () => void;
  };

/**
 * The form of an editor. While it is open, a sync, another screen or another phone may change the
 * record: what the user hasn't touched shows the record as it now is, and is not saved. Going back
 * from its screen asks before anything typed is lost.
 */
export function useRecordForm<Values extends FieldValues, Output extends object>(
  schema: z.ZodType<Output, Values>,
  { stored, initial }: Source<Values>,
): RecordForm<Values, Output> {
  const [opened] = useState(() => stored ?? initial());
  const form = useSchemaForm(schema, { defaultValues: opened as DefaultValues<Values> });
  const { record } = useFollowedRecord(form, stored, opened);
  const live = useFormIssues(form, schema);
  const [handedOn, setHandedOn] = useState<Values>();
  const hasEntries = form.formState.isDirty || unreadableAmounts(form.control).length > 0;
  useAskBeforeLosing(hasEntries && live.values !== handedOn);

  return {
    ...form,
    ...live,
    saveChanges: (save) => {
      const submit = form.handleSubmit((all) => {
        // Not all of it is kept in the record: a letter is sent, and the form stays as it is.
        setHandedOn(live.values);
        const { values, isStored } = record.current;
        save(isStored ? changedFields(schema, values, form.getValues(), all) : all, all);
      });
      return () => void submit();
    },
  };
}
