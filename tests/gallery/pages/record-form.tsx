/*
 * Edits a record that can change underneath the open form. The page's own state plays the stored
 * record: it feeds the form, the sync button overwrites parts of it, and a save merges the form's
 * changes back in. The texts at the end show whether the form is dirty and what is stored, so a
 * clash between edit and sync can be followed.
 */
import { useState } from 'react';
import { useFieldArray } from 'react-hook-form';
import { z } from 'zod';
import { CentsSchema } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Screen } from '@/ui/components/screen';
import { fieldArrayPath } from '@/ui/forms/field-binding';
import { FormInlineMoneyField } from '@/ui/forms/form-inline-money-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { type } from '@/ui/theme/text-styles';

/**
 * Input and output differ for the notes: the form holds a string, and notes that are blank after
 * trimming come out as undefined.
 */
const schema = z.object({
  title: z.string().trim().min(1),
  notes: z.string().transform((notes) => notes.trim() || undefined),
  rateCents: CentsSchema.nullable(),
  caps: z.array(z.object({ cents: CentsSchema.nullable() })),
});

type Shift = z.output<typeof schema>;

const STORED: Shift = {
  title: 'Day shift',
  notes: 'Gate 4',
  rateCents: 15_000,
  caps: [{ cents: 2_000 }],
};

/** An editor over a record that a sync changes while it is open. */
export default function RecordFormPage() {
  const [shift, setShift] = useState(STORED);
  const [saved, setSaved] = useState('');
  // The stored notes turn from undefined back into an empty string, since the form side of the
  // schema takes only strings.
  const form = useRecordForm(schema, {
    stored: { ...shift, notes: shift.notes ?? '' },
    // Blank values in the input shape, with no caps rows.
    initial: () => ({ title: '', notes: '', rateCents: null, caps: [] }),
  });
  const caps = useFieldArray({ control: form.control, name: 'caps' });

  const save = form.saveChanges((changes) => {
    // Merges into the newest record, so a field missing from the changes keeps what a sync wrote.
    // If a sync sets the rate to 18_000 and the changes hold only notes, the rate stays 18_000.
    setShift((newest) => ({ ...newest, ...changes }));
    // Lists the names of the changed fields. An empty set of changes joins to an empty string,
    // which becomes "nothing", as the footer note would otherwise stay hidden.
    setSaved(Object.keys(changes).join(', ') || 'nothing');
  });
  // Changes title and rate and grows the caps from one row to two, but leaves the notes alone, so
  // edits to touched and untouched fields can be compared.
  const sync = () =>
    setShift((newest) => ({
      ...newest,
      title: 'Night shift',
      rateCents: 18_000,
      caps: [{ cents: 2_500 }, { cents: 4_000 }],
    }));

  return (
    <Screen
      footerNote={saved && `Saved: ${saved}`}
      footer={
        <ButtonRow>
          <Button label="Sync" variant="secondary" width="fill" onPress={sync} />
          <Button label="Save" width="fill" onPress={save} />
        </ButtonRow>
      }
    >
      <FormTextField control={form.control} name="title" label="Title" />
      <FormTextField control={form.control} name="notes" label="Notes" />
      <FormMoneyField control={form.control} name="rateCents" label="Rate" />
      {caps.fields.map(({ id }, index) => (
        <FormInlineMoneyField
          key={id}
          control={form.control}
          name={fieldArrayPath('caps', index, 'cents')}
          accessibilityLabel={`Cap ${index + 1}`}
        />
      ))}
      <Text style={type.small}>{form.formState.isDirty ? 'Has changes' : 'Has no changes'}</Text>
      <Text style={type.small} testID="stored">
        {JSON.stringify(shift)}
      </Text>
    </Screen>
  );
}
