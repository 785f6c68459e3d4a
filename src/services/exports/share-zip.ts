import { fileName } from '@/domain/text/file-names';
import type { Bytes } from '@/platform/bytes';
import { pdfPrinter } from '@/platform/pdf-printer';
import { reportHandled } from '../error-reports/reporter';
import { readPhotoBytes } from '../photos/read-photo';
import { writeZip, type AddToZip } from '../zip/write-zip';
import { BYTE_ORDER_MARK, printedBytes, shareExport } from './share-file';

const encoder = new TextEncoder();

/** What goes into a shared archive. */
export type ZipContents = {
  /** Prints a page. Where only the user can save a PDF, the archive gets the page itself. */
  addPage(title: string, html: string): Promise<void>;
  addCsv(path: string, csv: string): Promise<void>;
  addText(path: string, utf8: Bytes): Promise<void>;
  /** Adds a photo, or another sealed file. One that is gone or doesn't open is left out. */
  addPhoto(path: string, uri: string, operation: 'readPhoto' | 'readAttachment'): Promise<void>;
};

/**
 * Shares an archive under its title. Resolves once the share sheet has closed, with how many photos
 * were left out.
 */
export async function shareZip(
  title: string,
  fill: (zip: ZipContents) => Promise<void>,
  name = title,
): Promise<number> {
  let leftOut = 0;
  const write = (file: string, folder: string) =>
    writeZip(file, (add) => fill(contentsOf(add, folder, () => (leftOut += 1))));
  await shareExport(title, 'zip', write, name);
  return leftOut;
}

function contentsOf(add: AddToZip, folder: string, leaveOut: () => void): ZipContents {
  return {
    async addPage(title, html) {
      if (pdfPrinter.writesFiles) {
        await add(fileName(title, 'pdf'), await printedBytes(html, folder));
      } else await add(fileName(title, 'html'), encoder.encode(html));
    },

    addCsv: (path, csv) => add(path, encoder.encode(BYTE_ORDER_MARK + csv)),
    addText: (path, utf8) => add(path, utf8),

    async addPhoto(path, uri, operation) {
      const photo = await readPhotoBytes(uri).catch((error: unknown) => {
        reportHandled(error, { area: 'dataExport', level: 'warning', detail: { operation } });
        return null;
      });
      if (photo) await add(path, photo, { compress: false });
      else leaveOut();
    },
  };
}
