/*
 * Edits the stored tax home in two text fields that save themselves, with no submit button; the
 * state field also shows its validation message.
 */
import { presentFields } from '@/domain/values/present-fields';
import { useStore } from '@/store/store';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { taxHomeFormDefaults, taxHomeFormSchema } from './tax-home-form';

/** Where the user lives and works most, which all travel is measured from. */
export function TaxHomeSetting() {
  const taxHome = useStore((state) => state.taxHome);
  const { control, issueOf } = useSelfSavingForm(taxHomeFormSchema, {
    stored: taxHomeFormDefaults(taxHome),
    save(changes) {
      // Reads the home at the moment of saving, as the rendered one may be older by then. Changes
      // are spread last and win, so a change holding only the state keeps the stored address.
      const { taxHome: newest, setTaxHome } = useStore.getState();
      setTaxHome(presentFields({ ...newest, ...changes }));
    },
  });
  return (
    <>
      <FormTextField
        control={control}
        name="address"
        label="Address"
        placeholder="123 Main St, Austin"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="state"
        label="State"
        placeholder="TX"
        autoCapitalize="characters"
        autoCorrect={false}
        error={issueOf('state')}
      />
    </>
  );
}
