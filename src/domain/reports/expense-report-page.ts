/*
 * Renders an expense report as a printable HTML document: the body with its warnings and tables,
 * then how to pay, the optional histories and the photos. The body and the photo sections are
 * built by exported functions of their own, which reportToHtml joins in that order. Text that is
 * set straight into markup here goes through escapeHtml first, while the line and table helpers
 * are handed plain text. Amounts stay in cents until they are formatted for display.
 */
import { formatDateKey, formatDateTime } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import { escapeHtml, howToPayHtml, htmlPage, lineHtml, tableHtml } from '../printing/html-page';
import type { BillingIdentity } from '../records/billing-identity';
import type { Receipt } from '../records/receipt';
import { EXPENSE_CATEGORY_LABELS } from '../records/receipt-category';
import type { MileageTotals } from '../tax/mileage';
import { keepTogether, plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import {
  amountDue,
  isPaidBack,
  type ExpenseReport,
  type MileageRow,
  type ReportRow,
} from './expense-report';
import { capWarningLine, MILEAGE_TITLE, PER_DIEM_TITLE, perDiemLines } from './expense-report-csv';
import { historyAppendixHtml } from './receipt-history-page';

/** What the images of receipts are shown from, by the receipt's id. */
export type ReceiptImages = ReadonlyMap<Id, string>;

/** The printable report, with a page for each photo and, when wanted, the receipts' histories. */
export function reportToHtml(
  report: ExpenseReport,
  images: ReceiptImages = new Map(),
  historyReceipts?: readonly Receipt[],
  identity?: BillingIdentity | null,
): string {
  // Receipts without an image are dropped here, since their rows already say "no photo".
  const photographed = reportAttachments(report).filter(({ receiptId }) => images.has(receiptId));
  // Only a positive amount brings payment instructions; a settled report, or one with a credit to
  // the payer, has nothing to ask for.
  const { dueCents } = report.totals;
  return htmlPage(
    [
      reportBodyHtml(report, images),
      // What a payer owes comes with the way to pay it, which may stand far below the totals.
      dueCents > 0 ? howToPayHtml(identity?.paymentInstructions, formatCents(dueCents)) : '',
      historyReceipts ? historyAppendixHtml(historyReceipts) : '',
      attachmentsHtml(photographed, images),
    ].join(''),
    reportTitle(report),
    identity,
  );
}

function reportTitle({ title }: Pick<ExpenseReport, 'title'>): string {
  return `Expense report — ${title}`;
}

/** With the images that follow it, the report says which receipts have none. */
export function reportBodyHtml(report: ExpenseReport, images?: ReceiptImages): string {
  const { rows, unmatched, mileage, totals } = report;
  const missing = plural(unmatched.length, 'receipt');
  // These are the payer's currency notes, not the report's own, which advise the user to enter
  // rates. Cap warnings get the category's display label here, whereas the spreadsheet falls back
  // to the stored key.
  const warnings = [
    ...(unmatched.length > 0
      ? [`Not included: ${missing} in this period with no matching shift.`]
      : []),
    ...report.payerCurrencyNotes,
    ...report.capWarnings.map((warning) =>
      capWarningLine(warning, EXPENSE_CATEGORY_LABELS[warning.category]),
    ),
  ];
  // A converted row carries no currency and so prints in dollars: €100.00 at a rate of 1.1 appears
  // as $110.00. A row without a rate keeps its currency, such as ¥12,000.
  const receiptRows = rows.map((row) => [
    keepTogether(formatDateKey(row.date)),
    { text: row.merchant, detail: rowDetails(row, images) },
    EXPENSE_CATEGORY_LABELS[row.category],
    row.classification.replace('_', ' '),
    row.shiftTitle,
    formatCents(row.amountCents, row.currency),
  ]);
  const perDiem = perDiemLines(report.perDiem).map(([label, cents]) => [label, formatCents(cents)]);
  const generated = `Generated ${formatDateTime(report.generatedAt)}`;
  // Label and amount come as a pair because they change together: a due of -1 cent is shown as
  // "Credit to payer: $0.01", without a minus sign.
  const due = amountDue(totals);
  const paidBack = `Paid back: ${formatCents(totals.paidBackCents)}`;
  const reimbursable = `Reimbursable: ${formatCents(totals.reimbursableCents)}`;
  // The repayment line directly follows the amount due, which it explains, and warnings come
  // before the table so that they are read first.
  return [
    `<h1>${escapeHtml(reportTitle(report))}</h1>`,
    lineHtml('muted', `${generated} · ${plural(rows.length, 'line')}`),
    lineHtml('due', `${due.label}: ${formatCents(due.cents)}`),
    ...(totals.paidBackCents !== 0 ? [lineHtml('muted', paidBack)] : []),
    ...warnings.map((warning) => lineHtml('warn', warning)),
    tableHtml(receiptRows, 1, ['Date', 'Merchant', 'Category', 'Type', 'Shift', 'Amount']),
    lineHtml('sum', `Total: ${formatCents(totals.allCents)} · ${reimbursable}`),
    ...(mileage.length > 0 ? [heading(MILEAGE_TITLE), mileageHtml(mileage, totals.mileage)] : []),
    ...(perDiem.length > 0 ? [heading(PER_DIEM_TITLE), tableHtml(perDiem, 1)] : []),
  ].join('\n');
}

function rowDetails(row: ReportRow, images?: ReceiptImages): string {
  // Absent images and an empty map differ: without the argument nothing is said about photos,
  // while an empty map marks each row as lacking one. reportToHtml passes an empty map by default.
  const isPhotoMissing = images !== undefined && !images.has(row.receiptId);
  // Gives an empty text when neither remark applies, and "paid back · no photo" when both do.
  return [...(isPaidBack(row) ? ['paid back'] : []), ...(isPhotoMissing ? ['no photo'] : [])].join(
    ' · ',
  );
}

/**
 * The sum line prints the totals it is given, so they must belong to the same rows.
 */
export function mileageHtml(rows: readonly MileageRow[], totals: MileageTotals): string {
  const cells = rows.map((row) => [
    keepTogether(formatDateKey(row.date)),
    `${row.from} → ${row.to}`,
    row.purpose,
    row.shiftTitle,
    String(row.miles),
    formatCents(row.deductionCents),
  ]);
  const deduction = formatCents(totals.deductionCents);
  return [
    tableHtml(cells, 2, ['Date', 'Route', 'Purpose', 'Shift', 'Miles', 'Deduction']),
    lineHtml('sum', `Mileage: ${totals.miles} mi · Deduction: ${deduction}`),
    ...totals.rateNotes.map((note) => lineHtml('muted', note)),
  ].join('\n');
}

/** A receipt whose image gets a page of its own. */
export type ReportAttachment = {
  receiptId: Id;
  date: DateKey;
  merchant: string;
  totalCents: Cents;
  /** Absent for US dollars. */
  currency?: string;
  /** Takes the place of date, merchant and total. */
  heading?: string;
};

/** Each receipt once, also when it is split. */
export function reportAttachments({ rows }: Pick<ExpenseReport, 'rows'>): ReportAttachment[] {
  // A map keeps the order of first insertion, so the photo pages follow the order of the rows.
  const attachments = new Map<Id, ReportAttachment>();
  for (const { receiptId, date, merchant, receiptTotalCents, currency } of rows) {
    if (attachments.has(receiptId)) continue;
    // Takes the receipt's full total, not the share of the row: two hotel rows of $50.00 lead to
    // one page headed $200.00.
    const attachment = { receiptId, date, merchant, totalCents: receiptTotalCents };
    // The currency key is added only when there is one, so that dollar receipts lack it entirely.
    attachments.set(receiptId, { ...attachment, ...(currency && { currency }) });
  }
  return [...attachments.values()];
}

export function attachmentsHtml(
  attachments: readonly ReportAttachment[],
  images: ReceiptImages = new Map(),
): string {
  return attachments
    .map(({ receiptId, date, merchant, totalCents, currency, heading: own }) => {
      // Only an absent heading falls back to date, merchant and total; an empty one would be used
      // as it stands.
      const title =
        own ?? `${formatDateKey(date)} · ${merchant} · ${formatCents(totalCents, currency)}`;
      const image = images.get(receiptId);
      // The note is for callers that pass receipts without an image; reportToHtml filters those
      // out beforehand.
      const content = image
        ? `<img src="${escapeHtml(image)}">`
        : lineHtml('muted', 'No image attached for this receipt.');
      return `<section class="att"><h3>${escapeHtml(title)}</h3>${content}</section>`;
    })
    .join('\n');
}

function heading(text: string): string {
  return `<h2>${escapeHtml(text)}</h2>`;
}
