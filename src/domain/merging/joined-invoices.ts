import type { Invoice } from '../records/assignment';
import { isSame } from '../values/is-same';
import { presentFields } from '../values/present-fields';
import { recordsOf, withMembers, type Snapshot, type SnapshotRecord } from '../values/snapshot';
import { compareTimes, justAfter, timeOf } from './edit-times';
import type { MergeRule } from './merge-rule';
import {
  comparePart,
  lastEditOf,
  partEditedAt,
  REST,
  withLaterParts,
  withPartTimes,
  withTimes,
} from './record-parts';

const PAYMENT = 'payment';
const NUMBER = 'number';

/**
 * Sending an invoice gives it its number, and stores its lines. That takes back neither a payment nor
 * a correction.
 */
export const INVOICE: Pick<MergeRule<keyof Invoice>, 'derived' | 'parts'> = {
  derived: ['lines'],
  parts: {
    fields: { [PAYMENT]: ['paidOn', 'paidCents'], [NUMBER]: ['reference'] },
    editedIn: 'savedAt',
    untouchedWhenMade: true,
  },
};

/** Two versions of an invoice, each part as it was saved last. */
export function joinedInvoice(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const [own, arriving] = withLaterParts(staying, other, INVOICE);
  const isLater = (first: SnapshotRecord, second: SnapshotRecord) =>
    compareTimes(timeOf(first.savedAt), timeOf(second.savedAt));
  const order = madeLater(own, arriving) || isLater(other, staying) || isLater(arriving, own);
  const [latest, earlier] = order > 0 ? [arriving, own] : [own, arriving];
  // The lines that were sent hold for as long as it asks for the same.
  const sent = [latest, staying, other].find(
    (sender) => sender.lines !== undefined && isSame(askedFor(sender), askedFor(latest)),
  );
  const invoice = withMembers(savedLast(latest, order > 0 ? staying : other), {
    ...toldWhenMade(latest, earlier),
    ...(sent && { lines: sent.lines }),
  });
  if (invoice.paidOn === undefined || invoice.paidCents !== undefined) return invoice;
  // Paid in full was what the invoice came to where it was marked.
  const marked = comparePart(other, staying, PAYMENT, INVOICE) || order;
  const { amountCents } = marked > 0 ? other : staying;
  return withMembers(
    invoice,
    amountCents === invoice.amountCents ? {} : { paidCents: amountCents },
  );
}

/** Two phones may know its shifts by other ids. */
function askedFor(invoice: SnapshotRecord): readonly unknown[] {
  const shifts = ['billedShifts', 'addedTo'].flatMap((name) => recordsOf(invoice, name));
  return [invoice.amountCents, ...shifts.map(({ start }) => start)];
}

/**
 * Above 0 when two phones made an invoice, the other one first. That version stays, with all that was
 * changed in either: what came in between was billed after it.
 */
function madeLater({ createdAt }: SnapshotRecord, other: SnapshotRecord): number {
  return createdAt && other.createdAt ? timeOf(createdAt) - timeOf(other.createdAt) : 0;
}

/**
 * A version that is to stay as long as the other one: that may have been made after this one was deleted
 * on a third phone. Its parts keep their times.
 */
function savedLast(staying: SnapshotRecord, { savedAt }: SnapshotRecord): SnapshotRecord {
  return timeOf(savedAt) > timeOf(staying.savedAt)
    ? withTimes({ ...staying, savedAt }, INVOICE, (part) => partEditedAt(staying, part, INVOICE))
    : staying;
}

/**
 * What an invoice that was made on two phones lacks on one of them: its payment or its number, where
 * neither was changed since.
 */
function toldWhenMade(latest: SnapshotRecord, earlier: SnapshotRecord): Snapshot {
  const fields = Object.entries(INVOICE.parts?.fields ?? {}).flatMap(([part, names]) =>
    names.some((name) => latest[name] !== undefined) || comparePart(latest, earlier, part, INVOICE)
      ? []
      : names,
  );
  return presentFields(Object.fromEntries(fields.map((name) => [name, earlier[name]])));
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
  return lastEditOf(invoice, [REST, NUMBER], INVOICE);
}

/** When an invoice was last marked as paid or open. */
export function markedAt(invoice: SnapshotRecord): number {
  return timeOf(partEditedAt(invoice, PAYMENT, INVOICE));
}
