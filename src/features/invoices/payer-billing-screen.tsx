/*
 * Edits how one payer is billed: e-mail, address, terms and invoice numbering. The payer named in
 * the route is looked up among those in the records, and only a match opens the form. The form
 * starts from the stored profile, or from a default one, and saving lays the changes over that
 * profile before the screen is left. Below the fields, a line previews the next invoice number
 * from what is typed.
 */
import { Stack } from 'expo-router';
import { nextInvoiceNumber } from '@/domain/billing/invoice-numbers';
import {
  billingProfileFor,
  defaultBillingProfile,
  payerKey,
  payersWithProfiles,
} from '@/domain/billing/payers';
import { pathTo } from '@/domain/paths';
import { keepHyphens } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import {
  PayerBillingFormSchema,
  payerBillingFormValues,
  type PayerBillingForm,
} from './billing-forms';

/** How one payer wants to be billed. */
export function PayerBillingScreen() {
  const { payer: asked = '' } = usePathParams<{ payer?: string }>();
  const payer = useStore((state) => selectPayer(state, asked));
  return payer ? <PayerForm payer={payer} /> : <RecordNotFound kind="payer" />;
}

/** The payer as the app knows them: anybody can write a link, and their words into it. */
const selectPayer = selector(
  ['assignments', 'hospitals', 'payerProfiles'],
  (records, asked: string) => {
    const key = payerKey(asked);
    const payers = payersWithProfiles(records, records.payerProfiles);
    // Both names are compared by their key, but the one returned is the spelling in the records.
    // The title and the saved profile thus never take their wording from the route.
    return payers.find(({ payer }) => payerKey(payer) === key)?.payer;
  },
);

function PayerForm({ payer }: { payer: string }) {
  const leave = useLeave(pathTo('billing', 'details'));
  const stored = payerBillingFormValues(useStore((state) => selectProfile(state, payer)));
  // The form opens with the very values that it takes as stored.
  const form = useRecordForm(PayerBillingFormSchema, { stored, initial: () => stored });
  const { control, values } = form;

  const save = form.saveChanges((changes) => {
    const state = useStore.getState();
    // The profile is read from the store at the moment of saving and not taken from the render.
    // Fields that aren't among the changes keep what is stored by then, and a payer without a
    // profile gets the default one with the changes on top.
    state.savePayerProfile({ ...selectProfile(state, payer), ...changes });
    leave();
  });
  return (
    <Screen footer={<Button label="Save" haptic="success" onPress={save} />}>
      <Stack.Screen options={{ headerTitle: payer }} />
      <Text style={type.small}>
        {`Used on invoices and reminders to ${payer}, for every assignment they pay.`}
      </Text>
      <FormTextField
        control={control}
        name="billingEmail"
        label="Billing email"
        placeholder="ap@agency.example"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <FormTextField
        control={control}
        name="billingAddress"
        label="Billing address (optional)"
        multiline
      />
      <FormTextField
        control={control}
        name="netDays"
        label="Payment terms, days (optional)"
        placeholder="30"
        keyboardType="number-pad"
      />
      <FormTextField
        control={control}
        name="invoicePrefix"
        label="Invoice number prefix"
        placeholder="INV-"
        autoCapitalize="characters"
        autoCorrect={false}
      />
      <FormTextField
        control={control}
        name="nextInvoiceNumber"
        label="Next invoice number"
        keyboardType="number-pad"
      />
      <NextNumber payer={payer} values={values} />
    </Screen>
  );
}

/** What is stored of the payer, under the spelling that it has there. */
const selectProfile = selector(
  ['payerProfiles'],
  ({ payerProfiles }, payer: string) =>
    billingProfileFor(payerProfiles, payer) ?? defaultBillingProfile(payer),
);

function NextNumber({ payer, values }: { payer: string; values: PayerBillingForm }) {
  const assignments = useStore((state) => state.assignments);
  const hospitals = useStore((state) => state.hospitals);
  const typed = Number(values.nextInvoiceNumber);
  // Number turns empty text into 0 and letters into NaN. Both end here, as do 1.5 and -3, and the
  // preview is left out. A typed "7" goes on as 7.
  if (!Number.isSafeInteger(typed) || typed < 1) return null;
  // The typed prefix and number stand in for those of the stored profile, so the preview follows
  // the fields before anything is saved. The prefix is trimmed, so a space typed around it doesn't
  // show.
  const number = nextInvoiceNumber(
    { assignments, hospitals },
    { payer, invoicePrefix: values.invoicePrefix.trim(), nextInvoiceNumber: typed },
  );
  return (
    <Text style={type.small}>
      {`The next invoice without a number becomes ${keepHyphens(number)}.`}
    </Text>
  );
}
