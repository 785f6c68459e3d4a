import type { Invoice } from '../records/assignment';
import type { PayerBillingProfile } from '../records/payer-profile';
import { foldText } from '../text/fold-text';
import type { Id } from '../values/id';
import { rememberedByText } from '../values/remembered';
import { isRespelled, payersByAssignment, type PaidRecords } from './payers';

/** The number that the payer's counter gives. */
export function formatInvoiceNumber(
  profile: Pick<PayerBillingProfile, 'invoicePrefix' | 'nextInvoiceNumber'>,
): string {
  return profile.invoicePrefix + String(profile.nextInvoiceNumber).padStart(4, '0');
}

/**
 * The invoices that must not share a number: all of an assignment, and all of a payer. While some of its
 * work still has the name that was completed elsewhere, both names count on from one number.
 */
export function invoicesNumberedTogether(
  records: PaidRecords,
  payer: string,
  assignmentId?: Id,
): Invoice[] {
  const payers = payersByAssignment(records);
  return records.assignments
    .filter(({ id }) => id === assignmentId || isRespelled(payers.get(id)!.name, payer))
    .flatMap(({ invoices = [] }) => invoices);
}

/** The highest number that the user can set. Some way beyond it, one more is the same number. */
const LAST_NUMBER = 9_999_999;

/**
 * An invoice that has a number keeps it. Another gets the payer's next one, past those that the
 * user has given to others by hand, and only that moves the counter. What it would claim is also
 * what to show beforehand.
 */
export function claimInvoiceNumber(
  invoice: Partial<Pick<Invoice, 'id' | 'reference'>>,
  profile: PayerBillingProfile,
  numberedTogether: readonly Invoice[],
): { reference: string; profile: PayerBillingProfile } {
  const given = invoice.reference?.trim();
  if (given) return { reference: given, profile };

  const others = numberedTogether.filter(({ id }) => id !== invoice.id);
  const taken = new Set(others.map(({ reference = '' }) => numberKey(reference)));
  // A file can bring any counter.
  let nextInvoiceNumber = profile.nextInvoiceNumber > LAST_NUMBER ? 1 : profile.nextInvoiceNumber;
  while (taken.has(numberKey(formatInvoiceNumber({ ...profile, nextInvoiceNumber })))) {
    nextInvoiceNumber += 1;
  }
  return {
    reference: formatInvoiceNumber({ ...profile, nextInvoiceNumber }),
    profile: { ...profile, nextInvoiceNumber: nextInvoiceNumber + 1 },
  };
}

/** The number that the payer's next invoice gets. */
export function nextInvoiceNumber(records: PaidRecords, profile: PayerBillingProfile): string {
  const others = invoicesNumberedTogether(records, profile.payer);
  return claimInvoiceNumber({}, profile, others).reference;
}

function numberKey(reference: string): string {
  return reference.trim().toUpperCase();
}

/** Whether a bank's text says the number of an invoice, however that is spaced. */
export function saysInvoiceNumber(description: string, reference = ''): boolean {
  const spelling = spellingOf(reference);
  // Most texts don't even hold its last digits, and hundreds are asked for each invoice.
  return (
    spelling !== undefined &&
    description.includes(spelling.lastDigits) &&
    spelling.pattern.test(foldText(description))
  );
}

/** "INV-1042" is also found as "INV1042" and as "Invoice 1042". */
const spellingOf = rememberedByText((reference) => {
  const parts = foldText(reference).match(/[a-z]+|\d+/g) ?? [];
  const digits = parts.filter((part) => /\d/.test(part));
  // One or two digits may mean anything.
  if (digits.join('').length < 3) return undefined;
  const spelled = parts.map((part) => (/^inv(oice)?$/.test(part) ? 'inv(?:oice)?' : part));
  const pattern = new RegExp(`(?<!\\d)${spelled.join('[^a-z0-9]*')}(?!\\d)`);
  return { lastDigits: digits.at(-1)!, pattern };
});
