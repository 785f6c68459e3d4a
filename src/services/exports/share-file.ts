import { fileName } from '@/domain/text/file-names';
import type { Bytes } from '@/platform/bytes';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { shareSheet } from '@/platform/share-sheet';
import { openInFront } from '../in-front';
import { inExportFolder } from './export-folder';

// What leaves the phone as a file. Each function resolves once the share sheet has closed.

const MIME_TYPES = {
  pdf: 'application/pdf',
  csv: 'text/csv',
  zip: 'application/zip',
  json: 'application/json',
  enc: 'application/octet-stream',
} as const;
type FileKind = keyof typeof MIME_TYPES;

/** The forms in which reports are shared. */
export type ExportFormat = 'pdf' | 'csv';

/** Without it, a spreadsheet takes the letters of "Müller" for those of another alphabet. */
export const BYTE_ORDER_MARK = '\uFEFF';

/** Shares a table under its title. */
export async function shareCsv(title: string, csv: string): Promise<void> {
  await shareExport(title, 'csv', (file) => files.writeText(file, BYTE_ORDER_MARK + csv));
}

/** Prints a page and shares it under the title. */
export async function sharePdf(title: string, html: string): Promise<void> {
  await withPdf(title, html, async (file) => {
    if (file) await share(file, title, 'pdf');
  });
}

/** Lends a page as a PDF of that title; null where only the user can save one, and has. */
export async function withPdf<Result>(
  title: string,
  html: string,
  run: (file: string | null) => Promise<Result>,
): Promise<Result> {
  return inExportFolder(async (folder) => {
    const file = cacheFile(folder, title, 'pdf');
    await pdfPrinter.print(html, file);
    return run(pdfPrinter.writesFiles ? file : null);
  });
}

/** A page as the bytes of a PDF, which is gone from the folder afterwards. */
export async function printedBytes(html: string, folder: string): Promise<Bytes> {
  const file = `${folder}page.pdf`;
  try {
    await pdfPrinter.print(html, file);
    return await files.readBytes(file);
  } finally {
    await files.remove(file);
  }
}

/** Shares a copy of a file, under a name of its own. */
export async function shareCopy(source: string, name: string, title: string): Promise<void> {
  await shareExport(title, 'enc', (file) => files.copy(source, file), name);
}

/** Shares a file that `write` makes. The folder holds nothing else. */
export async function shareExport(
  title: string,
  kind: FileKind,
  write: (file: string, folder: string) => Promise<void>,
  name = title,
): Promise<void> {
  await inExportFolder(async (folder) => {
    const file = cacheFile(folder, name, kind);
    await write(file, folder);
    await share(file, title, kind);
  });
}

const cacheFile = (folder: string, title: string, kind: FileKind) =>
  folder + encodeURIComponent(fileName(title, kind));

async function share(file: string, title: string, kind: FileKind): Promise<void> {
  const options = { mimeType: MIME_TYPES[kind], dialogTitle: title };
  await openInFront(() => shareSheet.shareFile(file, options));
}
