import { INVOICE_CONTACT_LABEL } from '@/domain/billing/invoice-emails';
import type { InvoiceContactKind } from '@/domain/records/invoice-contact';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { relative } from '@/ui/format/dates';
import { type } from '@/ui/theme/text-styles';
import type { InvoiceBilling } from './invoice-billing';

type Props = Pick<InvoiceBilling, 'contacts' | 'status'> & {
  /** What the form holds can't be saved, and would be sent as it was before. */
  disabled: boolean;
  onSend: (kind: InvoiceContactKind) => void;
};

/** How an invoice that isn't paid yet gets to its payer. */
export function InvoiceSendActions({ contacts, status, disabled, onSend }: Props) {
  if (status === 'paid') return null;
  const isOverdue = status === 'overdue';
  return (
    <Card title="Send">
      <Text style={type.small}>{lastContactText(contacts)}</Text>
      <ButtonRow>
        <Button
          label="Send invoice"
          icon="document-attach-outline"
          variant={isOverdue ? 'secondary' : 'primary'}
          size="bar"
          width="fill"
          disabled={disabled}
          onPress={() => onSend('invoice')}
        />
        {isOverdue ? (
          <Button
            label="Send reminder"
            icon="notifications-outline"
            size="bar"
            width="fill"
            disabled={disabled}
            onPress={() => onSend('reminder')}
          />
        ) : null}
      </ButtonRow>
    </Card>
  );
}

function lastContactText([last]: InvoiceBilling['contacts']): string {
  if (!last) return 'Send a PDF of this invoice to the payer.';
  const sent = `${INVOICE_CONTACT_LABEL[last.kind]} ${relative(last.at)}`;
  return last.to ? `${sent} to ${last.to}` : sent;
}
