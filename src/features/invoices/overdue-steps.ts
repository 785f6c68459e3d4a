import { router } from 'expo-router';
import type { OverdueStep } from '@/domain/billing/overdue-step';
import { pathTo } from '@/domain/paths';
import type { Invoice } from '@/domain/records/assignment';
import type { Id } from '@/domain/values/id';
import { selectOverdueStep } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import type { IconName } from '@/ui/theme/icon-name';
import { openSendInvoice } from './open-invoice';

export const NOT_SENT = 'Not sent from Velno';

/** How the next step about an overdue invoice is offered. */
export const OVERDUE_STEPS: Readonly<
  Record<OverdueStep['kind'], { label: string; icon: IconName }>
> = {
  match: { label: 'Match deposit', icon: 'cash-outline' },
  send: { label: 'Send invoice', icon: 'document-attach-outline' },
  remind: { label: 'Send reminder', icon: 'notifications-outline' },
};

/**
 * Unknown in the first frame of a screen, which the search among the deposits would hold up. A guess
 * in its place could be tapped just when it changes.
 */
export function useOverdueStep(invoice: Invoice | undefined): OverdueStep | undefined {
  const isDrawn = useDeferredMount();
  return useStore((state) => (isDrawn && invoice ? selectOverdueStep(state, invoice) : undefined));
}

export function takeOverdueStep(step: OverdueStep, assignmentId: Id, invoiceId: Id): void {
  if (step.kind === 'match') router.push(pathTo('deposit', step.depositId));
  else openSendInvoice(assignmentId, invoiceId, step.kind === 'send' ? 'invoice' : 'reminder');
}
