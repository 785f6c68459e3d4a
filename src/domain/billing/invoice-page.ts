/*
 * Turns a finished invoice document into the HTML of its printed sheets. Amounts and dates arrive
 * worked out and are only formatted here. Header, parties and the table of work are joined in
 * reading order, while the totals, the terms and the way to pay are handed to the table as its end
 * instead of following it.
 */
import { formatDateKey } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import {
  escapeHtml,
  howToPayHtml,
  lineHtml,
  ownerName,
  sheetsHtml,
  tableHtml,
  tableWithEndHtml,
  textLinesHtml,
} from '../printing/html-page';
import { keepTogether, plural } from '../text/phrases';
import type { InvoiceDocument } from './invoice-document';
import { correctionText } from './invoice-emails';

/**
 * The last row of .totals is set large and bold, which relies on totalsHtml putting the balance
 * there.
 */
const STYLES = `
.hd { display: flex; justify-content: space-between; gap: 24px; }
.hd .r { text-align: right; flex-shrink: 0; }
.parties { display: flex; gap: 48px; margin-top: 24px; }
.parties div { flex: 1; }
.parties h2 { margin: 0 0 4px; font-size: 11px; letter-spacing: .06em; text-transform: uppercase; color: #777; }
.parties p { margin: 0; }
th, td { padding: 4px 6px; }
td { vertical-align: top; }
.totals { width: 50%; margin-left: auto; }
.totals td { padding: 4px 6px; border: none; }
.totals tr:last-child td { border-top: 1px solid #111; font-size: 14px; font-weight: bold; }
`;

/** The printed invoice. */
export function invoiceToHtml(invoice: InvoiceDocument): string {
  const { from } = invoice;
  const terms = `Terms: net ${invoice.netDays} days · payment due ${formatDateKey(invoice.dueOn)}`;
  // Built in any case but printed only above 0, so "0 days overdue" never appears.
  const late = `${plural(invoice.daysOverdue, 'day')} overdue`;
  return sheetsHtml(
    [
      `<style>${STYLES}</style>`,
      headerHtml(invoice),
      invoice.replaces ? `<p><b>${escapeHtml(correctionText(invoice.replaces))}</b></p>` : '',
      partiesHtml(invoice),
      // Whoever files the last sheet needs the total and the way to pay beside some of the work. The
      // last row may be an adjustment.
      tableWithEndHtml(
        linesHtml(invoice),
        LINES_HEAD.length,
        [
          totalsHtml(invoice),
          `<p>${terms}${invoice.daysOverdue > 0 ? ` · <span class="warn">${late}</span>` : ''}</p>`,
          howToPayHtml(from?.paymentInstructions),
        ].join('\n'),
      ),
    ].join('\n'),
    [`Invoice ${invoice.number}`.trim(), ownerName(from)],
  );
}

/** Who bills, and which invoice it is. */
function headerHtml({ from, number, issuedOn, dueOn }: InvoiceDocument): string {
  const numbers = [from?.npi && `NPI ${from.npi}`, from?.taxId && `Tax ID ${from.taxId}`];
  // The name is listed here only when a business name takes the heading. Without one the name is
  // the heading, and would stand there twice.
  const sender = textLinesHtml([
    from?.business && from.name,
    from?.address,
    from?.email,
    from?.phone,
    numbers.filter(Boolean).join(' · '),
  ]);
  const issued = [number && `No. ${number}`, `Issued ${formatDateKey(issuedOn)}`];
  return [
    `<div class="hd"><div><h1>${escapeHtml(from?.business || from?.name || 'Invoice')}</h1>`,
    `<p class="muted">${sender}</p></div>`,
    `<div class="r"><h1>Invoice</h1><p>${textLinesHtml(issued)}</p>`,
    `${lineHtml('due', `Due ${formatDateKey(dueOn)}`)}</div></div>`,
  ].join('\n');
}

function partiesHtml(invoice: InvoiceDocument): string {
  // The title goes into the markup as it is, so it has to stay a fixed word; the texts go through
  // textLinesHtml.
  const party = (title: string, texts: readonly (string | undefined)[]) =>
    `<div><h2>${title}</h2><p>${textLinesHtml(texts)}</p></div>`;
  return [
    '<div class="parties">',
    party('Bill to', [invoice.payer, invoice.billingAddress, invoice.billingEmail]),
    party('For', [invoice.assignment, invoice.facility]),
    '</div>',
  ].join('\n');
}

/**
 * The rows in linesHtml have their four cells in this order, and the length tells tableWithEndHtml
 * the number of columns. A new column needs a change in both places.
 */
const LINES_HEAD = ['Date', 'Description', 'Hours × rate', 'Amount'] as const;

function linesHtml(invoice: InvoiceDocument): string {
  const { lines, adjustmentCents, totalCents } = invoice;
  // A line without a price shows a dash, whereas an amount of 0 is printed as money.
  const rows = lines.map(({ date, description, note, basis, amountCents }) => [
    keepTogether(formatDateKey(date)),
    note ? { text: description, detail: note } : description,
    basis,
    amountCents === undefined ? '—' : formatCents(amountCents),
  ]);
  const work = `Locum services – ${invoice.assignment}`;
  // Used only when no work is listed: one row, dated on the day of issue, then carries the whole
  // total, so the table is never empty.
  const whole = [keepTogether(formatDateKey(invoice.issuedOn)), work, '', formatCents(totalCents)];
  const adjustment = ['', 'Adjustment', '', formatCents(adjustmentCents)];
  return tableHtml(
    [...(rows.length > 0 ? rows : [whole]), ...(adjustmentCents !== 0 ? [adjustment] : [])],
    1,
    LINES_HEAD,
  );
}

/** What is still to be paid stands last. */
function totalsHtml({ totalCents, receivedCents, balanceCents }: InvoiceDocument): string {
  // Received is negated so that the column reads as a sum: $5,400.00 and -$2,000.00 leave
  // $3,400.00.
  const rows = [
    ['Total', formatCents(totalCents)],
    ...(receivedCents !== 0 ? [['Received', formatCents(-receivedCents)]] : []),
    ['Balance due', formatCents(balanceCents)],
  ];
  return `<div class="totals">${tableHtml(rows, 1)}</div>`;
}
