import { useMemo } from 'react';
import { assignmentChoices } from '@/domain/assignments/assignment-shifts';
import {
  closeoutSummary,
  sentClaims,
  unsentCents,
  type CloseoutSummary,
  type SentClaims,
} from '@/domain/assignments/close-out';
import { workOfAssignment, type AssignmentWork } from '@/domain/billing/assignment-work';
import type { UnansweredCounts } from '@/domain/billing/counted-shifts';
import { uninvoicedCents } from '@/domain/billing/invoice-amount';
import { unansweredWork } from '@/domain/billing/invoice-doubts';
import type { InvoiceStatusRow } from '@/domain/billing/invoices';
import type { Assignment } from '@/domain/records/assignment';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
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

/** The assignments to close out, each with its expense report, the latest first. */
export function useCloseoutCandidates(): readonly CloseoutSummary[] {
  const today = useToday();
  return useStore((state) => selectCloseoutCandidates(state, today));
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

/** What an assignment will still bring that is on no invoice. */
export function useUninvoicedCents(assignmentId: Id): Cents {
  const work = useAssignmentWork(assignmentId);
  return useMemo(() => (work ? uninvoicedCents(work) : 0), [work]);
}

/** The shifts of an assignment that bring nothing until the user has answered for them. */
export function useUnansweredWork(assignmentId: Id): UnansweredCounts | undefined {
  const work = useAssignmentWork(assignmentId);
  return useMemo(() => work && unansweredWork(work), [work]);
}

/** The invoices to chase, the longest overdue first. */
export function useOverdueInvoices(): readonly InvoiceStatusRow[] {
  const today = useToday();
  return useStore((state) => selectOverdueInvoices(state, today));
}
