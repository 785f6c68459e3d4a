import { printToFileAsync } from 'expo-print';
import { files } from './files';
import { LARGEST_PAGE, pageSize } from './page-size';
import type { PdfPrinter } from './pdf-printer.types';

/** Where the system's printing leaves its files. */
const PRINTED = `${files.cacheDirectory}Print/`;

let printing = 0;

export const pdfPrinter: PdfPrinter = {
  writesFiles: true,

  async print(html, uri) {
    if (pageSize(html) > LARGEST_PAGE) {
      throw new Error('This is too long for one PDF. Choose a shorter period.');
    }
    printing += 1;
    try {
      // The phone's text size is for its screen: on paper it would push tables off the page.
      const printed = await printToFileAsync({ html, textZoom: 100 });
      await files.move(printed.uri, uri);
    } finally {
      printing -= 1;
      // Printing that fails, as on a full disk, tells nobody of the file that it began.
      if (printing === 0) await files.remove(PRINTED);
    }
  },
};
