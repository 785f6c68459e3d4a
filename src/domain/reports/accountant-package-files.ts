/*
 * Turns an accountant's package into one CSV text, into a set of CSV files, and into a list of
 * photos with the paths they should get. `receiptLedger` makes the receipts table for both CSV
 * forms. `imagePath` serves both the ledger's image column and the list of photos, so that table
 * and folder agree. Receipts go by their entry in `record.references` throughout. Nothing is
 * written to disk here; the functions return texts and paths.
 */
import { incomeSummaryCsvLines, incomeSummaryToCsv } from '../billing/income-report';
import { timestampToDateKey } from '../dates/local-dates';
import { currencyNotes } from '../money/currency-conversion';
import { dollars, formatCents } from '../money/format-cents';
import { csvLineBelow, csvTable, toCsv, type CsvCell, type CsvColumn } from '../printing/csv';
import { collapsedHistoryText, editText, originalValuesText } from '../receipts/history-text';
import { allocatedCents } from '../receipts/matching/allocations';
import { photoExtension } from '../receipts/photos/photo-keys';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import { unreimbursedCents } from '../tax/own-costs';
import { stateSummaryCsvLines, stateSummaryToCsv } from '../tax/state-summary-report';
import { taxHomeReportCsvLines } from '../tax/tax-home-report';
import { taxSummaryCsvLines, taxSummaryToCsv } from '../tax/tax-summary-report';
import { distinctNames, fileSlug } from '../text/file-names';
import type { Id } from '../values/id';
import {
  accountantPackageTitle,
  hasIncome,
  personalReceiptsText,
  type AccountantPackage,
} from './accountant-package';
import { MILEAGE_TITLE, mileageCsvLines, reportToCsv } from './expense-report-csv';

// The accountant's package as one spreadsheet, and as a folder of spreadsheets and photos.

type Allocated = { allocations: readonly Allocation[] };

/** The folder of the photos. */
export const RECEIPT_IMAGES_DIR = 'receipts';

/**
 * An empty row parts the sections. Mileage, income and states stand here even when they have no
 * entries, whereas the folder leaves such files out. The expense reports of the assignments come
 * only with the folder.
 */
export function accountantPackageToCsv(record: AccountantPackage, records: Allocated): string {
  const { mileage, mileageTotals, tax, income, states, taxHome } = record;
  return toCsv([
    [accountantPackageTitle(record), personalReceiptsText(record)],
    [],
    ['Receipts'],
    ...receiptLedger(record, records),
    [],
    [MILEAGE_TITLE],
    ...mileageCsvLines(mileage, mileageTotals),
    [],
    ...taxSummaryCsvLines(tax),
    [],
    ...incomeSummaryCsvLines(income),
    [],
    ...stateSummaryCsvLines(states),
    ...(taxHome ? [[], ...taxHomeReportCsvLines(taxHome)] : []),
  ]);
}

export function accountantPackageCsvFiles(
  record: AccountantPackage,
  records: Allocated,
): { path: string; content: string }[] {
  const { mileage, mileageTotals, tax, income, states, assignments, taxHome } = record;
  // All titles are named in one go, so that equal ones get different file names: two called
  // "Mercy" must not overwrite each other. `names[i]` belongs to `assignments[i]`, so both must
  // keep their order.
  const names = distinctNames(assignments.map(({ title }) => fileSlug(title, 'receipt')));
  // `false` stands for a file with nothing to tell. The receipts and the Schedule C summary are
  // always written, even for an empty package.
  const files: [path: string, content: string | false][] = [
    ['receipts.csv', toCsv(receiptLedger(record, records))],
    ['mileage.csv', mileage.length > 0 && toCsv(mileageCsvLines(mileage, mileageTotals))],
    ['schedule-c.csv', taxSummaryToCsv(tax)],
    ['work-by-state.csv', states.rows.length > 0 && stateSummaryToCsv(states)],
    ...assignments.map((report, i): [string, string] => [
      `expense-reports/${names[i]}.csv`,
      reportToCsv(report),
    ]),
    ['tax-home.csv', taxHome !== undefined && toCsv(taxHomeReportCsvLines(taxHome))],
    ['income.csv', hasIncome(income) && incomeSummaryToCsv(income)],
  ];
  return files.flatMap(([path, content]) => (content === false ? [] : [{ path, content }]));
}

export function accountantPackageImageFiles(
  record: AccountantPackage,
): { receiptId: Id; imageUri: string; path: string }[] {
  // `imageUri` is where the photo lies now, `path` where it goes within the package.
  return record.receipts.flatMap((receipt) => {
    const { id: receiptId, imageUri } = receipt;
    return imageUri ? [{ receiptId, imageUri, path: imagePath(receipt, record) }] : [];
  });
}

/** Empty for a receipt without a photo. */
function imagePath({ id, imageUri }: Receipt, { references }: AccountantPackage): string {
  // Without this, the ledger would name an image file that does not exist. With a photo `a.PNG`,
  // the reference `2026-03-01_tolls_2.75` gives `receipts/2026-03-01_tolls_2.75.png`.
  if (!imageUri) return '';
  return `${RECEIPT_IMAGES_DIR}/${references.get(id)}.${photoExtension(imageUri)}`;
}

/** Every receipt in its own currency, and their total in US dollars. */
function receiptLedger(record: AccountantPackage, { allocations }: Allocated): CsvCell[][] {
  // A tax that is not known leaves its cell empty, unlike a tax of 0. "Captured" prefers the time
  // kept in `original` to the creation of the record. "Edits" adds the collapsed edits to those
  // still listed: a count of 12 and 3 in `history` make 15.
  const columns = [
    ['Reference', ({ id }) => record.references.get(id)!],
    ['Date', ({ date }) => date],
    ['Merchant', ({ merchant }) => merchant],
    ['Amount', ({ amountCents }) => dollars(amountCents)],
    ['Tax', ({ taxCents }) => (taxCents === undefined ? '' : dollars(taxCents))],
    ['Currency', ({ currency }) => currency],
    ['Category', ({ category }) => category],
    ['Classification', ({ classification }) => classification],
    ['Reimbursement', ({ reimbursement }) => reimbursement],
    ['Allocated to shifts', ({ id }) => dollars(allocatedCents(id, allocations))],
    ['Location', ({ location = '' }) => location],
    ['Notes', ({ notes = '' }) => notes],
    ['Image file', (receipt) => imagePath(receipt, record)],
    ['Source', ({ source }) => source],
    ['Captured', (own) => timestampToDateKey(own.original?.capturedAt ?? own.createdAt)],
    ['Original values', originalValuesText],
    ['Edits', (own) => (own.collapsedHistory?.count ?? 0) + (own.history?.length ?? 0)],
    ['Change history', changeHistoryText],
  ] as const satisfies readonly CsvColumn<Receipt>[];
  // The total is in US dollars while the rows keep their own currency, so the column need not add
  // up: a hotel of 1000.00 CAD at a rate of 0.75 adds 750.00. The notes below are rows of a single
  // cell.
  return [
    ...csvTable(columns, record.receipts),
    csvLineBelow(columns, { Reference: 'Total', Amount: dollars(record.receiptTotals.allCents) }),
    ...currencyNotes(record).map((note) => [note]),
    ...paidBackInPart(record, allocations).map((note) => [note]),
  ];
}

/** Its line says how a receipt counts, not that a payer has paid its part of it. */
function paidBackInPart(
  { receipts, references }: AccountantPackage,
  allocations: readonly Allocation[],
): string[] {
  return receipts.flatMap((receipt) => {
    const { id, amountCents, currency } = receipt;
    const carriedCents = unreimbursedCents(receipt, allocations);
    // Nothing left to carry means all was paid back, the full amount means nothing was; neither
    // needs a note. A flight of 41,260 cents with 20,630 still carried gets one, naming $206.30
    // twice.
    if (carriedCents === 0 || carriedCents === amountCents) return [];
    const paidBack = formatCents(amountCents - carriedCents, currency);
    return `${references.get(id)}: ${paidBack} was paid back. Only the other ${formatCents(carriedCents, currency)} counts as a cost.`;
  });
}

/**
 * Empty for a receipt that was never edited. The summary of collapsed edits comes before the edits
 * still listed one by one.
 */
function changeHistoryText({ history = [], collapsedHistory }: Receipt): string {
  const earlier = collapsedHistory ? [collapsedHistoryText(collapsedHistory)] : [];
  return [...earlier, ...history.map(editText)].join('; ');
}
