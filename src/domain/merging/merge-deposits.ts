import { reopenInvoices } from '../billing/deposits';
import { sumCents } from '../money/sums';
import type { Assignment } from '../records/assignment';
import type { Deposit } from '../records/deposit';
import { appendTo } from '../values/append-to';
import type { Id } from '../values/id';
import { isSame } from '../values/is-same';
import {
  isDeleted,
  liveRecordsOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { timeOf } from './edit-times';
import { markedAt, remarkedInvoice } from './joined-invoices';
import { without } from './merge-collection';

type Records = readonly SnapshotRecord[];

/**
 * The merged assignments after two phones gave one deposit to different invoices. The later match
 * holds, and what only the earlier one had paid is open again: the money came once. What the user
 * marked by hand stays paid, and so does what other deposits paid.
 */
export function withDepositsSpentOnce(
  current: Snapshot,
  incoming: Snapshot,
  merged: Snapshot,
): Records {
  const assignments = recordsOf(merged, 'assignments');
  const released = releasedDeposits(current, incoming, merged);
  if (released.length === 0) return assignments;

  // What a snapshot holds was checked against the schemas.
  const records = { assignments: assignments as readonly object[] as readonly Assignment[] };
  const remarked = new Map<unknown, { readonly invoice: SnapshotRecord; readonly atMs: number }>();
  const paying = depositsByInvoice(merged);
  for (const { earlier, later } of released) {
    const beside = earlier.applications.flatMap(({ invoiceId }) => paying.get(invoiceId) ?? []);
    const then = [earlier, ...new Set(beside.filter((deposit) => deposit !== later))];
    const atMs = timeOf(later.userEditedAt);
    for (const { invoice } of reopenInvoices(records, then, earlier)) {
      remarked.set(invoice.id, { invoice, atMs });
    }
  }
  const settled = (invoice: SnapshotRecord) => {
    const next = remarked.get(invoice.id);
    // A later mark isn't that of the earlier match.
    return next && markedAt(invoice) <= next.atMs
      ? remarkedInvoice(invoice, next.invoice)
      : invoice;
  };
  return assignments.map((assignment) => {
    const invoices = recordsOf(assignment, 'invoices');
    return invoices.some(({ id }) => remarked.has(id))
      ? { ...assignment, invoices: invoices.map(settled) }
      : assignment;
  });
}

/** A deposit that can't have paid what two phones say together, as it was and as it is. */
type Released = {
  readonly earlier: Deposit & Required<Pick<Deposit, 'applications'>>;
  readonly later: Deposit;
};

function releasedDeposits(current: Snapshot, incoming: Snapshot, merged: Snapshot): Released[] {
  const own = new Map(depositsOf(current).map((deposit) => [deposit.id, deposit]));
  const differing = depositsOf(incoming).filter(
    ({ applications, id }) => !isSame(own.get(id)?.applications, applications),
  );
  if (differing.length === 0) return [];
  const standing = new Map(depositsOf(merged).map((deposit) => [deposit.id, deposit]));
  return differing.flatMap((deposit) => {
    const later = standing.get(deposit.id);
    const kept = later?.applications ?? [];
    if (!later || kept.length === 0) return [];
    const stillPaid = new Set(kept.map(({ invoiceId }) => invoiceId));
    return [own.get(deposit.id), deposit].flatMap((version) => {
      const applications = (version?.applications ?? []).filter(
        ({ invoiceId }) => !stillPaid.has(invoiceId),
      );
      if (!version || applications.length === 0) return [];
      const spent = [...kept, ...applications].map(({ amountCents }) => amountCents);
      const isTooMuch = sumCents(spent) > later.amountCents;
      return isTooMuch ? { earlier: { ...version, applications }, later } : [];
    });
  });
}

/** No invoice is paid by as many. A file that says so would hold up the app. */
const MOST_DEPOSITS = 100;

function depositsByInvoice(snapshot: Snapshot): Map<Id, Deposit[]> {
  const paying = new Map<Id, Deposit[]>();
  for (const deposit of depositsOf(snapshot)) {
    for (const { invoiceId } of deposit.applications ?? []) {
      if ((paying.get(invoiceId)?.length ?? 0) < MOST_DEPOSITS) {
        appendTo(paying, invoiceId, deposit);
      }
    }
  }
  return paying;
}

function depositsOf(snapshot: Snapshot): Deposit[] {
  return liveRecordsOf(snapshot, 'deposits') as Deposit[];
}

/** A deposit that paid an invoice which is gone may be income of another kind: the user says it again. */
export function withoutGoneInvoices(merged: Snapshot): Records {
  const deposits = recordsOf(merged, 'deposits');
  if (!deposits.some(({ applications }) => applications !== undefined)) return deposits;
  const invoices = liveRecordsOf(merged, 'assignments').flatMap((assignment) =>
    recordsOf(assignment, 'invoices'),
  );
  const invoiceIds = new Set(invoices.map(({ id }) => id));
  return deposits.map((deposit) => {
    const paid = recordsOf(deposit, 'applications');
    const isSettled = paid.every(({ invoiceId }) => invoiceIds.has(invoiceId));
    return isSettled || isDeleted(deposit)
      ? deposit
      : without(deposit, ['applications', 'matchedAt']);
  });
}
