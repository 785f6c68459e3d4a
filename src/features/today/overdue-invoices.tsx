import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { Card } from '@/ui/components/card';
import { useOverdueInvoices } from '../assignments/use-assignments';
import { InvoiceRow } from '../invoices/invoice-row';
import { openInvoice, openSendInvoice } from '../invoices/open-invoice';

const SHOWN = 3;

/** Who is late with paying, the latest first. */
export function OverdueInvoices() {
  const router = useRouter();
  const overdue = useOverdueInvoices();
  if (overdue.length === 0) return null;
  return (
    <Card
      title={`Overdue invoices · ${overdue.length}`}
      action={{ label: 'Income', onPress: () => router.push(pathTo('income')) }}
      mode="list"
    >
      {overdue.slice(0, SHOWN).map((row) => {
        const { assignment, invoice, payer } = row;
        return (
          <InvoiceRow
            key={invoice.id}
            invoice={invoice}
            title={payer}
            onPress={() => openInvoice(row)}
            onRemind={() => openSendInvoice(assignment.id, invoice.id, 'reminder')}
          />
        );
      })}
    </Card>
  );
}
