import { recordsOf, withMembers, type SnapshotRecord } from '../values/snapshot';
import { compareTimes, justAfter, timeOf } from './edit-times';
import type { MergeRule } from './merge-rule';
import {
  comparePart,
  partEditedAt,
  REST,
  withLaterParts,
  withPartTimes,
  withTimes,
} from './record-parts';

const PAYMENT = 'payment';

/** Sending a reminder gives an invoice its number, and takes no payment back. */
export const INVOICE: Pick<MergeRule, 'parts'> = {
  parts: { fields: { [PAYMENT]: ['paidOn', 'paidCents'] }, editedIn: 'savedAt' },
};

/** Two versions of an invoice, each part as it was saved last. */
export function joinedInvoice(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const [own, arriving] = withLaterParts(staying, other, INVOICE);
  const isLater = (first: SnapshotRecord, second: SnapshotRecord) =>
    compareTimes(timeOf(first.savedAt), timeOf(second.savedAt));
  const order = isLater(other, staying) || isLater(arriving, own);
  const invoice = order > 0 ? arriving : own;
  if (invoice.paidOn === undefined || invoice.paidCents !== undefined) return invoice;
  // Paid in full was what the invoice came to where it was marked.
  const marked = comparePart(other, staying, PAYMENT, INVOICE) || order;
  const { amountCents } = marked > 0 ? other : staying;
  return withMembers(
    invoice,
    amountCents === invoice.amountCents ? {} : { paidCents: amountCents },
  );
}

/** An edited assignment, whose invoices have the times of what the edit left alone in them. */
export function withInvoiceTimes(
  assignment: SnapshotRecord,
  before: SnapshotRecord,
): SnapshotRecord {
  const known = new Map(recordsOf(before, 'invoices').map((invoice) => [invoice.id, invoice]));
  const invoices = recordsOf(assignment, 'invoices').map((invoice) => {
    const earlier = known.get(invoice.id);
    return earlier ? withPartTimes(invoice, earlier, INVOICE) : invoice;
  });
  return withMembers(assignment, assignment.invoices === undefined ? {} : { invoices });
}

/**
 * An invoice with another paid mark, or none, as the deposit behind its own pays another one. Every
 * phone that finds this gives it the same times, whatever was marked since.
 */
export function remarkedInvoice(invoice: SnapshotRecord, marked: SnapshotRecord): SnapshotRecord {
  return withTimes({ ...marked, savedAt: justAfter(invoice.savedAt) }, INVOICE, (part) => {
    const time = partEditedAt(invoice, part, INVOICE);
    return part === PAYMENT ? justAfter(time) : time;
  });
}

/** When what an invoice itself says was last edited, whatever was paid since. */
export function invoiceEditedAt(invoice: SnapshotRecord): unknown {
  return partEditedAt(invoice, REST, INVOICE);
}

/** When an invoice was last marked as paid or open. */
export function markedAt(invoice: SnapshotRecord): number {
  return timeOf(partEditedAt(invoice, PAYMENT, INVOICE));
}
