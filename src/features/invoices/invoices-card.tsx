/*
 * Lists an assignment's invoices under their totals, and notes in the footer what hasn't been
 * billed. `InvoicesCard` merges the stored work with the pay terms that are being typed, and
 * `Invoices` computes income and the unbilled amount from the result. Nothing is changed here:
 * adding and opening both go out through `onOpen`.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import { uninvoicedCents } from '@/domain/billing/invoice-amount';
import { assignmentIncome } from '@/domain/billing/invoices';
import { payerLabel } from '@/domain/billing/payers';
import type { PayTerms } from '@/domain/records/pay-terms';
import { compareText } from '@/domain/text/compare-text';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ROW_INSET } from '@/ui/components/row-size';
import { useToday } from '@/ui/now';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useAssignmentWork } from '../assignments/use-assignments';
import { InvoiceRow } from './invoice-row';
import { uninvoicedNote } from './pay-left-open';

type Props = {
  assignmentId: Id;
  /** The terms as they are being typed; nothing when the assignment has none of its own. */
  pay: PayTerms | undefined;
  /** Hears of "new" when one is to be added. */
  onOpen: (invoiceId: Id) => void;
};

/** What was billed for an assignment, and what came in. */
export function InvoicesCard({ assignmentId, pay, onOpen }: Props) {
  const stored = useAssignmentWork(assignmentId);
  // The typed terms replace the stored ones even when they are undefined, so the totals follow the
  // form before it is saved. The merged object is memoized because both calculations below depend
  // on its identity; a fresh one on each render would repeat them each time.
  const work = useMemo(
    () => stored && { ...stored, assignment: { ...stored.assignment, pay } },
    [pay, stored],
  );
  // Without stored work there is no card at all, not an empty one.
  return work ? <Invoices work={work} onOpen={onOpen} /> : null;
}

function Invoices({ work, onOpen }: { work: AssignmentWork } & Pick<Props, 'onOpen'>) {
  const { assignment, hospital } = work;
  const today = useToday();
  const deposits = useStore((state) => state.deposits);
  // Depends on today as well, since an unpaid invoice can become overdue without any change to the
  // records.
  const income = useMemo(() => assignmentIncome(work, today, deposits), [deposits, today, work]);
  const openCents = useMemo(() => uninvoicedCents(work), [work]);
  // Copied first because `sort` reorders an array in place, and this one belongs to the store.
  // Swapping `b` and `a` puts the newest first: one sent on 2025-04-04 comes before one of
  // 2025-03-05. Invoices sent on the same day keep their stored order.
  const invoices = [...(assignment.invoices ?? [])].sort((a, b) => compareText(b.sentOn, a.sentOn));
  // Shared by the card's action and the empty state's button; "new" is the id that the editor
  // takes for an invoice that doesn't exist yet.
  const add = () => onOpen('new');
  // The totals appear once there is an invoice, and the overdue line once something is late. The
  // footer is set in both cases, so unbilled pay shows even before the first invoice.
  return (
    <Card
      title={invoices.length > 0 ? `Invoices · ${invoices.length}` : 'Invoices'}
      action={{ label: 'Add', onPress: add }}
      mode="list"
      footer={uninvoicedNote(openCents)}
    >
      {invoices.length > 0 ? (
        <>
          <View style={styles.income}>
            <AmountLine label="Invoiced" cents={income.invoicedCents} />
            <AmountLine label="Received" cents={income.receivedCents} />
            {income.overdueCents > 0 ? (
              <AmountLine label="Overdue" cents={income.overdueCents} />
            ) : null}
            <AmountLine label="Outstanding" cents={income.outstandingCents} total />
          </View>
          {invoices.map((invoice) => (
            <InvoiceRow
              key={invoice.id}
              invoice={invoice}
              valueBelow
              onPress={() => onOpen(invoice.id)}
            />
          ))}
        </>
      ) : (
        <EmptyState
          size="inline"
          icon="document-text-outline"
          title="No invoices yet"
          message={`Add one when you bill ${payerLabel(assignment, hospital)} to track when it’s due and paid.`}
          action={{ label: 'Add invoice', icon: 'add', onPress: add }}
        />
      )}
    </Card>
  );
}

const styles = themedStyles(() => ({
  income: { gap: space.sm, padding: ROW_INSET },
}));
