import type { Receipt } from '@/domain/records/receipt';
import type { ReportScope } from '@/domain/records/report';
import { buildReport, type ExpenseReport } from '@/domain/reports/expense-report';
import { reportToCsv } from '@/domain/reports/expense-report-csv';
import {
  reportAttachments,
  reportToHtml,
  type ReceiptImages,
} from '@/domain/reports/expense-report-page';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { photoResizer } from '@/platform/photo-resizer';
import { shareSheet } from '@/platform/share-sheet';
import { selectReportContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { freshExportFile } from './export-folder';
import { photoExistsAt } from './photos/photo-files';
import { withDecryptedPhoto } from './photos/read-photo';
import { reportHandled } from './error-reports/reporter';

// Reports that leave the phone: made from the data of this moment, then shared as files.

const MIME_TYPES = { pdf: 'application/pdf', csv: 'text/csv' } as const;
export type ExportFormat = keyof typeof MIME_TYPES;

/** Twice the height that a photo has on the page, which is sharp on paper too. */
const PHOTO_HEIGHT = 1800;

type ReportOptions = {
  /** Adds to a PDF what became of each receipt since it was captured. */
  readonly history?: boolean;
};

/** Shares an expense report and gives it. Resolves once the share sheet has closed. */
export async function exportReport(
  scope: ReportScope,
  format: ExportFormat,
  { history = false }: ReportOptions = {},
): Promise<ExpenseReport> {
  const report = buildReport(scope, selectReportContext(useStore.getState()), nowIso());
  const title = `Expense report – ${report.title}`;
  if (format === 'csv') {
    const file = await freshExportFile(exportFileName(title, format));
    await files.writeText(file, reportToCsv(report));
    await shareExport(file, title, format);
    return report;
  }
  const images = await embedImages(
    report.rows.map(({ receiptId, imageUri }) => [receiptId, imageUri]),
  );
  await sharePdf(title, reportToHtml(report, images, history ? storedReceipts(report) : undefined));
  return report;
}

/** Prints a page and shares it under the title. */
export async function sharePdf(title: string, html: string): Promise<void> {
  const printed = await pdfPrinter.print(html, cleanedTitle(title));
  if (!printed) return;
  const file = await freshExportFile(exportFileName(title, 'pdf'));
  await files.move(printed, file);
  await shareExport(file, title, 'pdf');
}

async function shareExport(file: string, title: string, format: ExportFormat): Promise<void> {
  await shareSheet.shareFile(file, { mimeType: MIME_TYPES[format], dialogTitle: title });
}

/** What no file's name may hold becomes a hyphen. */
function cleanedTitle(title: string): string {
  return title.replace(/[\\/:*?"<>|]+/g, '-');
}

function exportFileName(title: string, format: ExportFormat): string {
  return `${cleanedTitle(title)}.${format}`;
}

/** One photo after the other: together they would not fit into the memory of a phone. */
async function embedImages(photos: readonly [Id, string | undefined][]): Promise<ReceiptImages> {
  const images = new Map<Id, string>();
  for (const [receiptId, uri] of photos) {
    if (!uri || images.has(receiptId)) continue;
    const base64 = await photoBase64(uri);
    if (base64) images.set(receiptId, `data:image/jpeg;base64,${base64}`);
  }
  return images;
}

/** Null when there is none. A photo that doesn't open must not keep the report from being sent. */
async function photoBase64(uri: string): Promise<string | null> {
  try {
    if (!(await photoExistsAt(uri))) return null;
    return await withDecryptedPhoto(uri, (plain) => photoResizer.jpegBase64(plain, PHOTO_HEIGHT));
  } catch (error) {
    const detail = { operation: 'embedPhoto' };
    reportHandled(error, { area: 'dataExport', level: 'warning', detail });
    return null;
  }
}

function storedReceipts(report: ExpenseReport): Receipt[] {
  const { receipts } = useStore.getState();
  return reportAttachments(report).flatMap(({ receiptId }) => findById(receipts, receiptId) ?? []);
}
