import {
  incomeSummaryTitle,
  incomeSummaryToCsv,
  incomeSummaryToHtml,
} from '@/domain/billing/income-report';
import {
  buildIncomeSummary,
  type IncomeRecords,
  type IncomeSummary,
} from '@/domain/billing/income-summary';
import type { Period } from '@/domain/dates/periods';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { selectIncomeRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { shareCsv, sharePdf, type ExportFormat } from './share-file';

/** What a period brings, as both the screen and the file have it. */
export function previewIncomeSummary(
  period: Period,
  records: IncomeRecords = selectIncomeRecords(useStore.getState()),
  now: Timestamp = nowIso(),
): IncomeSummary {
  return buildIncomeSummary(period, records, now);
}

/** Shares the income of a period. Resolves once the share sheet has closed. */
export async function exportIncomeSummary(period: Period, format: ExportFormat): Promise<void> {
  const summary = previewIncomeSummary(period);
  const title = incomeSummaryTitle(summary);
  if (format === 'csv') await shareCsv(title, incomeSummaryToCsv(summary));
  else await sharePdf(title, incomeSummaryToHtml(summary, useStore.getState().billingIdentity));
}
