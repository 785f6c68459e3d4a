import type { Assignment, Invoice } from '../records/assignment';
import { findById } from '../values/find-by-id';
import { hashText } from '../values/hash-text';
import { prefixedId, type Id } from '../values/id';
import { notAmong } from '../values/merge-by-id';
import { presentFields } from '../values/present-fields';
import { timestampAfter, type Timestamp } from '../values/timestamp';

/**
 * The id of a new invoice for these shifts, by which two phones that bill them before they sync make
 * one. Where they ask for different amounts, one may bill a cost that the other doesn't know, so both
 * stay. Nothing when it names no shift, or when there was one already: that has a history of its own.
 */
export function idOfBilledShifts(
  { id: assignmentId, invoices = [], removedInvoiceIds = {} }: Assignment,
  {
    amountCents,
    billedShifts = [],
    addedTo = [],
  }: Pick<Invoice, 'amountCents' | 'billedShifts' | 'addedTo'>,
): Id | undefined {
  const shifts = [...billedShifts, ...addedTo];
  if (shifts.length === 0) return undefined;
  // Each phone may know a shift by an id of its own until they sync.
  const starts = shifts.map(({ start }) => Date.parse(start)).sort((a, b) => a - b);
  const id = prefixedId('invoice', hashText([assignmentId, amountCents, ...starts].join(' ')));
  return findById(invoices, id) || Object.hasOwn(removedInvoiceIds, id) ? undefined : id;
}

/** The assignment with this invoice, in the place of the one with its id. */
export function withInvoice(assignment: Assignment, saved: Invoice, now: Timestamp): Assignment {
  const { invoices = [] } = assignment;
  const stored = findById(invoices, saved.id);
  const invoice = presentFields({
    ...saved,
    createdAt: stored ? stored.createdAt : (saved.createdAt ?? now),
    savedAt: nextEditTime(assignment, saved.id, now),
  });
  return {
    ...assignment,
    invoices: stored
      ? invoices.map((other) => (other === stored ? invoice : other))
      : [...invoices, invoice],
  };
}

export function withoutInvoice(assignment: Assignment, invoiceId: Id, now: Timestamp): Assignment {
  const { invoices = [], removedInvoiceIds } = assignment;
  return {
    ...assignment,
    invoices: invoices.filter(({ id }) => id !== invoiceId),
    removedInvoiceIds: {
      ...removedInvoiceIds,
      [invoiceId]: nextEditTime(assignment, invoiceId, now),
    },
  };
}

/** The assignment with another list of invoices; those that the list changes count as saved now. */
export function withInvoices(
  assignment: Assignment,
  invoices: readonly Invoice[],
  now: Timestamp,
): Assignment {
  const { invoices: stored = [] } = assignment;
  const withoutRemoved = notAmong(stored, invoices).reduce(
    (changed, { id }) => withoutInvoice(changed, id, now),
    assignment,
  );
  return invoices
    .filter((invoice) => !stored.includes(invoice))
    .reduce((changed, invoice) => withInvoice(changed, invoice, now), withoutRemoved);
}

/** Saving and deleting an invoice need an order, whatever the clocks of two phones say. */
function nextEditTime(assignment: Assignment, invoiceId: Id, now: Timestamp): Timestamp {
  const savedAt = assignment.invoices?.find(({ id }) => id === invoiceId)?.savedAt;
  const removedAt = assignment.removedInvoiceIds?.[invoiceId];
  const last = Math.max(...[savedAt, removedAt].map((time) => (time ? Date.parse(time) : 0)));
  return timestampAfter(last, now);
}
