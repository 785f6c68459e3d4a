import { INVOICE_STATUS_LABEL, type InvoiceStatus } from '@/domain/billing/invoices';
import type { BadgeMeta } from '@/ui/format/badges';

/** Whether an invoice waits for its money. */
export const INVOICE_STATUS_META: Readonly<Record<InvoiceStatus, BadgeMeta>> = {
  due: { label: INVOICE_STATUS_LABEL.due, tone: 'info', icon: 'time-outline' },
  overdue: { label: INVOICE_STATUS_LABEL.overdue, tone: 'danger', icon: 'alert-circle' },
  paid: { label: INVOICE_STATUS_LABEL.paid, tone: 'success', icon: 'checkmark-circle' },
};
