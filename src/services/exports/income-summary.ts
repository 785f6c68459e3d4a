import {
  incomeSummaryTitle,
  incomeSummaryToCsv,
  incomeSummaryToHtml,
} from '@/domain/billing/income-report';
import { buildIncomeSummary } from '@/domain/billing/income-summary';
import type { Period } from '@/domain/dates/periods';
import { nowIso } from '@/platform/clock';
import { selectIncomeRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { shareCsv, sharePdf, type ExportFormat } from './share-file';

/** Shares the income of a period. Resolves once the share sheet has closed. */
export async function exportIncomeSummary(period: Period, format: ExportFormat): Promise<void> {
  const summary = buildIncomeSummary(period, selectIncomeRecords(useStore.getState()), nowIso());
  const title = incomeSummaryTitle(summary);
  if (format === 'csv') await shareCsv(title, incomeSummaryToCsv(summary));
  else await sharePdf(title, incomeSummaryToHtml(summary));
}
