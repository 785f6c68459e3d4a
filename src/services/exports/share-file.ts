import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { shareSheet } from '@/platform/share-sheet';
import { freshExportFile } from './export-folder';

// What leaves the phone as a file: a fresh one in the export folder, which the share sheet gets.

const MIME_TYPES = {
  pdf: 'application/pdf',
  csv: 'text/csv',
  enc: 'application/octet-stream',
} as const;
type FileKind = keyof typeof MIME_TYPES;

/** The forms in which reports are shared. */
export type ExportFormat = 'pdf' | 'csv';

/** Without it, a spreadsheet takes the letters of "Müller" for those of another alphabet. */
const BYTE_ORDER_MARK = '\uFEFF';

/** Shares a table under its title. Resolves once the share sheet has closed. */
export async function shareCsv(title: string, csv: string): Promise<void> {
  await shareNew(title, 'csv', (file) => files.writeText(file, BYTE_ORDER_MARK + csv));
}

/** Prints a page and shares it under the title. */
export async function sharePdf(title: string, html: string): Promise<void> {
  const file = await printPdf(title, html);
  if (file) await share(file, title, 'pdf');
}

/** Prints a page to a file of that name. Null where only the user can save one, and has. */
export async function printPdf(title: string, html: string): Promise<string | null> {
  const name = cleanedTitle(title);
  const printed = await pdfPrinter.print(html, name);
  if (!printed) return null;
  const file = await freshExportFile(`${name}.pdf`);
  await files.move(printed, file);
  return file;
}

/** Shares a copy of a file, under a name of its own. */
export async function shareCopy(source: string, name: string, title: string): Promise<void> {
  await shareNew(title, 'enc', (file) => files.copy(source, file), name);
}

async function shareNew(
  title: string,
  kind: FileKind,
  write: (file: string) => Promise<void>,
  name = cleanedTitle(title),
): Promise<void> {
  const file = await freshExportFile(`${name}.${kind}`);
  await write(file);
  await share(file, title, kind);
}

async function share(file: string, title: string, kind: FileKind): Promise<void> {
  await shareSheet.shareFile(file, { mimeType: MIME_TYPES[kind], dialogTitle: title });
}

/** What no file's name may hold becomes a hyphen. */
function cleanedTitle(title: string): string {
  return title.replace(/[\\/:*?"<>|]+/g, '-');
}
