/*
 * Draws one overdue invoice as a row titled with its payer, and below it a button for what to do
 * next. The step comes from useOverdueStep, its label and icon from OVERDUE_STEPS, and a tap hands
 * it to takeOverdueStep with the ids of the assignment and the invoice. While there is no step,
 * the area below the row is empty but keeps its height.
 */
import { View } from 'react-native';
import type { InvoiceStatusRow } from '@/domain/billing/invoices';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { registerListRow } from '@/ui/components/list-row-types';
import { LEADING_SIZE, ROW_INSET } from '@/ui/components/row-size';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { InvoiceRow } from './invoice-row';
import { openInvoice } from './open-invoice';
import { NOT_SENT, OVERDUE_STEPS, takeOverdueStep, useOverdueStep } from './overdue-steps';

/** An invoice to chase, named by who owes it, with what to do about it. */
export const OverdueInvoiceRow = registerListRow(function OverdueInvoiceRow(row: InvoiceStatusRow) {
  const { assignment, invoice, payer } = row;
  // Undefined at first, so the note and the button both wait for it. Only a step of kind 'send'
  // brings the note.
  const step = useOverdueStep(invoice);
  return (
    <View>
      <InvoiceRow invoice={invoice} title={payer} onPress={() => openInvoice(row)} />
      <View style={styles.step}>
        {step?.kind === 'send' ? <Text style={styles.note}>{NOT_SENT}</Text> : null}
        {step ? (
          <Button
            {...OVERDUE_STEPS[step.kind]}
            accessibilityLabel={`${OVERDUE_STEPS[step.kind].label} for ${payer}`}
            variant="ghost"
            size="sm"
            onPress={() => takeOverdueStep(step, assignment.id, invoice.id)}
          />
        ) : null}
      </View>
    </View>
  );
});

const styles = themedStyles(() => ({
  // Below the texts of the row, and as high before the step is known.
  step: { alignItems: 'flex-start', marginLeft: LEADING_SIZE + ROW_INSET, minHeight: 36 },
  note: { ...type.small, paddingLeft: space.md },
}));
