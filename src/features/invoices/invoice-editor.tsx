/*
 * Turns the ids in the path into records, then lets the user edit, send or delete an invoice.
 * `InvoiceEditor` looks up the assignment's work, the invoice's billing and an optional deposit,
 * and shows a not-found screen when there is no record to edit. `Editor` keeps what is typed in
 * the form hook and derives the status from it, so the buttons react before anything is saved.
 * Saving and deleting hand their store write to `close`, while a send step writes first and then
 * moves on without it.
 */
import { Stack } from 'expo-router';
import { useMemo } from 'react';
import { View } from 'react-native';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import { invoiceStatus } from '@/domain/billing/invoices';
import { daysBetween } from '@/domain/dates/calendar-days';
import { pathTo } from '@/domain/paths';
import type { Deposit } from '@/domain/records/deposit';
import { keepDots, plural } from '@/domain/text/phrases';
import { parseCents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { NotesCard } from '@/ui/components/notes-card';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useAssignmentWork } from '../assignments/use-assignments';
import { BilledWork } from './billed-work';
import type { InvoiceBilling } from './invoice-billing';
import { InvoiceSendActions } from './invoice-send-actions';
import { takeOverdueStep } from './overdue-steps';
import { PaymentCard } from './payment-card';
import { useInvoiceBilling } from './use-invoice-billing';
import { useInvoiceForm } from './use-invoice-form';

/**
 * Stands in the path where an invoice's id would be, so that a missing billing isn't taken for an
 * invoice that can't be found.
 */
const NEW = 'new';

/**
 * Path parameters arrive as text, which is why the amount is a string here although
 * `openInvoiceForDeposit` pushes it as a number.
 */
type Params = { id: Id; assignmentId: Id; depositId?: Id; amountCents?: string };

/** Adds an invoice to an assignment, or changes one. */
export function InvoiceEditor() {
  const { id, assignmentId, depositId, amountCents } = usePathParams<Params>();
  const whole = useStore(({ deposits }) => findById(deposits, depositId));
  // The amount in the path may be a part of the deposit: with 40000 for a deposit of 100_000, the
  // form gets a copy that holds 40_000. Where it is absent or comes out as 0, the whole deposit
  // counts. The memo keeps the copy's identity while neither input changes.
  const deposit = useMemo(
    () => whole && { ...whole, amountCents: parseCents(Number(amountCents)) || whole.amountCents },
    [amountCents, whole],
  );
  const work = useAssignmentWork(assignmentId);
  const billing = useInvoiceBilling(assignmentId, id);
  // An assignment without work gives no record, and neither does an id other than "new" without
  // billing. A new invoice needs the work alone.
  const stored = work && (billing || id === NEW) ? { work, billing, deposit } : undefined;
  // Without its work there is no assignment to go back to, so the way out is the list of shifts.
  const leave = useLeave(work ? pathTo('assignment', assignmentId) : pathTo('shifts'));
  const { record, close } = useClosingRecord(stored, leave);
  if (!record) return <RecordNotFound kind="invoice" />;
  return <Editor {...record} close={close} />;
}

type Props = {
  work: AssignmentWork;
  /** None for a new invoice. */
  billing: InvoiceBilling | undefined;
  /** What a new one is made for, if its pay came first: its amount is that of this invoice. */
  deposit: Deposit | undefined;
  /**
   * Takes the store write as a callback instead of running after it, so that leaving the screen
   * and changing the record are handled in one place.
   */
  close: (change: () => void) => void;
};

function Editor({ work, billing, deposit, close }: Props) {
  const { assignment } = work;
  const invoice = billing?.invoice;
  const editor = useInvoiceForm(work, invoice, deposit);
  const { control, values, issues } = editor;
  const { sentOn, dueOn, paid } = values;
  const today = useToday();
  // As it will be saved: nobody is reminded of what isn't late, or is paid.
  const status =
    invoice &&
    invoiceStatus(
      { ...invoice, dueOn, paidOn: paid ? values.paidOn : undefined },
      today,
      // What covered a paid one pays nothing of it once it is open again.
      invoice.paidOn ? 0 : billing.depositedCents,
    );
  // False for a new invoice, which has no status yet, and for one that is marked as paid in the
  // form. Otherwise the send card below holds the primary button, and Save steps back to
  // secondary.
  const hasNextStep = status !== undefined && status !== 'paid';

  // The store is touched in the innermost callback: first the user confirms, then `close` takes
  // over, and the deletion runs inside it as one that can be undone. The assignment's id goes
  // along because an invoice is stored within its assignment.
  const askToDelete = (invoiceId: Id) =>
    confirmDelete('Delete invoice?', undefined, () =>
      close(() =>
        deleteUndoably('Invoice', () =>
          useStore.getState().deleteInvoice(assignment.id, invoiceId),
        ),
      ),
    );

  // The footer names the first issue alone, but a single one is enough to disable both Save and
  // the send steps. Once it is solved, the next one takes its place.
  return (
    <Screen
      footerNote={issues[0]?.message}
      footer={
        <Button
          label={invoice ? 'Save' : 'Add invoice'}
          // Sending it saves it, too.
          variant={hasNextStep ? 'secondary' : 'primary'}
          haptic="success"
          disabled={issues.length > 0}
          onPress={editor.save(close)}
        />
      }
    >
      <Stack.Screen options={{ title: invoice ? 'Invoice' : 'New invoice' }} />
      <Text style={type.small}>{keepDots(`${assignment.title} · ${editor.payer}`)}</Text>
      {/* What an accepted offer pays beside its shifts stands in them. */}
      {invoice ? null : <NotesCard notes={assignment.notes} />}
      <View style={styles.amount}>
        <FormMoneyField control={control} name="amountCents" label="Amount" />
        <BilledWork work={work} editor={editor} />
      </View>
      <FormTextField
        control={control}
        name="reference"
        label="Invoice number (optional)"
        placeholder="INV-1042"
        autoCapitalize="characters"
      />
      <FormDateField control={control} name="sentOn" label="Sent" onChange={editor.moveDueDate} />
      <View style={styles.due}>
        <FormDateField control={control} name="dueOn" label="Due" onChange={editor.movePaidDate} />
        <Text style={type.small}>{plural(daysBetween(sentOn, dueOn), 'day')} after sending</Text>
      </View>
      <PaymentCard editor={editor} />
      {billing && status ? (
        <>
          <InvoiceSendActions
            invoice={billing.invoice}
            contacts={billing.contacts}
            status={status}
            disabled={issues.length > 0}
            onStep={(step) =>
              editor.save((write) => {
                // The step gets ids, not the form's values, so the typed changes have to be in the
                // store before it starts. Called the other way round, it would work from the
                // invoice as it was before.
                write();
                takeOverdueStep(step, assignment.id, billing.invoice.id);
              })()
            }
          />
          <Button
            label="Delete invoice"
            icon="trash-outline"
            variant="dangerGhost"
            onPress={() => askToDelete(billing.invoice.id)}
          />
        </>
      ) : null}
    </Screen>
  );
}

const styles = themedStyles(() => ({
  amount: { gap: space.sm },
  due: { gap: space.sm },
}));
