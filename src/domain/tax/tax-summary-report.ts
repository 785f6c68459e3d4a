import { formatDateTime } from '../dates/format-dates';
import { dollars, formatCents } from '../money/format-cents';
import { toCsv, type CsvCell } from '../printing/csv';
import { TAX_DISCLAIMER } from '../printing/disclaimers';
import { escapeHtml, htmlPage, lineHtml, tableHtml } from '../printing/html-page';
import { plural } from '../text/phrases';
import { taxAdjustmentRows, type TaxAdjustments } from './tax-adjustments';
import type { TaxSummary } from './tax-summary';
import { taxSummaryNotes } from './tax-summary-notes';

// A tax summary as a spreadsheet and as a printed page.

export function taxSummaryTitle({ period }: Pick<TaxSummary, 'period'>): string {
  return `${period.label} tax summary`;
}

export function taxSummaryToCsv(summary: TaxSummary): string {
  return toCsv(taxSummaryCsvLines(summary));
}

export function taxSummaryCsvLines(summary: TaxSummary): CsvCell[][] {
  const { lines, receipts, totalCents, adjustments } = summary;
  return [
    [taxSummaryTitle(summary), '(Schedule C)'],
    ['Line', 'Description', 'Receipts', 'Amount', 'Deductible'],
    ...lines.map((line) => [
      line.line,
      line.label,
      line.receipts,
      dollars(line.grossCents),
      dollars(line.deductibleCents),
    ]),
    ['', 'Total deductible', receipts, '', dollars(totalCents)],
    ...(adjustments ? [[], ...adjustmentCsvLines(adjustments)] : []),
    [],
    ...taxSummaryNotes(summary).map((note) => [note]),
    [TAX_DISCLAIMER],
  ];
}

function adjustmentCsvLines(adjustments: TaxAdjustments): CsvCell[][] {
  return [
    ['Schedule 1 line', 'Adjustment to income', '', '', 'Deductible'],
    ...taxAdjustmentRows(adjustments).map(({ line, label, deductibleCents }) => [
      line,
      label,
      '',
      '',
      dollars(deductibleCents),
    ]),
    ['', 'Total adjustments', '', '', dollars(adjustments.totalCents)],
  ];
}

export function taxSummaryToHtml(summary: TaxSummary): string {
  return htmlPage(taxSummaryBodyHtml(summary));
}

export function taxSummaryBodyHtml(summary: TaxSummary): string {
  const { lines, receipts, totalCents, adjustments } = summary;
  const generated = `Generated ${formatDateTime(summary.generatedAt)}`;
  const rows = lines.map((line) => [
    line.line,
    line.label,
    String(line.receipts),
    formatCents(line.grossCents),
    formatCents(line.deductibleCents),
  ]);
  return [
    `<h1>${escapeHtml(taxSummaryTitle(summary))} — Schedule C</h1>`,
    lineHtml('muted', `${generated} · ${plural(receipts, 'receipt')}`),
    lineHtml('due', `Total deductible: ${formatCents(totalCents)}`),
    tableHtml(rows, 3, ['Line', 'Description', 'Receipts', 'Amount', 'Deductible']),
    ...(adjustments ? adjustmentsHtml(adjustments) : []),
    ...taxSummaryNotes(summary).map((note) => lineHtml('muted', note)),
    lineHtml('warn', TAX_DISCLAIMER),
  ].join('\n');
}

function adjustmentsHtml(adjustments: TaxAdjustments): string[] {
  const rows = taxAdjustmentRows(adjustments).map(({ line, label, deductibleCents }) => [
    line,
    label,
    formatCents(deductibleCents),
  ]);
  return [
    '<h2>Adjustments to income — Schedule 1</h2>',
    tableHtml(rows, 1, ['Line', 'Description', 'Deductible']),
    lineHtml('due', `Total adjustments: ${formatCents(adjustments.totalCents)}`),
  ];
}
