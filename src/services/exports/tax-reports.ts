import { buildIncomeSummary } from '@/domain/billing/income-summary';
import { yearPeriod, type Period } from '@/domain/dates/periods';
import { buildProfitAndLoss } from '@/domain/earnings/profit-and-loss';
import { profitAndLossTitle, profitAndLossToHtml } from '@/domain/earnings/profit-and-loss-page';
import { sizeRetirementContributions } from '@/domain/tax/retirement-sizing';
import { netProfitFromTaxSummary } from '@/domain/tax/self-employment-tax';
import { buildStateSummary, type StateSummary } from '@/domain/tax/state-summary';
import {
  stateSummaryTitle,
  stateSummaryToCsv,
  stateSummaryToHtml,
} from '@/domain/tax/state-summary-report';
import { buildTaxSummary, type TaxSummary } from '@/domain/tax/tax-summary';
import { undecidedNotes } from '@/domain/tax/tax-summary-notes';
import {
  taxSummaryTitle,
  taxSummaryToCsv,
  taxSummaryToHtml,
} from '@/domain/tax/tax-summary-report';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { useStore } from '@/store/store';
import { selectTaxRecords, type StoredTaxRecords } from '@/store/tax-selectors';
import { shareCsv, sharePdf, type ExportFormat } from './share-file';

// The reports on a year's work. Each function resolves once the share sheet has closed.

const recordsNow = () => selectTaxRecords(useStore.getState());
const identityNow = () => useStore.getState().billingIdentity;

/**
 * A year's deductions and what they are set against, as both the screen and the file have it. A
 * screen that follows the receipts keeps the income, which they don't change.
 */
export function previewTaxSummary(
  year: number,
  records: StoredTaxRecords = recordsNow(),
  now: Timestamp = nowIso(),
  income = buildIncomeSummary(yearPeriod(year), records, now),
): TaxSummary {
  const period = yearPeriod(year);
  return buildTaxSummary(period, { ...records, income }, now, records.rates);
}

/**
 * The most that may go into a retirement plan for a year, by what the tax summary makes of it, and
 * what income that may lack. A profit that the user typed lacks none.
 */
export function previewRetirementSizing(
  ...[year, records = recordsNow(), ...rest]: Parameters<typeof previewTaxSummary>
): { sizing: ReturnType<typeof sizeRetirementContributions>; undecided: string[] } {
  const summary = previewTaxSummary(year, records, ...rest);
  const netProfitCents = netProfitFromTaxSummary(summary);
  const sizing = sizeRetirementContributions(year, netProfitCents, records.retirementInputs);
  const isTyped = sizing.ok && sizing.value.netProfitEntered;
  return { sizing, undecided: isTyped ? [] : undecidedNotes(summary) };
}

export async function exportTaxSummary(year: number, format: ExportFormat): Promise<void> {
  const summary = previewTaxSummary(year);
  const title = taxSummaryTitle(summary);
  if (format === 'csv') await shareCsv(title, taxSummaryToCsv(summary));
  else await sharePdf(title, taxSummaryToHtml(summary, identityNow()));
}

/** Where a year's work was done, as both the screen and the file have it. */
export function previewStateSummary(
  year: number,
  records: StoredTaxRecords = recordsNow(),
  now: Timestamp = nowIso(),
): StateSummary {
  return buildStateSummary(yearPeriod(year), records, now);
}

export async function exportStateSummary(year: number, format: ExportFormat): Promise<void> {
  const summary = previewStateSummary(year);
  const title = stateSummaryTitle(summary);
  if (format === 'csv') await shareCsv(title, stateSummaryToCsv(summary));
  else await sharePdf(title, stateSummaryToHtml(summary, identityNow()));
}

/** Only as a PDF: it is for lenders and offices, who want a page. */
export async function exportProfitAndLoss(period: Period): Promise<void> {
  const record = buildProfitAndLoss(period, recordsNow(), nowIso());
  await sharePdf(profitAndLossTitle(record), profitAndLossToHtml(record, identityNow()));
}
