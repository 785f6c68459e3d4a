import { useEffect, useMemo, useState } from 'react';
import type { z } from 'zod';
import { workOfAssignment, type AssignmentWork } from '@/domain/billing/assignment-work';
import { paymentsFor, withAmount } from '@/domain/billing/deposits';
import {
  billableShifts,
  invoiceNetDays,
  proposedInvoiceCents,
  tickedAtFirst,
  tickedCents,
  withBilledWork,
} from '@/domain/billing/invoice-amount';
import { tickedForDeposit } from '@/domain/billing/invoice-for-deposit';
import { billingProfileFor, payerLabel } from '@/domain/billing/payers';
import { addDays, daysBetween, earlierDay } from '@/domain/dates/calendar-days';
import { sumCents } from '@/domain/money/sums';
import type { Invoice } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { presentFields } from '@/domain/values/present-fields';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useToday } from '@/ui/now';
import { invoiceFormDefaults, invoiceFormSchema } from './invoice-form';
import { hideSendOffer, offerToSend } from './open-invoice';

export type InvoiceFormState = ReturnType<typeof useInvoiceForm>;

/** The form of an invoice, or of a new one for the work that none has billed. */
export function useInvoiceForm(
  work: AssignmentWork,
  invoice: Invoice | undefined,
  /** The pay that a new invoice is for, where that came first. */
  paidBy?: Deposit,
) {
  const { assignment, hospital } = work;
  const today = useToday();
  const firstDay = paidBy?.date ?? today;
  const payer = payerLabel(assignment, hospital);
  const profile = useStore(({ payerProfiles }) => billingProfileFor(payerProfiles, payer));
  const netDays = invoiceNetDays(assignment.pay, profile, hospital?.pay);
  const [chosenSentOn, setChosenSentOn] = useState<DateKey>();
  const [chosenIds, setChosenIds] = useState<readonly Id[]>();

  // What is proposed for a new invoice is followed like a stored record, until it is touched.
  const isNew = invoice === undefined;
  const proposalDay = chosenSentOn ?? firstDay;
  const suggestedCents = useMemo(() => {
    if (!isNew) return undefined;
    if (paidBy) return paidBy.amountCents;
    // Shifts that the user has ticked stay ticked on another day, and so does their sum.
    return chosenIds
      ? tickedCents(billableShifts(work, { sentOn: proposalDay }), chosenIds)
      : proposedInvoiceCents(work, proposalDay);
  }, [chosenIds, isNew, paidBy, proposalDay, work]);
  const deposits = useStore((state) => state.deposits);
  const [typedCents, setTypedCents] = useState<Cents | null>(null);
  // What its deposits pay, and whether that is all, goes by the amount as it stands in the form.
  const asTyped = useMemo(
    () => invoice && withAmount(invoice, typedCents ?? invoice.amountCents, deposits),
    [deposits, invoice, typedCents],
  );
  const payments = useMemo(
    () => (asTyped ? paymentsFor(asTyped, deposits) : []),
    [asTyped, deposits],
  );
  const depositedCents = sumCents(payments.map(({ amountCents }) => amountCents));
  /**
   * What is paid was most likely paid when it was due. Who never sent an invoice leaves its day at
   * today, and then the work tells.
   */
  const likelyPaidOn = (sent: DateKey, due: DateKey) => {
    const isDated = !isNew || sent !== today;
    return earlierDay(isDated ? due : addDays(assignment.endDate, netDays), today);
  };
  const stored = invoiceFormDefaults(
    invoice && asTyped && { ...asTyped, amountCents: invoice.amountCents },
    {
      today: firstDay,
      paidOn: isNew && !paidBy ? likelyPaidOn(today, today) : firstDay,
      netDays,
      suggestedCents,
      depositedCents,
    },
  );
  const form = useRecordForm(invoiceFormSchema, { stored, initial: () => stored });
  const { values, issues } = form;
  const { sentOn, dueOn, amountCents } = values;
  if (amountCents !== typedCents) setTypedCents(amountCents);

  const asked = useMemo(
    () => ({ id: invoice?.id, sentOn, amountCents: amountCents ?? 0 }),
    [amountCents, invoice?.id, sentOn],
  );
  const shifts = useMemo(
    () => billableShifts(work, { id: invoice?.id, sentOn }),
    [invoice?.id, sentOn, work],
  );
  const tickedFor = paidBy ? tickedForDeposit : tickedAtFirst;
  const ticked = useMemo(() => {
    const chosen = values.ticked ?? tickedFor(work, asked);
    // Another phone may have billed some of them meanwhile.
    return shifts.map(({ id }) => id).filter((id) => chosen.includes(id));
  }, [asked, shifts, tickedFor, values.ticked, work]);

  /** The day of payment goes along, unless the user or a deposit has said it. */
  const movePaidDate = (nextDueOn: DateKey, nextSentOn = sentOn) => {
    const isLikely = values.paidOn === likelyPaidOn(sentOn, dueOn);
    if (!isLikely || paidBy || payments.length > 0) return;
    form.setValue('paidOn', likelyPaidOn(nextSentOn, nextDueOn), { shouldDirty: true });
  };

  useEffect(() => {
    // The offer would send the invoice without what is put right here.
    if (!isNew) hideSendOffer();
  }, [isNew]);

  return {
    control: form.control,
    values,
    issues,
    payer,
    /** The invoice as it stands in the form, … */
    asked,
    /** … the shifts that it may bill, and those that it does. */
    shifts,
    ticked,
    /** The amount goes along, unless the user asks for another one than that of the shifts. */
    tick: (ids: Id[]) => {
      const isTheirs = !amountCents || amountCents === tickedCents(shifts, ticked);
      const touched = { shouldDirty: true, shouldTouch: true };
      setChosenIds(ids);
      form.setValue('ticked', ids, touched);
      if (isTheirs) form.setValue('amountCents', tickedCents(shifts, ids) || null, touched);
    },
    /** The deposits that paid it. */
    payments,
    /** The days to pay stay the same when an invoice is sent on another day. */
    moveDueDate: (chosen: DateKey) => {
      const nextDueOn = addDays(chosen, daysBetween(sentOn, dueOn));
      form.setValue('dueOn', nextDueOn, { shouldDirty: true });
      movePaidDate(nextDueOn, chosen);
      setChosenSentOn(chosen);
    },
    movePaidDate,
    setAmount: (cents: Cents) =>
      form.setValue('amountCents', cents, { shouldDirty: true, shouldTouch: true }),
    /**
     * Gives what a button runs that saves the invoice. Once the form is valid, `act` hears what
     * writes it, so that a screen can close around it.
     */
    save: (act: (write: () => void) => void) =>
      form.saveChanges((changes, all) =>
        act(() => {
          if (invoice) changeInvoice(assignment.id, invoice.id, changes);
          else addInvoice(assignment.id, { ...all, ticked }, paidBy !== undefined);
        }),
      ),
  };
}

type InvoiceFields = z.output<typeof invoiceFormSchema>;

type NewInvoice = Omit<InvoiceFields, 'ticked'> & { ticked: readonly Id[] };

function addInvoice(
  assignmentId: Id,
  { ticked, ...invoice }: NewInvoice,
  isPaidAlready: boolean,
): void {
  const state = useStore.getState();
  const work = workOfAssignment(state, assignmentId);
  if (!work) return;
  const invoiceId = state.saveInvoice(assignmentId, withBilledWork(work, invoice, ticked));
  if (invoice.paidOn || isPaidAlready) showToast('Invoice added');
  else offerToSend(assignmentId, invoiceId);
}

function changeInvoice(
  assignmentId: Id,
  invoiceId: Id,
  { ticked, ...changes }: Partial<InvoiceFields>,
): void {
  const state = useStore.getState();
  const work = workOfAssignment(state, assignmentId);
  const stored = findById(work?.assignment.invoices ?? [], invoiceId);
  // Saved now, an invoice that was deleted meanwhile would come back.
  if (!work || !stored) return;
  const { amountCents = stored.amountCents } = changes;
  const changed = presentFields({ ...withAmount(stored, amountCents, state.deposits), ...changes });
  const billed = ticked ?? tickedAtFirst(work, changed);
  state.saveInvoice(assignmentId, withBilledWork(work, changed, billed));
}
