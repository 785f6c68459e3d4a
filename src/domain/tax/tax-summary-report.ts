/*
 * Lays a tax summary out as CSV rows and as HTML. Both forms show the Schedule C lines with their
 * total, then the Schedule 1 adjustments if the summary has them, then the notes and the
 * disclaimer. The notes come from the same function, so the two forms say the same. CSV amounts go
 * through dollars, as in 1260.00, while the page uses formatCents, as in $1,260.00.
 */
import { formatDateTime } from '../dates/format-dates';
import { dollars, formatCents } from '../money/format-cents';
import { csvLineBelow, csvTable, toCsv, type CsvCell, type CsvColumn } from '../printing/csv';
import { TAX_DISCLAIMER } from '../printing/disclaimers';
import { escapeHtml, htmlPage, lineHtml, tableHtml, type PaperOwner } from '../printing/html-page';
import { plural } from '../text/phrases';
import { taxAdjustmentRows, type TaxAdjustments } from './tax-adjustments';
import type { TaxSummary, TaxSummaryLine } from './tax-summary';
import { taxSummaryNotes } from './tax-summary-notes';

// A tax summary as a spreadsheet and as a printed page.

const LINE_COLUMNS = [
  ['Line', ({ line }) => line],
  ['Description', ({ label }) => label],
  ['Receipts', ({ receipts }) => receipts],
  ['Amount', ({ grossCents }) => dollars(grossCents)],
  ['Deductible', ({ deductibleCents }) => dollars(deductibleCents)],
] as const satisfies readonly CsvColumn<TaxSummaryLine>[];

export function taxSummaryTitle({ period }: Pick<TaxSummary, 'period'>): string {
  return `${period.label} tax summary`;
}

export function taxSummaryToCsv(summary: TaxSummary): string {
  return toCsv(taxSummaryCsvLines(summary));
}

/**
 * The total row names its cells by column heading and gives no Amount, so that cell stays blank.
 * Notes and disclaimer are rows of a single cell.
 */
export function taxSummaryCsvLines(summary: TaxSummary): CsvCell[][] {
  const { lines, receipts, totalCents, adjustments } = summary;
  return [
    [taxSummaryTitle(summary), '(Schedule C)'],
    ...csvTable(LINE_COLUMNS, lines),
    csvLineBelow(LINE_COLUMNS, {
      Description: 'Total deductible',
      Receipts: receipts,
      Deductible: dollars(totalCents),
    }),
    ...(adjustments ? [[], ...adjustmentCsvLines(adjustments)] : []),
    [],
    ...taxSummaryNotes(summary).map((note) => [note]),
    [TAX_DISCLAIMER],
  ];
}

/** Their amounts stand below those of the lines. */
function adjustmentCsvLines(adjustments: TaxAdjustments): CsvCell[][] {
  // Reuses the columns of the lines table, so an adjustment leaves Receipts and Amount blank: 13,
  // HSA deduction, two empty cells, 500.00. The keys must match the headings in LINE_COLUMNS.
  const below = (Line: string, Description: string, Deductible: string) =>
    csvLineBelow(LINE_COLUMNS, { Line, Description, Deductible });
  return [
    below('Schedule 1 line', 'Adjustment to income', 'Deductible'),
    ...taxAdjustmentRows(adjustments).map(({ line, label, deductibleCents }) =>
      below(line, label, dollars(deductibleCents)),
    ),
    below('', 'Total adjustments', dollars(adjustments.totalCents)),
  ];
}

export function taxSummaryToHtml(summary: TaxSummary, owner?: PaperOwner): string {
  return htmlPage(taxSummaryBodyHtml(summary), taxSummaryTitle(summary), owner);
}

/**
 * Gives the body alone; taxSummaryToHtml puts the page and its owner around it.
 */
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
  // The heading is written as raw markup, so its title has to pass through escapeHtml here.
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
  // This total stands by itself and is not added to the Schedule C one: in the tests, $1,700.00 of
  // adjustments leaves $1,748.50 unchanged.
  return [
    '<h2>Adjustments to income — Schedule 1</h2>',
    tableHtml(rows, 1, ['Line', 'Description', 'Deductible']),
    lineHtml('due', `Total adjustments: ${formatCents(adjustments.totalCents)}`),
  ];
}
