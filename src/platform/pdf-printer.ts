import { printToFileAsync } from 'expo-print';
import type { PdfPrinter } from './pdf-printer.types';

export const pdfPrinter: PdfPrinter = {
  async print(html) {
    // The phone's text size is for its screen: on paper it would push tables off the page.
    const { uri } = await printToFileAsync({ html, textZoom: 100 });
    return uri;
  },
};
