/*
 * Shows the first three overdue invoices in a card that leads to the income page, and nothing
 * while none is overdue.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { Card } from '@/ui/components/card';
import { useOverdueInvoices } from '../assignments/use-assignments';
import { OverdueInvoiceRow } from '../invoices/overdue-invoice-row';

const SHOWN = 3;

/** Who is late with paying, the latest first. */
export function OverdueInvoices() {
  const router = useRouter();
  const overdue = useOverdueInvoices();
  if (overdue.length === 0) return null;
  // The title counts all overdue invoices: with five, it says 5 above three rows.
  return (
    <Card
      title={`Overdue invoices · ${overdue.length}`}
      action={{ label: 'Income', onPress: () => router.push(pathTo('income')) }}
      mode="list"
    >
      {overdue.slice(0, SHOWN).map((row) => (
        <OverdueInvoiceRow key={row.invoice.id} {...row} />
      ))}
    </Card>
  );
}
