import { useMemo } from 'react';
import { assignmentChoices } from '@/domain/assignments/assignments-by-day';
import {
  closeoutStanding,
  closeoutSummary,
  sentClaims,
  unsentCents,
  type CloseoutSummary,
  type SentClaims,
} from '@/domain/assignments/close-out';
import { workOfAssignment, type AssignmentWork } from '@/domain/billing/assignment-work';
import type { InvoiceStatusRow } from '@/domain/billing/invoices';
import { isUnsent } from '@/domain/billing/overdue-step';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { selectOverWithOpenPay, selectPayLeftOpen, type PayLeftOpen } from '@/store/pay-left-open';
import {
  selectAwaitingPayment,
  selectCloseoutCandidates,
  selectOverdueInvoices,
  selectReportContext,
} from '@/store/selectors';
import { useStore } from '@/store/store';
import { useToday } from '@/ui/now';

/** Those that a shift of that day can go to, with the one that it has already. */
export function useAssignmentChoices(
  day: DateKey | undefined,
  chosenId?: Id,
): readonly Assignment[] {
  const assignments = useStore((state) => state.assignments);
  return useMemo(() => assignmentChoices(assignments, day, chosenId), [assignments, chosenId, day]);
}

/** The assignments that wait for their money, each with the status that this makes. */
export function useAwaitingPayment(): readonly Assignment[] {
  return useStore(selectAwaitingPayment);
}

/** The assignments to close out, the latest first. */
export function useCloseoutCandidates(): readonly Assignment[] {
  const today = useToday();
  return useStore((state) => selectCloseoutCandidates(state, today));
}

/** How the receipts of an assignment stand that is to be closed out. */
export function useCloseoutStanding(assignment: Assignment) {
  const context = useStore(selectReportContext);
  return useMemo(() => closeoutStanding(assignment, context), [assignment, context]);
}

/** An assignment with its expense report, whatever its status. */
export function useCloseoutSummary(assignmentId: Id | undefined): CloseoutSummary | undefined {
  const context = useStore(selectReportContext);
  return useMemo(() => {
    const assignment = findById(context.assignments, assignmentId);
    return assignment && closeoutSummary(assignment, context, nowIso());
  }, [assignmentId, context]);
}

/** What was sent for an assignment, and what is left to send. */
export function useSentClaims(assignment: Assignment): SentClaims {
  const context = useStore(selectReportContext);
  return useMemo(() => sentClaims(assignment, context, nowIso()), [assignment, context]);
}

/** What the receipts come to that were not sent to the payer of an assignment. */
export function useUnsentCents(assignmentId: Id): Cents {
  const context = useStore(selectReportContext);
  return useMemo(() => unsentCents(assignmentId, context), [assignmentId, context]);
}

/** What the timesheets and invoices of an assignment are made from. */
export function useAssignmentWork(assignmentId: Id | undefined): AssignmentWork | undefined {
  const assignments = useStore((state) => state.assignments);
  const hospitals = useStore((state) => state.hospitals);
  const shifts = useStore((state) => state.shifts);
  const timesheets = useStore((state) => state.timesheets);
  return useMemo(
    () => workOfAssignment({ assignments, hospitals, shifts, timesheets }, assignmentId),
    [assignmentId, assignments, hospitals, shifts, timesheets],
  );
}

/** What the payer of an assignment was not asked for yet, of the work that is over. */
export function usePayLeftOpen(assignmentId: Id, now: Timestamp): PayLeftOpen {
  return useStore((state) => selectPayLeftOpen(state, assignmentId, now));
}

/** The assignments that are over and whose payers are still to be asked for pay. */
export function useOverWithOpenPay(now: Timestamp): readonly Assignment[] {
  return useStore((state) => selectOverWithOpenPay(state, now));
}

/** The first invoice of an assignment that its payer never got from the app. */
export function useUnsentInvoice(assignmentId: Id): Invoice | undefined {
  const assignment = useStore(({ assignments }) => findById(assignments, assignmentId));
  const deposits = useStore((state) => state.deposits);
  const invoiceContacts = useStore((state) => state.invoiceContacts);
  return useMemo(
    () => assignment?.invoices?.find((invoice) => isUnsent(invoice, { deposits, invoiceContacts })),
    [assignment, deposits, invoiceContacts],
  );
}

/** The invoices to chase, the longest overdue first. */
export function useOverdueInvoices(): readonly InvoiceStatusRow[] {
  const today = useToday();
  return useStore((state) => selectOverdueInvoices(state, today));
}
