/*
 * Turns a finished IncomeSummary into two forms: rows for a spreadsheet, and an HTML page for
 * print. No income is reckoned here; amounts arrive in cents and are merely formatted. Both forms
 * take their title, totals, notes on what is left out and status wording from the same helpers, so
 * a change to one of those shows in both. They differ in the money format, in how dates are
 * written and in what becomes of an empty table.
 */
import { formatDateKey, formatDateTime } from '../dates/format-dates';
import { dollars, formatCents } from '../money/format-cents';
import { csvTable, toCsv, type CsvCell, type CsvColumn } from '../printing/csv';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import {
  escapeHtml,
  htmlPage,
  lineHtml,
  tableHtml,
  type PaperOwner,
  type TableCell,
} from '../printing/html-page';
import { keepTogether, plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import { unansweredNotes } from './counted-shifts';
import type { IncomeSummary, PayerIncome } from './income-summary';
import { INVOICE_STATUS_LABEL, type InvoiceStatusRow } from './invoices';
import { unpricedNotes } from './priced-shifts';

// The income of a period as a spreadsheet and as a printed page.

export const INCOME_DISCLAIMER = `${NOT_TAX_ADVICE} Earned income is estimated from each assignment's pay rate and shift times, plus approved call hours at the call rate, gross of taxes and fees; reconcile against your payers' statements and 1099s.`;

/**
 * The order of the pairs is the order of the columns in the file. The tests compare rows by
 * position, so a new column in the middle shifts what they expect.
 */
const PAYER_COLUMNS: readonly CsvColumn<PayerIncome>[] = [
  ['Payer', ({ payer }) => payer],
  // Off says only that nobody has switched it on: an accountant would take a "no" for a fact.
  ['1099', ({ issues1099 }) => (issues1099 ? 'yes' : '')],
  ['Earned', ({ earnedCents }) => dollars(earnedCents)],
  ['Received', ({ receivedCents }) => dollars(receivedCents)],
  ['Outstanding', ({ outstandingCents }) => dollars(outstandingCents)],
];

/**
 * Dates go out as plain date keys such as 2026-03-17, while the page formats them for reading.
 * statusText can be named here ahead of its declaration because function declarations are hoisted;
 * as a const arrow function it would throw when the module loads.
 */
const INVOICE_COLUMNS: readonly CsvColumn<InvoiceStatusRow>[] = [
  ['Invoice', ({ invoice }) => invoice.reference ?? ''],
  ['Assignment', ({ assignment }) => assignment.title],
  ['Payer', ({ payer }) => payer],
  ['Sent', ({ invoice }) => invoice.sentOn],
  ['Due', ({ invoice }) => invoice.dueOn],
  ['Status', statusText],
  ['Amount', ({ invoice }) => dollars(invoice.amountCents)],
  ['Received', ({ receivedCents }) => dollars(receivedCents)],
  ['Paid on', ({ invoice }) => invoice.paidOn ?? ''],
];

export function incomeSummaryTitle({ period }: IncomeSummary): string {
  return `${period.label} income`;
}

export function incomeSummaryToCsv(summary: IncomeSummary): string {
  return toCsv(incomeSummaryCsvLines(summary));
}

/**
 * The rows differ in length, and the empty ones set the blocks apart. Both tables are written even
 * when their lists are empty, whereas the page drops such a section.
 */
export function incomeSummaryCsvLines(summary: IncomeSummary): CsvCell[][] {
  return [
    [incomeSummaryTitle(summary)],
    ...totalsOf(summary).map(([label, cents]) => [label, dollars(cents)]),
    ...notIncludedNotes(summary).map((note) => [note]),
    [],
    ...csvTable(PAYER_COLUMNS, summary.payers),
    [],
    ...csvTable(INVOICE_COLUMNS, summary.invoices),
    [],
    [INCOME_DISCLAIMER],
  ];
}

export function incomeSummaryToHtml(summary: IncomeSummary, owner?: PaperOwner): string {
  return htmlPage(incomeSummaryBodyHtml(summary), incomeSummaryTitle(summary), owner);
}

/**
 * The heading is put together by hand, so its text is escaped here; payer names and titles go to
 * tableHtml unescaped, since it escapes its cells.
 */
export function incomeSummaryBodyHtml(summary: IncomeSummary): string {
  const { payers, invoices } = summary;
  const generated = `Generated ${formatDateTime(summary.generatedAt)}`;
  const totals = totalsOf(summary).map(([label, cents]) => [label, formatCents(cents)]);
  return [
    `<h1>${escapeHtml(incomeSummaryTitle(summary))}</h1>`,
    lineHtml('muted', `${generated} · ${plural(payers.length, 'payer')}`),
    lineHtml('due', `Received: ${formatCents(summary.receivedCents)}`),
    ...notIncludedNotes(summary).map((note) => lineHtml('warn', `${note}.`)),
    tableHtml(totals, 1),
    ...(payers.length > 0 ? ['<h2>By payer</h2>', payersHtml(summary)] : []),
    ...(invoices.length > 0 ? ['<h2>Invoices</h2>', invoicesHtml(summary)] : []),
    lineHtml('warn', INCOME_DISCLAIMER),
  ].join('\n');
}

function payersHtml({ payers }: IncomeSummary): string {
  const rows = payers.map((payer) => [
    payer.payer,
    payer.issues1099 ? '1099' : '—',
    formatCents(payer.earnedCents),
    formatCents(payer.receivedCents),
    formatCents(payer.outstandingCents),
  ]);
  return tableHtml(rows, 3, ['Payer', 'Form', 'Earned', 'Received', 'Outstanding']);
}

/**
 * The dash stands for an empty reference as well as for a missing one, hence || and not ??.
 */
function invoicesHtml({ invoices }: IncomeSummary): string {
  const rows = invoices.map((row) => [
    row.invoice.reference || '—',
    row.assignment.title,
    keepTogether(formatDateKey(row.invoice.sentOn)),
    keepTogether(formatDateKey(row.invoice.dueOn)),
    paymentCell(row),
    formatCents(row.invoice.amountCents),
  ]);
  return tableHtml(rows, 1, ['Invoice', 'Assignment', 'Sent', 'Due', 'Status', 'Amount']);
}

/** Also when it was paid: an invoice of December may be income of January. */
function paymentCell(row: InvoiceStatusRow): TableCell {
  const { invoice, receivedCents } = row;
  const text = invoice.paidOn
    ? keepTogether(`${statusText(row)} ${formatDateKey(invoice.paidOn)}`)
    : statusText(row);
  // One that was written off is paid, too, with nothing.
  const expectedCents = invoice.paidOn ? invoice.amountCents : 0;
  // Of an invoice of $1,000.00 that is marked as paid, $900.00 received gets a second line, and
  // the full sum doesn't. Without a paid mark nothing is expected yet, so a part payment of
  // $600.00 is shown and 0 is not.
  const isExpected = receivedCents === expectedCents;
  return isExpected ? text : { text, detail: `${formatCents(receivedCents)} received` };
}

function notIncludedNotes(summary: IncomeSummary): string[] {
  return [...unpricedNotes(summary), ...unansweredNotes(summary.unanswered)];
}

/**
 * The amounts stay in cents because the callers format them differently: 390000 becomes 3900.00 in
 * the spreadsheet and gets a dollar sign on the page.
 */
function totalsOf(summary: IncomeSummary): [label: string, cents: Cents][] {
  return [
    ['Earned (shifts worked)', summary.earnedCents],
    ['Scheduled (shifts ahead)', summary.scheduledCents],
    ['Received', summary.receivedCents],
    ['Outstanding invoices', summary.outstandingCents],
    ['Overdue', summary.overdueCents],
  ];
}

/**
 * An invoice due on March 17 reads "Overdue 3 days" on March 20. With another status the number of
 * days is ignored.
 */
function statusText({ status, daysOverdue }: InvoiceStatusRow): string {
  const label = INVOICE_STATUS_LABEL[status];
  return status === 'overdue' ? `${label} ${plural(daysOverdue, 'day')}` : label;
}
