/*
 * Offers the next steps for an unpaid invoice, with the most useful one as the primary button. An
 * overdue invoice asks `useOverdueStep` for its step, while one that is merely due can just be
 * sent. The card doesn't act itself: it passes the chosen step to `onStep`, and the editor saves
 * the form before taking it.
 */
import { INVOICE_CONTACT_LABEL } from '@/domain/billing/invoice-emails';
import type { InvoiceStatus } from '@/domain/billing/invoices';
import type { OverdueStep } from '@/domain/billing/overdue-step';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { relative } from '@/ui/format/dates';
import { type } from '@/ui/theme/text-styles';
import type { InvoiceBilling } from './invoice-billing';
import { NOT_SENT, OVERDUE_STEPS, useOverdueStep } from './overdue-steps';

type Props = Pick<InvoiceBilling, 'invoice' | 'contacts' | 'status'> & {
  /** What the form holds can't be saved, and would be sent as it was before. */
  disabled: boolean;
  onStep: (step: OverdueStep) => void;
};

/** How an invoice that isn't paid yet gets to its payer, and to its money. */
export function InvoiceSendActions({ invoice, contacts, status, disabled, onStep }: Props) {
  // Called ahead of the return for paid invoices because hooks must run in the same order on each
  // render; without an overdue invoice it gets undefined.
  const overdueStep = useOverdueStep(status === 'overdue' ? invoice : undefined);
  if (status === 'paid') return null;
  const next = overdueStep ?? SEND;
  const steps = status === 'overdue' ? stepsFor(next) : [SEND];
  // While the step of an overdue invoice isn't known, `next` falls back to sending. The buttons
  // keep their places but stay disabled, so nobody taps one that is about to change.
  const isUnknown = status === 'overdue' && !overdueStep;
  return (
    <Card title="Send">
      <Text style={type.small}>
        {next.kind === 'match'
          ? 'A deposit looks like its payment.'
          : lastContactText(contacts, status)}
      </Text>
      <ButtonRow>
        {steps.map((step) => (
          <Button
            key={step.kind}
            {...OVERDUE_STEPS[step.kind]}
            variant={step.kind === next.kind ? 'primary' : 'secondary'}
            size="bar"
            width="fill"
            disabled={disabled || isUnknown}
            onPress={() => onStep(step)}
          />
        ))}
      </ButtonRow>
    </Card>
  );
}

const SEND: OverdueStep = { kind: 'send' };

/** Whoever sent it by other means can remind the payer of it here. */
const stepsFor = (next: OverdueStep): readonly OverdueStep[] =>
  next.kind === 'match' ? [SEND, next] : [SEND, { kind: 'remind' }];

/**
 * Reads the first contact as the latest one, so the list has to come newest first. Without any, an
 * overdue invoice gets its own text; a contact without an address leaves out the "to" part.
 */
function lastContactText([last]: InvoiceBilling['contacts'], status: InvoiceStatus): string {
  if (!last) return status === 'overdue' ? NOT_SENT : 'Send a PDF of this invoice to the payer.';
  const sent = `${INVOICE_CONTACT_LABEL[last.kind]} ${relative(last.at)}`;
  return last.to ? `${sent} to ${last.to}` : sent;
}
