/*
 * Keeps the form of the billing identity in one place: a hook that loads and saves it, and the
 * fields that edit it. A screen passes the control from the hook to the fields and runs the
 * returned save from a button of its own. Saving merges the changes into the stored identity,
 * confirms with a toast and then tells the caller.
 */
import type { Control } from 'react-hook-form';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import {
  BillingIdentityFormSchema,
  billingIdentityFormValues,
  type BillingIdentityForm,
} from './billing-forms';

export const BILLING_IDENTITY_NOTE =
  'Printed at the top of every invoice PDF and used to sign reminders. Stored encrypted on this device.';

/** The form of who bills, and what its button runs. */
export function useBillingIdentityForm(savedText: string, onSaved = () => {}) {
  // An identity that was never entered is null and becomes a form of blanks, so the first entry
  // and later edits take the same path.
  const stored = billingIdentityFormValues(useStore((state) => state.billingIdentity));
  const form = useRecordForm(BillingIdentityFormSchema, { stored, initial: () => stored });
  return {
    control: form.control,
    save: form.saveChanges((changes) => {
      // Reads the identity at the moment of saving, not the one from the last render, so the
      // changes are laid over what is stored by then.
      const { billingIdentity, setBillingIdentity } = useStore.getState();
      // An empty text in a field that isn't there yet would clear what another phone has entered.
      setBillingIdentity({ name: '', ...billingIdentity, ...changes });
      showToast(savedText);
      // Comes last, so a caller that leaves the screen does so after the identity has been handed
      // to the store.
      onSaved();
    }),
  };
}

/**
 * Input and output are the same type here, since this schema trims and checks text but converts
 * none of it.
 */
type Props = { control: Control<BillingIdentityForm, unknown, BillingIdentityForm> };

export function BillingIdentityFields({ control }: Props) {
  return (
    <>
      <FormTextField
        control={control}
        name="name"
        label="Name"
        placeholder="Dr. Jordan Ellis, MD"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="business"
        label="Practice or business (optional)"
        placeholder="Ellis Medical PLLC"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="email"
        label="Email (optional)"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <FormTextField
        control={control}
        name="phone"
        label="Phone (optional)"
        keyboardType="phone-pad"
      />
      <FormTextField control={control} name="address" label="Address (optional)" multiline />
      <FormTextField
        control={control}
        name="npi"
        label="NPI (optional)"
        keyboardType="number-pad"
      />
      <FormTextField
        control={control}
        name="taxId"
        label="Tax ID / EIN (optional)"
        autoCapitalize="characters"
      />
      <FormTextField
        control={control}
        name="paymentInstructions"
        label="How to pay you (optional)"
        placeholder="ACH: routing 000000000, account 0000"
        multiline
      />
    </>
  );
}
