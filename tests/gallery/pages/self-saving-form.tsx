/*
 * Runs a self-saving form against state held by the page, which plays the part of the store.
 * `Fields` gets the stored inputs and reports changes through `save`; the page merges them, logs
 * which keys came, and hands the result back down. Both the log and the stored inputs are printed,
 * so the effect of each button can be read off the page. Sync changes the stored notes from
 * outside while the fields may be mounted, and Close unmounts them.
 */
import { useState } from 'react';
import { z } from 'zod';
import { CentsSchema } from '@/domain/values/cents';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Screen } from '@/ui/components/screen';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormTextField } from '@/ui/forms/form-text-field';
import { FormTokenField } from '@/ui/forms/form-token-field';
import { optionalText, usStateText } from '@/ui/forms/schema-fields';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { type } from '@/ui/theme/text-styles';

/**
 * An amount may be `null` or 0 and up; -1 is refused with the message given here.
 */
const schema = z.object({
  state: usStateText('Use a two-letter US state code, e.g. TX.'),
  notes: optionalText,
  premiumsCents: CentsSchema.min(0, 'Enter an amount of 0 or more.').nullable(),
  words: z.array(z.string()),
});
type Inputs = z.output<typeof schema>;

/**
 * Amounts are whole cents, so 96_000 is $960.00.
 */
const STORED: Inputs = { state: 'MN', notes: 'Gate 4', premiumsCents: 96_000, words: [] };

/** Fields that save themselves, one by one or only together. */
export default function SelfSavingFormPage() {
  const [inputs, setInputs] = useState(STORED);
  const [saves, setSaves] = useState<string[]>([]);
  // The inputs and the log live outside `Fields`, so they outlast its unmounting, and a save made
  // while it closes still has somewhere to go.
  const [isOpen, setOpen] = useState(true);
  const [together, setTogether] = useState(false);
  const { run } = useBusyAction();
  // Both setters work from the newest state, so two calls before the next render keep both changes
  // and both entries. A call with `state` and `notes` in one object logs a single "state+notes";
  // two separate calls log two entries.
  const save = (changes: Partial<Inputs>) => {
    setInputs((newest) => ({ ...newest, ...changes }));
    setSaves((earlier) => [...earlier, Object.keys(changes).join('+')]);
  };
  // Writes to the same log as `save`, so the printed order shows whether a save came before or
  // after the share.
  const share = async () => setSaves((earlier) => [...earlier, 'shared']);
  return (
    <Screen
      footer={
        <ButtonRow>
          <Button
            label="Sync"
            variant="secondary"
            onPress={() => setInputs((newest) => ({ ...newest, notes: 'Gate 5' }))}
          />
          <Button label="Together" variant="secondary" onPress={() => setTogether(true)} />
          <Button label="Close" variant="secondary" onPress={() => setOpen(false)} />
          <Button label="Share" onPress={() => void run('share', share)} />
        </ButtonRow>
      }
    >
      {isOpen ? <Fields stored={inputs} save={save} together={together} /> : null}
      <Text style={type.small}>Saves: {saves.join(', ') || 'none'}</Text>
      <Text style={type.small} testID="stored">
        {JSON.stringify(inputs)}
      </Text>
    </Screen>
  );
}

type Props = { stored: Inputs; save: (changes: Partial<Inputs>) => void; together: boolean };

function Fields({ stored, save, together }: Props) {
  // The text fields work on strings, so a missing state or note becomes an empty one, while a
  // missing amount may stay `null`.
  const { control, issueOf } = useSelfSavingForm(schema, {
    stored: { ...stored, state: stored.state ?? '', notes: stored.notes ?? '' },
    save,
    together,
  });
  return (
    <>
      <FormTextField control={control} name="state" label="State" error={issueOf('state')} />
      <FormTextField control={control} name="notes" label="Notes" />
      <FormMoneyField control={control} name="premiumsCents" label="Premiums" />
      <FormTokenField control={control} name="words" label="Words" />
    </>
  );
}
