/*
 * Follows the billing of one invoice in the store, selected with today's date, for components to
 * draw from.
 */
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';
import { selectInvoiceBilling, type InvoiceBilling } from './invoice-billing';

export function useInvoiceBilling(assignmentId: Id, invoiceId: Id): InvoiceBilling | undefined {
  const today = useToday();
  return useStore((state) => selectInvoiceBilling(state, assignmentId, invoiceId, today));
}
