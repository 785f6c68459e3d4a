import { formatDateKey } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import type { EmailTemplate } from '../records/email-template';
import type { InvoiceContact, InvoiceContactKind } from '../records/invoice-contact';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';

// What the e-mails say that bring an invoice or a reminder to its payer, and which ones went out.

export const INVOICE_CONTACT_LABEL: Readonly<Record<InvoiceContactKind, string>> = {
  invoice: 'Invoice sent',
  reminder: 'Reminder sent',
};

/** The latest first. */
export function invoiceContactsFor(
  contacts: readonly InvoiceContact[],
  invoiceId: Id,
): InvoiceContact[] {
  return contacts
    .filter((contact) => contact.invoiceId === invoiceId)
    .sort((a, b) => compareText(b.at, a.at));
}

/** A copy that the payer has and that is no longer right. */
export type ReplacedCopy = { number: string; amountCents: Cents; issuedOn: DateKey };

/** The latest copy that says another number or amount than the invoice does by now. */
export function copyToReplace(
  contacts: readonly InvoiceContact[],
  invoice: { id: Id; number: string; amountCents: Cents },
): ReplacedCopy | undefined {
  for (const { number, amountCents, issuedOn } of invoiceContactsFor(contacts, invoice.id)) {
    // It went out without its PDF.
    if (number === undefined || amountCents === undefined || issuedOn === undefined) continue;
    if (number === invoice.number && amountCents === invoice.amountCents) continue;
    return { number, amountCents, issuedOn };
  }
  return undefined;
}

/** "Corrected invoice: replaces INV-2701 of Jan 28, 2027 for $26,100.00." */
export function correctionText({ number, amountCents, issuedOn }: ReplacedCopy): string {
  return `Corrected invoice: replaces ${number} of ${formatDateKey(issuedOn)} for ${formatCents(amountCents)}.`;
}

/** The names that a template can hold in braces. */
export const TEMPLATE_PLACEHOLDERS = [
  'payer',
  'number',
  'amount',
  'balance',
  'sentDate',
  'dueDate',
  'overdue',
  'assignment',
  'doctor',
] as const;
export type TemplateValues = Readonly<Record<(typeof TEMPLATE_PLACEHOLDERS)[number], string>>;

/** What the e-mail with an invoice says until the user changes it. */
export const DEFAULT_INVOICE_TEMPLATE: EmailTemplate = {
  subject: 'Invoice {number} from {doctor}',
  body: [
    'Hello {payer} team,',
    '',
    'Please find attached invoice {number} for {amount} for {assignment}, due {dueDate}.',
    '',
    'Thank you,',
    '{doctor}',
  ].join('\n'),
};

/** Braces around any other name stay as they are, and so do those that a value brings along. */
export function fillTemplate(text: string, values: TemplateValues): string {
  return text.replace(/\{(\w+)\}/g, (written, word: string) => {
    const name = TEMPLATE_PLACEHOLDERS.find((placeholder) => placeholder === word);
    return name ? values[name] : written;
  });
}

export function fillEmail({ subject, body }: EmailTemplate, values: TemplateValues): EmailTemplate {
  return { subject: fillTemplate(subject, values), body: fillTemplate(body, values) };
}

/**
 * The e-mail as it goes out. What it says of a correction is added only now: in the form, it would be
 * saved with the user's own words.
 */
export function invoiceEmail(
  kind: InvoiceContactKind,
  email: EmailTemplate,
  values: TemplateValues,
  replaces?: ReplacedCopy,
): EmailTemplate {
  const { subject, body } = fillEmail(email, values);
  if (!replaces) return { subject, body };
  return {
    subject: kind === 'invoice' ? `Corrected: ${subject}` : subject,
    body: `${correctionText(replaces)}\n\n${body}`,
  };
}

/** The address that opens the user's mail app with the e-mail filled in. It can attach nothing. */
export function mailtoUrl(to: string | undefined, { subject, body }: EmailTemplate): string {
  const [recipient, title, text] = [to?.trim() ?? '', subject, body].map(encodeURIComponent);
  return `mailto:${recipient}?subject=${title}&body=${text}`;
}
