/*
 * Turns a deposit match into short texts: one names its invoices, the other says how the amounts
 * compare.
 */
import type { DepositMatch } from '@/domain/billing/deposit-matches';
import { invoiceTitle } from '@/domain/billing/invoices';
import { formatCents as money } from '@/domain/money/format-cents';
import type { DateKey } from '@/domain/values/date-key';

/** "Invoice INV-0001 + Invoice INV-0002" */
export function matchTitle({ invoices }: DepositMatch, today: DateKey): string {
  return invoices.map(({ invoice }) => invoiceTitle(invoice, today)).join(' + ');
}

/** How the amount of a deposit stands to that of the invoices. */
export function matchKindLabel({ kind, differenceCents }: DepositMatch): string {
  // The sign of `differenceCents` is deposit minus invoices: a short match of -1250 is negated to
  // show 1250. Within fees the sign is dropped, and `more` is shown as it stands.
  switch (kind) {
    case 'exact':
      return 'Exact amount';
    case 'within_fees':
      return `Within fees (${money(Math.abs(differenceCents))})`;
    case 'short':
      return `Short ${money(-differenceCents)}`;
    case 'more':
      return `${money(differenceCents)} more`;
  }
}
