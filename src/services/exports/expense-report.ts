import type { Receipt } from '@/domain/records/receipt';
import type { ReportScope } from '@/domain/records/report';
import { buildReport, type ExpenseReport } from '@/domain/reports/expense-report';
import { reportToCsv } from '@/domain/reports/expense-report-csv';
import { reportAttachments, reportToHtml } from '@/domain/reports/expense-report-page';
import type { ReportContext } from '@/domain/reports/report-scope';
import { findById } from '@/domain/values/find-by-id';
import { nowIso } from '@/platform/clock';
import { selectReportContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { pageWithPhotos } from './receipt-images';
import { shareCsv, sharePdf, type ExportFormat } from './share-file';

type ReportOptions = {
  /** Adds to a PDF what became of each receipt since it was captured. */
  readonly history?: boolean;
  /** Leaves out what was sent before. */
  readonly notYetSubmitted?: boolean;
};

/** A report on what is to be paid back, as both the screen and the file have it. */
export function previewReport(
  scope: ReportScope,
  { notYetSubmitted = false }: Pick<ReportOptions, 'notYetSubmitted'> = {},
  context: ReportContext = selectReportContext(useStore.getState()),
): ExpenseReport {
  return buildReport(scope, context, nowIso(), notYetSubmitted ? 'notYetSubmitted' : 'all');
}

/** Shares an expense report and gives it. Resolves once the share sheet has closed. */
export async function exportReport(
  scope: ReportScope,
  format: ExportFormat,
  { history = false, notYetSubmitted = false }: ReportOptions = {},
): Promise<ExpenseReport> {
  const state = useStore.getState();
  const context = selectReportContext(state);
  const { billingIdentity } = state;
  const report = previewReport(scope, { notYetSubmitted }, context);
  const title = `Expense report – ${report.title}`;
  if (format === 'csv') {
    await shareCsv(title, reportToCsv(report));
    return report;
  }
  // Those of the report: a sync may bring others while the photos are read.
  const receipts = history ? reportReceipts(report, context.receipts) : undefined;
  const photos = report.rows.map(({ receiptId, imageUri }) => [receiptId, imageUri] as const);
  await sharePdf(
    title,
    await pageWithPhotos(photos, (images) =>
      reportToHtml(report, images, receipts, billingIdentity),
    ),
  );
  return report;
}

function reportReceipts(report: ExpenseReport, stored: readonly Receipt[]): Receipt[] {
  return reportAttachments(report).flatMap(({ receiptId }) => findById(stored, receiptId) ?? []);
}
