/*
 * Shows one invoice as a list row, with its amount, a status badge and a line about its payment.
 * The row combines the invoice with today's date and the deposits matched to it, and the same
 * three inputs feed the status and the payment line, so the two can't be based on different data.
 */
import {
  invoiceDaysOverdue,
  invoiceMoney,
  invoiceStatus,
  invoiceTitle,
} from '@/domain/billing/invoices';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import type { Invoice } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { selectDepositedByInvoice } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useToday } from '@/ui/now';
import { INVOICE_STATUS_META } from './invoice-status';

type Props = {
  invoice: Invoice;
  /** In the place of the invoice's own, where the list is about more than one payer. */
  title?: string;
  /** For titles that are too long to share their line with an amount. */
  valueBelow?: boolean;
  onPress?: () => void;
};

/** An invoice in a list: what it asks for, and how its payment stands. */
export const InvoiceRow = registerListRow(function InvoiceRow(props: Props) {
  const { invoice, onPress } = props;
  const today = useToday();
  // Undefined when no deposit is matched to this invoice. Selecting its own sum, not the whole
  // map, ties the row to a plain number.
  const depositedCents = useStore((state) => selectDepositedByInvoice(state).get(invoice.id));
  const status = invoiceStatus(invoice, today, depositedCents);
  const title = props.title ?? invoiceTitle(invoice, today);
  const subtitle = paymentText(invoice, today, depositedCents);
  const amount = money(invoice.amountCents);
  const badge = INVOICE_STATUS_META[status];
  // The spoken label repeats the badge and the amount, as they would otherwise depend on how the
  // row's parts are read out.
  return (
    <ListRow
      icon="document-text-outline"
      title={title}
      subtitle={subtitle}
      value={amount}
      valueBelow={props.valueBelow}
      footer={<Badge {...badge} />}
      accessibilityLabel={[title, subtitle, badge.label, amount].join(', ')}
      onPress={onPress}
    />
  );
});

function paymentText(invoice: Invoice, today: DateKey, depositedCents?: Cents): string {
  const { paidOn, dueOn, amountCents } = invoice;
  const { receivedCents } = invoiceMoney(invoice, depositedCents);
  // What goes without saying is left out: the full amount for a paid invoice, nothing for an open
  // one. So 85_000 received of a paid 100_000 is mentioned, and so is a part payment of 40_000 on
  // an open one.
  const isOther = receivedCents !== (paidOn ? amountCents : 0);
  const received = isOther ? ` · ${money(receivedCents)} received` : '';
  // A paid invoice returns here, before lateness is worked out, so it never reads as late.
  if (paidOn) return `Paid ${formatDateBeside(paidOn, today)}${received}`;
  const daysOverdue = invoiceDaysOverdue(invoice, today, depositedCents);
  const late = daysOverdue > 0 ? ` · ${plural(daysOverdue, 'day')} late` : '';
  return `Due ${formatDateBeside(dueOn, today)}${late}${received}`;
}
