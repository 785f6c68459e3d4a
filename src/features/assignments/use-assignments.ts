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
import { leftOutNotes, unansweredWork } from '@/domain/billing/invoice-doubts';
import type { InvoiceStatusRow } from '@/domain/billing/invoices';
import { isPayAwaited, openPayOf } from '@/domain/billing/open-pay';
import { unsentInvoice } from '@/domain/billing/overdue-step';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { Cents } from '@/domain/values/cents';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { selectClosedWithOpenPay, selectWorkRecords } from '@/store/income-selectors';
import { countUnaccepted } from '@/store/placed-candidates';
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

/** What keeps the payer of an assignment from being asked for the work that is over. */
export type PayLeftOpen = {
  /** It is on no invoice. */
  openCents: Cents;
  /** What the next invoice would leave out. */
  leftOut: readonly string[];
  unconfirmedShifts: number;
  /** They still wait in the review. */
  unacceptedShifts: number;
  unsentInvoice: Invoice | undefined;
};

export function usePayLeftOpen(assignmentId: Id, now: Timestamp): PayLeftOpen {
  const records = useStore(selectWorkRecords);
  const candidates = useStore((state) => state.candidates);
  const deposits = useStore((state) => state.deposits);
  const invoiceContacts = useStore((state) => state.invoiceContacts);
  const work = useMemo(() => {
    const assignment = findById(records.assignments, assignmentId);
    const sentOn = timestampToDateKey(now);
    if (!assignment || !isPayAwaited(records, assignment, sentOn)) return NOTHING_OPEN;
    const own = workOfAssignment(records, assignmentId)!;
    return {
      openCents: openPayOf(records, assignment, now),
      leftOut: leftOutNotes(own, { sentOn }),
      unconfirmedShifts: unansweredWork(own, { sentOn }).unconfirmed,
      unacceptedShifts: countUnaccepted(assignment, { ...records, candidates }, now),
    };
  }, [assignmentId, candidates, now, records]);
  const unsent = useMemo(() => {
    const assignment = findById(records.assignments, assignmentId);
    return assignment && unsentInvoice(assignment, { deposits, invoiceContacts });
  }, [assignmentId, deposits, invoiceContacts, records]);
  return { ...work, unsentInvoice: unsent };
}

const NOTHING_OPEN = { openCents: 0, leftOut: [], unconfirmedShifts: 0, unacceptedShifts: 0 };

/** The closed assignments of which pay is on no invoice. */
export function useClosedWithOpenPay(now: Timestamp): readonly Assignment[] {
  return useStore((state) => selectClosedWithOpenPay(state, now));
}

/** The invoices to chase, the longest overdue first. */
export function useOverdueInvoices(): readonly InvoiceStatusRow[] {
  const today = useToday();
  return useStore((state) => selectOverdueInvoices(state, today));
}
