/*
 * Lets the user edit who sends the invoices and shows the payers below, each leading to its own
 * billing page. The identity goes through a form that is saved by the button in the footer. The
 * payers come straight from the store, and editing them happens on the page that a row opens.
 */
import { useRouter } from 'expo-router';
import { nextInvoiceNumber } from '@/domain/billing/invoice-numbers';
import { payersWithProfiles } from '@/domain/billing/payers';
import { pathTo } from '@/domain/paths';
import { keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import {
  BILLING_IDENTITY_NOTE,
  BillingIdentityFields,
  useBillingIdentityForm,
} from './billing-identity-form';

/** Who bills, and whom. */
export function BillingDetailsScreen() {
  const { from } = usePathParams<{ from?: string }>();
  const leave = useLeave(pathTo('settings'));
  // After saving, the screen closes only if it was opened on behalf of an invoice. Otherwise it
  // stays, and the toast is the confirmation.
  const { control, save } = useBillingIdentityForm('Billing details saved', () => {
    // The invoice that waits for its sender is next.
    if (from === 'invoice') leave();
  });
  return (
    <Screen footer={<Button label="Save" haptic="success" onPress={save} />}>
      <Text style={type.small}>{BILLING_IDENTITY_NOTE}</Text>
      <BillingIdentityFields control={control} />
      <PayersCard />
    </Screen>
  );
}

/**
 * Names the records that it reads, so that changes elsewhere in the store don't concern it. A
 * payer without a profile is listed too, with a text that says so, since its row is the way to add
 * one.
 */
const selectPayers = selector(['assignments', 'hospitals', 'payerProfiles'], (records) =>
  payersWithProfiles(records, records.payerProfiles).map(({ payer, profile }) => ({
    payer,
    details: profile
      ? [profile.billingEmail, keepTogether(`Next ${nextInvoiceNumber(records, profile)}`)]
      : ['No billing profile yet'],
  })),
);

function PayersCard() {
  const router = useRouter();
  const payers = useStore(selectPayers);
  // The blank entries are filtered out below, so a profile without an e-mail address shows only
  // its next number, with no stray separator before it.
  if (payers.length === 0) return null;
  return (
    <Card title="Payers">
      {payers.map(({ payer, details }) => (
        <ListRow
          key={payer}
          icon="business-outline"
          title={payer}
          subtitle={details.filter(Boolean).join(' · ')}
          onPress={() => router.push({ pathname: pathTo('billing', 'payer'), params: { payer } })}
        />
      ))}
    </Card>
  );
}
