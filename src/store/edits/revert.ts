import { reopenInvoices } from '@/domain/billing/deposits';
import { withInvoice, withInvoices } from '@/domain/billing/saved-invoices';
import { inEditOrder } from '@/domain/merging/edit-order';
import { timeOf } from '@/domain/merging/edit-times';
import { allocationsFor } from '@/domain/receipts/matching/allocations';
import type { Allocation } from '@/domain/records/allocation';
import type { Assignment } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
import type { Hospital } from '@/domain/records/hospital';
import type { Receipt } from '@/domain/records/receipt';
import type { Shift } from '@/domain/records/shift';
import { isUntouchedDraft } from '@/domain/shifts/one-job';
import { withEditList } from '@/domain/shifts/user-edits';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { notAmong } from '@/domain/values/merge-by-id';
import { timestampAfter } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import type { StoreState } from '../state';
import { sessionTest } from '../still-wanted';
import { useStore } from '../store';
import { calendarsAfter } from './calendars-after';
import { edited, withRemovals } from './records';
import { revertFields, revertList } from './revert-list';

/** What was changed in a receipt since, here or on another phone, stays in its history. */
function revertReceipt(before: Receipt, after: Receipt, now: Receipt): Receipt {
  const reverted = revertFields(before, after, now);
  if (isSame(before.history, after.history)) return reverted;
  const later = (now.history ?? []).filter(
    (edit) => !after.history?.some((known) => isSame(known, edit)),
  );
  return { ...reverted, history: [...(before.history ?? []), ...later] };
}

/**
 * The marks of deletions and of the last move stay, as other phones know them: what comes back is
 * marked later.
 */
function withoutMarks(assignment: Assignment): Assignment {
  const {
    invoices: _invoices,
    removedInvoiceIds: _removed,
    statusSetAt: _at,
    ...rest
  } = assignment;
  return rest;
}

/** An assignment's invoices go back one by one: the list as a whole would lose later ones. */
function revertAssignmentAt(at: string) {
  return (before: Assignment, after: Assignment, now: Assignment): Assignment => {
    const fields = revertFields<Assignment>(withoutMarks(before), withoutMarks(after), now);
    const statusSetAt = timestampAfter(timeOf(now.statusSetAt), at);
    const reverted = before.status === after.status ? fields : { ...fields, statusSetAt };
    const invoices = revertList(
      before.invoices ?? [],
      after.invoices ?? [],
      now.invoices ?? [],
      at,
    );
    return withInvoices(reverted, invoices, at);
  };
}

/** A deposit that has been matched or dismissed since, here or on another phone, stays so. */
function revertDeposit(before: Deposit, after: Deposit, now: Deposit): Deposit {
  const judgement = ['applications', 'matchedAt', 'dismissedAt'] as const;
  const isJudgedSince = judgement.some((field) => !isSame(after[field], now[field]));
  return isJudgedSince ? now : revertFields(before, after, now);
}

/**
 * Opens the invoices that would come back as paid by deposits that don't pay them any more: their
 * money came once.
 */
function withoutLostPayments(
  reverted: Assignment[],
  before: readonly Deposit[],
  deposits: readonly Deposit[],
  { assignments: now }: StoreState,
  at: string,
): Assignment[] {
  const isPaidNow = (assignmentId: Id, invoiceId: Id) =>
    findById(findById(now, assignmentId)?.invoices ?? [], invoiceId)?.paidOn !== undefined;
  return before
    .filter(({ applications, id }) => !isSame(applications, findById(deposits, id)?.applications))
    .flatMap((deposit) => reopenInvoices({ assignments: reverted }, before, deposit))
    .filter(({ assignmentId, invoice }) => !isPaidNow(assignmentId, invoice.id))
    .reduce(
      (assignments, { assignmentId, invoice }) =>
        assignments.map((one) => (one.id === assignmentId ? withInvoice(one, invoice, at) : one)),
      reverted,
    );
}

/**
 * The hospitals with those that work names as it is then. They may have been entered twice and been
 * removed since, or have got other work since the change that added them.
 */
function withHospitalsOf(
  work: readonly (Assignment | Shift)[],
  known: readonly Hospital[],
  reverted: Hospital[],
  at: string,
): Hospital[] {
  const missing = notAmong(known, reverted);
  if (missing.length === 0) return reverted;
  const standing = work.filter(({ deletedAt }) => deletedAt === undefined);
  const named = new Set(standing.map(({ hospitalId }) => hospitalId));
  const returning = missing.filter(({ id }) => named.has(id));
  if (returning.length === 0) return reverted;
  return [...reverted, ...returning.map((hospital) => edited(hospital, at))];
}

/** Deleted shifts stay in their list, and one that comes back still follows its calendar. */
function revertShifts(before: Shift[], after: Shift[], now: Shift[], at: string): Shift[] {
  const reverted = revertList(before, after, now, at, (original, changed, shift) => {
    const next = withEditList(original, revertFields(original, changed, shift));
    // What comes back is marked as edited, but a draft that nobody touched is still a guess.
    return isUntouchedDraft(original) ? { userEditedFields: [], ...next } : next;
  });
  const taken = notAmong(now, reverted);
  if (taken.length === 0) return reverted;
  return [...reverted, ...taken.map((shift) => ({ ...shift, deletedAt: at, userEditedAt: at }))];
}

/**
 * Leaves out the shares that would come back beside others: a receipt may have been linked anew on
 * another phone since, and its money must not be claimed twice.
 */
function withoutClaimsTwice(
  reverted: Allocation[],
  after: readonly Allocation[],
  now: readonly Allocation[],
): Allocation[] {
  const linksOf = (receiptId: Id, allocations: readonly Allocation[]) =>
    allocationsFor(receiptId, allocations).map(({ id }) => id);
  const taken = notAmong(reverted, now).filter(
    ({ receiptId }) => !isSame(linksOf(receiptId, after), linksOf(receiptId, now)),
  );
  return taken.length === 0 ? reverted : notAmong(reverted, taken);
}

/** Runs a change of the store and gives the action that takes back just that change, later. */
export function applyRevertibly(change: () => void): () => void {
  const isWanted = sessionTest();
  const before = useStore.getState();
  change();
  const after = useStore.getState();

  return () => {
    if (!isWanted()) return;
    const now = useStore.getState();
    const at = nowIso();
    const revert = <Item extends object>(list: (state: StoreState) => Item[]) =>
      revertList(list(before), list(after), list(now), at);

    const deposits = revertList(before.deposits, after.deposits, now.deposits, at, revertDeposit);
    const assignments = revertList(
      before.assignments,
      after.assignments,
      now.assignments,
      at,
      revertAssignmentAt(at),
    );
    const shifts = revertShifts(before.shifts, after.shifts, now.shifts, at);
    const reverted = {
      hospitals: withHospitalsOf(
        [...assignments, ...shifts],
        [...now.hospitals, ...before.hospitals],
        revert((state) => state.hospitals),
        at,
      ),
      receipts: revertList(before.receipts, after.receipts, now.receipts, at, revertReceipt),
      allocations: withoutClaimsTwice(
        revert((state) => state.allocations),
        after.allocations,
        now.allocations,
      ),
      assignments:
        before.deposits === after.deposits
          ? assignments
          : withoutLostPayments(assignments, before.deposits, deposits, now, at),
      deposits,
      transactions: revert((state) => state.transactions),
      invoiceContacts: revert((state) => state.invoiceContacts),
      shifts,
      merchantRuleCandidates: revert((state) => state.merchantRuleCandidates),
      timesheets: revert((state) => state.timesheets),
      trips: revert((state) => state.trips),
      timeOff: revert((state) => state.timeOff),
      credentials: revert((state) => state.credentials),
      cmeActivities: revert((state) => state.cmeActivities),
      offers: revert((state) => state.offers),
      driveConfirmations: revert((state) => state.driveConfirmations),
      assignmentSuggestions: revert((state) => state.assignmentSuggestions),
    };
    // Other phones may know by now of what goes and of what comes back.
    const change = withRemovals(now, reverted, at);
    // The event of a deleted shift may have moved or gone before the shift came back.
    const calendars = calendarsAfter(now, { ...now, ...change }, at);
    useStore.setState(inEditOrder({ ...now }, { ...change, ...calendars }, at));
  };
}
