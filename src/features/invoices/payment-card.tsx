/*
 * Shows the payment side of the invoice form: the switch for paid, the date and amount that appear
 * once it is on, and the matched deposits. It keeps no state of its own: values and payments come
 * from the editor, the fields are bound to its control, and the sums are worked out on each
 * render. The deposits are listed whether or not the switch is on.
 */
import { View } from 'react-native';
import { dollars, formatCents as money } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { ContainedRows } from '@/ui/components/contained-rows';
import { ROW_INSET } from '@/ui/components/row-size';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { tones } from '@/ui/theme/tones';
import { DepositRow } from '../deposits/deposit-row';
import type { InvoiceFormState } from './use-invoice-form';

/** Whether an invoice is paid, and by which deposits. */
export function PaymentCard({ editor }: { editor: InvoiceFormState }) {
  const { control, values, payments } = editor;
  const { paid, amountCents, receivedCents } = values;
  // An empty received amount counts as paid in full: with 50000 invoiced, it gives 50000 - 50000 =
  // 0, while 45000 entered gives 5000 missing. An overpayment comes out negative, and the check
  // below then shows no text.
  const missingCents = (amountCents ?? 0) - (receivedCents ?? amountCents ?? 0);
  const depositedCents = sumCents(payments.map((payment) => payment.amountCents));
  // Stays 0 without deposits, so that the hint speaks of the due date and doesn't call the whole
  // amount still open. With 50000 invoiced and 20000 deposited it is 30000.
  const openCents = depositedCents > 0 ? (amountCents ?? 0) - depositedCents : 0;
  const openHint =
    openCents > 0
      ? `${money(openCents)} is still open`
      : 'Unpaid invoices are overdue after the due date';
  return (
    <Card mode="content">
      <FormSwitch
        control={control}
        name="paid"
        label="Payment received"
        hint={paid ? 'Counts toward income received' : openHint}
      />
      {paid ? (
        <>
          <FormDateField control={control} name="paidOn" label="Paid on" />
          <FormMoneyField
            control={control}
            name="receivedCents"
            label="Amount received"
            placeholder={dollars(amountCents ?? 0)}
          />
          {depositedCents > 0 ? (
            <Text style={type.small}>
              {`All payments together, with the ${money(depositedCents)} from matched deposits.`}
            </Text>
          ) : null}
          {missingCents > 0 ? (
            <Text style={styles.missing}>{money(missingCents)} less than invoiced</Text>
          ) : null}
        </>
      ) : null}
      {payments.length > 0 ? (
        <ContainedRows value>
          <View style={styles.payments}>
            {payments.map(({ deposit, amountCents: cents }) => (
              <DepositRow
                key={deposit.id}
                deposit={deposit}
                icon="cash-outline"
                note="Matched deposit"
                cents={cents}
              />
            ))}
          </View>
        </ContainedRows>
      ) : null}
    </Card>
  );
}

const styles = themedStyles(() => ({
  missing: { ...type.small, color: tones.warn.fg, marginTop: -space.xs },
  payments: { marginHorizontal: -ROW_INSET, marginBottom: -space.sm },
}));
