/*
 * Offers the assignments to which an invoice for a deposit can be added, and starts that invoice.
 * Picking a listed assignment and creating a new one both end in `addTo`, which works out the
 * cents for the invoice and opens it with the deposit's id. The parent hears of the result through
 * `onAdded`, which is handed to `useRecordMade` together with a selector of invoice ids.
 */
import { useMemo } from 'react';
import { assignmentsByLikelyPayer, centsForDeposit } from '@/domain/billing/invoice-for-deposit';
import type { Deposit } from '@/domain/records/deposit';
import type { Cents } from '@/domain/values/cents';
import type { Id } from '@/domain/values/id';
import { selectWorkRecords } from '@/store/income-selectors';
import { selectAssignmentsByClaim } from '@/store/selectors';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { useRecordMade } from '@/ui/navigation/use-record-made';
import { AssignmentPicker } from '../assignments/assignment-picker';
import { useNewAssignment } from '../assignments/open-assignment';
import { openInvoiceForDeposit } from '../invoices/open-invoice';

type Props = {
  deposit: Deposit;
  /** What of it is left for invoices. */
  amountCents: Cents;
  /** Hears of the invoice that was made for the deposit. */
  onAdded: (invoiceId: Id) => void;
};

/** For pay that came without an invoice: an agency may pay by timesheet. */
export function AddInvoice({ deposit, amountCents, onAdded }: Props) {
  const records = useStore(selectWorkRecords);
  const claims = useStore(selectAssignmentsByClaim);
  // The spread replaces the deposit's own amount with what is left of it: with 50000 cents paid
  // and 20000 left, payers are ranked for 20000.
  const choices = useMemo(
    () => assignmentsByLikelyPayer({ ...deposit, amountCents }, records, claims),
    [amountCents, claims, deposit, records],
  );

  const leaveForInvoice = useRecordMade(invoiceIds, onAdded);
  const addTo = (assignmentId: Id) => {
    leaveForInvoice();
    const paid = { date: deposit.date, amountCents };
    // The state is read at the moment of the call, not at the last render, so an assignment that
    // was created just before is looked up in current data.
    const cents = centsForDeposit(useStore.getState(), assignmentId, paid, claims);
    openInvoiceForDeposit(assignmentId, deposit.id, cents);
  };
  const createAssignment = useNewAssignment(addTo);
  return (
    <AssignmentPicker
      placement="button"
      label="Add invoice"
      assignments={choices}
      value={undefined}
      onChange={(assignmentId) => assignmentId && addTo(assignmentId)}
      onCreate={() => createAssignment(deposit.date)}
    />
  );
}

/**
 * An assignment without an `invoices` field adds no ids. Defined outside the component, the
 * selector stays the same function from render to render.
 */
const invoiceIds = ({ assignments }: StoreState) =>
  assignments.flatMap(({ invoices = [] }) => invoices.map(({ id }) => id));
