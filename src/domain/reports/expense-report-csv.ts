/*
 * Lays out an expense report as CSV text: the receipt rows, the totals below them, then notes,
 * mileage, cap warnings and the allowance, each section only when it has lines. Column lists pair
 * a header with the function that reads its cell, and total lines find their column by that
 * header. The wording of cap warnings and the allowance lines are exported, and the printable page
 * uses them too, so a change here shows in both.
 */
import { dollars } from '../money/format-cents';
import { csvLineBelow, csvTable, toCsv, type CsvCell, type CsvColumn } from '../printing/csv';
import { capWarningText, type CapWarning } from '../receipts/reimbursement/spending-caps';
import type { MileageTotals } from '../tax/mileage';
import { perDiemDaysLabel } from '../tax/per-diem';
import type { Cents } from '../values/cents';
import type { ExpenseReport, MileageRow, ReportRow } from './expense-report';

export const MILEAGE_TITLE = 'Mileage (IRS standard rate)';
export const PER_DIEM_TITLE = 'Per diem (GSA M&IE)';

/**
 * The headers double as keys for the total lines, so renaming one means renaming it there as well.
 * Allocated is the share that a shift bears, Receipt Total the whole receipt: a 200.00 hotel split
 * in parts may show 50.00 beside 200.00.
 */
const REPORT_COLUMNS = [
  ['Date', ({ date }) => date],
  ['Merchant', ({ merchant }) => merchant],
  ['Category', ({ category }) => category],
  ['Classification', ({ classification }) => classification],
  ['Shift', ({ shiftTitle }) => shiftTitle],
  ['Shift Date', ({ shiftDate }) => shiftDate],
  ['Hospital', ({ hospital }) => hospital],
  ['Allocated', ({ amountCents, currency }) => amountText(amountCents, currency)],
  ['Receipt Total', ({ receiptTotalCents, currency }) => amountText(receiptTotalCents, currency)],
  ['Notes', ({ notes }) => notes],
] as const satisfies readonly CsvColumn<ReportRow>[];

/**
 * Miles and rate stay plain numbers, and the deduction has no currency because it is in dollars.
 */
const MILEAGE_COLUMNS = [
  ['Date', ({ date }) => date],
  ['From', ({ from }) => from],
  ['To', ({ to }) => to],
  ['Purpose', ({ purpose }) => purpose],
  ['Shift', ({ shiftTitle }) => shiftTitle],
  ['Miles', ({ miles }) => miles],
  ['Rate (cents/mile)', ({ rateCentsPerMile }) => rateCentsPerMile],
  ['Deduction', ({ deductionCents }) => dollars(deductionCents)],
] as const satisfies readonly CsvColumn<MileageRow>[];

/** With its currency a foreign amount is a text, which no spreadsheet adds to the others. */
function amountText(cents: Cents, currency?: string): string {
  // An absent currency is filtered out before joining: 11,000 cents give "110.00", and 1,200,000
  // with JPY give "12000.00 JPY".
  return [dollars(cents), currency].filter(Boolean).join(' ');
}

/** An expense report for a spreadsheet; the totals stand below the amounts that they add. */
export function reportToCsv(report: ExpenseReport): string {
  const { rows, mileage, perDiem, totals } = report;
  const total = (label: string, cents: Cents) =>
    csvLineBelow(REPORT_COLUMNS, { Date: label, Allocated: dollars(cents) });
  // Paid back stands between the total and the amount due to explain their difference: with 280.00
  // reimbursable and 70.00 paid back, 210.00 is due. The notes for the payer have an empty title,
  // so they follow a blank line without a heading.
  return toCsv([
    ...csvTable(REPORT_COLUMNS, rows),
    [],
    total('Total', totals.allCents),
    ...(totals.paidBackCents !== 0 ? [total('Paid back', totals.paidBackCents)] : []),
    total('Amount due (reimbursable)', totals.dueCents),
    ...titled(
      '',
      report.payerCurrencyNotes.map((note) => [note]),
    ),
    ...titled(MILEAGE_TITLE, mileage.length > 0 ? mileageCsvLines(mileage, totals.mileage) : []),
    ...titled(
      'Policy warnings',
      report.capWarnings.map((warning) => [capWarningLine(warning)]),
    ),
    ...titled(
      PER_DIEM_TITLE,
      perDiemLines(perDiem).map(([label, cents]) => [label, dollars(cents)]),
    ),
  ]);
}

/**
 * The last line shows the totals as given and adds nothing up, so the caller must pass those of
 * the same rows.
 */
export function mileageCsvLines(rows: readonly MileageRow[], totals: MileageTotals): CsvCell[][] {
  return [
    ...csvTable(MILEAGE_COLUMNS, rows),
    csvLineBelow(MILEAGE_COLUMNS, {
      Date: 'Mileage total',
      Miles: totals.miles,
      Deduction: dollars(totals.deductionCents),
    }),
    ...totals.rateNotes.map((note) => [note]),
  ];
}

/** "2026-03-05 · rental car: $12.00 over the $60.00 daily cap ($72.00 spent)" */
export function capWarningLine(
  warning: CapWarning,
  category = warning.category.replace('_', ' '),
): string {
  return `${warning.date} · ${category}: ${capWarningText(warning)}`;
}

/** The lines of an allowance, each with its amount. */
export function perDiemLines(perDiem: ExpenseReport['perDiem']): [string, Cents][] {
  // Without an allowance there are no lines, and so both the spreadsheet and the page leave out
  // the section.
  if (!perDiem) return [];
  const { rate, grossCents, providedMealsCents } = perDiem;
  // Provided meals are negated so that the line reads as a deduction from the gross amount, and it
  // is left out when there were none.
  return [
    [`Daily M&IE (${rate.label})`, rate.dailyMieCents],
    [`Per diem · ${perDiemDaysLabel(perDiem)}`, grossCents],
    ...(providedMealsCents !== 0
      ? [['Provided meals deducted', -providedMealsCents] satisfies [string, Cents]]
      : []),
    ['Per diem total', perDiem.totalCents],
    ['Actual meal receipts', perDiem.actualMealsCents],
  ];
}

/** A section after a blank line; nothing when it has no lines. */
function titled(title: string, lines: readonly CsvCell[][]): CsvCell[][] {
  if (lines.length === 0) return [];
  return [[], ...(title ? [[title]] : []), ...lines];
}
