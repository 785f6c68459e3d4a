import { hospitalOfShift } from '../assignments/shift-hospital';
import { CREDENTIAL_TYPE_LABELS } from '../credentials/credential-title';
import { formatDateRange } from '../dates/format-dates';
import type { DateRange } from '../dates/local-dates';
import { formatCents } from '../money/format-cents';
import { hospitalState } from '../places/hospital-state';
import { US_STATES, type UsState } from '../places/us-states';
import type { Assignment, Invoice } from '../records/assignment';
import type { Credential } from '../records/credential';
import type { Hospital } from '../records/hospital';
import type { Offer } from '../records/offer';
import type { Receipt } from '../records/receipt';
import { EXPENSE_CATEGORY_LABELS } from '../records/receipt-category';
import type { SearchResultType } from '../records/recent-search';
import type { Shift } from '../records/shift';
import type { Trip } from '../records/trip';
import { shiftTouchedDays } from '../shifts/shift-days';
import { compareText } from '../text/compare-text';
import { keepTogether } from '../text/phrases';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { isDateRange, toDocument, type SearchDocument } from './search-document';

/** What search finds, and the hospitals that are named in it. */
export type SearchRecords = {
  readonly hospitals: readonly Hospital[];
  readonly assignments: readonly Assignment[];
  readonly shifts: readonly Shift[];
  readonly receipts: readonly Receipt[];
  readonly trips: readonly Trip[];
  readonly credentials: readonly Credential[];
  readonly offers: readonly Offer[];
};

/** The documents of each kind, the latest first. */
export type SearchIndex = Readonly<Record<SearchResultType, readonly SearchDocument[]>>;

/** To make so many documents takes a phone some milliseconds, in which it answers to no touch. */
const AT_ONCE = 250;

/** Ten years of records take a phone a good part of a second, so this stops after each few. */
export function* buildSearchIndex(records: SearchRecords): Generator<void, SearchIndex> {
  // Grouping by month splits the sorting into small pieces with room for a pause between them; one
  // sort of everything could not be interrupted. Documents without a date share the empty key.
  const months = new Map<string, SearchDocument[]>();
  let made = 0;
  for (const document of searchDocuments(records)) {
    appendTo(months, document.sortDate.slice(0, 7), document);
    made += 1;
    if (made % AT_ONCE === 0) yield;
  }

  const index: Record<SearchResultType, SearchDocument[]> = {
    shift: [],
    assignment: [],
    receipt: [],
    trip: [],
    invoice: [],
    credential: [],
    offer: [],
  };
  let sorted = 0;
  // Keys such as "2026-03" sort as text in the order of time, so reversed they run from the latest
  // month back, and the empty key comes last.
  for (const month of [...months.keys()].sort().reverse()) {
    const documents = months.get(month)!.sort(latestFirst);
    // Months come latest first and each is sorted by now, so pushing keeps every list in order
    // without a final sort.
    for (const document of documents) index[document.type].push(document);
    sorted += documents.length;
    // Small months are taken together: with 100, 90 and 80 documents, the pause comes after the
    // third, at 270.
    if (sorted < AT_ONCE) continue;
    sorted = 0;
    yield;
  }
  return index;
}

function latestFirst(a: SearchDocument, b: SearchDocument): number {
  // The id settles ties, so that records of one day don't change places when the store lists them
  // in another order.
  return compareText(b.sortDate, a.sortDate) || compareText(a.id, b.id);
}

/** The documents of all records, or of those with the given ids alone. */
export function* searchDocuments(
  records: SearchRecords,
  ids?: ReadonlySet<Id>,
): Generator<SearchDocument> {
  const isWanted = ({ id, deletedAt }: { id: Id; deletedAt?: string }) =>
    !deletedAt && (!ids || ids.has(id));

  for (const shift of records.shifts) if (isWanted(shift)) yield shiftDocument(shift, records);
  for (const assignment of records.assignments) {
    // A deleted assignment takes its invoices with it. One that is merely not wanted does not: the
    // ids may name an invoice alone, so its invoices are looked through all the same.
    if (assignment.deletedAt) continue;
    const hospital = findById(records.hospitals, assignment.hospitalId);
    if (isWanted(assignment)) yield assignmentDocument(assignment, hospital);
    for (const invoice of assignment.invoices ?? []) {
      if (isWanted(invoice)) yield invoiceDocument(invoice, assignment, hospital);
    }
  }
  for (const receipt of records.receipts) if (isWanted(receipt)) yield receiptDocument(receipt);
  for (const trip of records.trips) if (isWanted(trip)) yield tripDocument(trip);
  for (const credential of records.credentials) {
    if (isWanted(credential)) yield credentialDocument(credential);
  }
  for (const offer of records.offers) if (isWanted(offer)) yield offerDocument(offer);
}

function shiftDocument(shift: Shift, records: SearchRecords): SearchDocument {
  const hospital = hospitalOfShift(shift, records);
  const days = shiftTouchedDays(shift);
  return toDocument({
    type: 'shift',
    id: shift.id,
    title: shift.title,
    subtitle: () => [hospital?.name],
    day: days.from,
    keywords: [shift.location, shift.notes, hospital?.agency],
    dates: [days],
  });
}

function assignmentDocument(assignment: Assignment, hospital?: Hospital): SearchDocument {
  const days = { from: assignment.startDate, to: assignment.endDate };
  return toDocument({
    type: 'assignment',
    id: assignment.id,
    title: assignment.title,
    subtitle: () => [hospital?.name, rangeText(days)],
    keywords: [
      hospital?.agency,
      hospital?.location,
      stateName(hospitalState(hospital)),
      assignment.notes,
      assignment.pay?.payer,
    ],
    dates: [days],
  });
}

function invoiceDocument(
  invoice: Invoice,
  assignment: Assignment,
  hospital?: Hospital,
): SearchDocument {
  const { reference, amountCents, paidCents, sentOn, dueOn, paidOn } = invoice;
  return toDocument({
    type: 'invoice',
    id: invoice.id,
    parentId: assignment.id,
    title: reference ? `Invoice ${reference}` : `Invoice · ${assignment.title}`,
    // Without a reference the assignment is already in the title, so the hospital takes its place
    // here.
    subtitle: (date) => [
      reference ? assignment.title : hospital?.name,
      labelled('Sent', date(sentOn)),
      paidOn && 'Paid',
    ],
    keywords: [
      'invoice',
      assignment.title,
      hospital?.name,
      hospital?.agency,
      assignment.pay?.payer,
    ],
    amountCents,
    amounts: [amountCents, paidCents],
    dates: [sentOn, dueOn, paidOn].flatMap(oneDay),
  });
}

/**
 * Rests on the receipt alone, which lets its document be remembered. Those of shifts, assignments
 * and invoices also name a hospital, and a change to that would not show in their own record.
 */
const receiptDocument = remembered((receipt: Receipt) => {
  const { id, merchant, notes, location, category, date: day, currency } = receipt;
  const { amountCents, taxCents } = receipt;
  return toDocument({
    type: 'receipt',
    id,
    title: merchant,
    subtitle: (date) => [date(day), EXPENSE_CATEGORY_LABELS[category]],
    // "CHF 85.00" is shown with the code, which a query then has as a word.
    keywords: [notes, location, category.replace('_', ' '), currency === 'USD' ? '' : currency],
    amountCents,
    currency,
    amounts: [amountCents, taxCents],
    dates: oneDay(day),
  });
});

const tripDocument = remembered(({ id, from, to, date: day, purpose, notes }: Trip) =>
  toDocument({
    type: 'trip',
    id,
    title: `${from} → ${to}`,
    subtitle: (date) => [date(day), purpose],
    keywords: ['trip', 'mileage', notes],
    dates: oneDay(day),
  }),
);

const credentialDocument = remembered((credential: Credential) => {
  const { id, type, name, state, number, issuer, agency, notes, issuedOn, expiresOn } = credential;
  const label = CREDENTIAL_TYPE_LABELS[type];
  return toDocument({
    type: 'credential',
    id,
    title: name ?? label,
    // Without a name the label is the title already, so it stands here only beside a name.
    subtitle: (date) => [name && label, state, labelled('Expires', date(expiresOn))],
    keywords: [number, stateName(state), issuer, agency, notes],
    dates: [issuedOn, expiresOn].flatMap(oneDay),
  });
});

const offerDocument = remembered((offer: Offer) => {
  const { id, facility, agency, location, state, notes, rateCents, unit, stipendCents } = offer;
  const days = { from: offer.startDate, to: offer.endDate };
  return toDocument({
    type: 'offer',
    id,
    title: facility,
    subtitle: () => [agency, `${formatCents(rateCents)}/${unit}`, rangeText(days)],
    keywords: ['offer', location, stateName(state), notes],
    amounts: [rateCents, stipendCents],
    dates: [days],
  });
});

function rangeText(days: DateRange): string | undefined {
  return isDateRange(days) ? keepTogether(formatDateRange(days.from, days.to)) : undefined;
}

/**
 * An invoice that was not sent yet thus shows no bare "Sent".
 */
function labelled(label: string, text: string | undefined): string | undefined {
  return text && `${label} ${text}`;
}

function stateName(state: UsState | undefined): string | undefined {
  return state && US_STATES[state];
}

/**
 * A missing date gives an empty list, which flatMap lets vanish. An invoice is found by the days
 * on which it was sent, due and paid, not by those between them.
 */
function oneDay(date: DateKey | undefined): DateRange[] {
  return date === undefined ? [] : [{ from: date, to: date }];
}
