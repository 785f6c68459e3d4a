import type { PdfPrinter } from './pdf-printer.types';

/**
 * Goes on in a task of its own: what follows an event of the frame runs on the frame's behalf,
 * where no script may run, and the screens would never be drawn again.
 */
const heard = (target: EventTarget, event: string) =>
  new Promise((resolve) => {
    target.addEventListener(event, () => setTimeout(resolve), { once: true });
  });

/** No browser turns a page into a PDF for a script: its print dialog does, for the user. */
export const pdfPrinter: PdfPrinter = {
  writesFiles: false,

  async print(html, uri) {
    const name = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1)).replace(/\.pdf$/, '');
    const frame = document.createElement('iframe');
    // Texts that others wrote stand in the page, so nothing in it may run.
    frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
    frame.setAttribute('aria-hidden', 'true');
    Object.assign(frame.style, { position: 'fixed', width: '0', height: '0', border: '0' });
    frame.srcdoc = html;

    const title = document.title;
    try {
      const loaded = heard(frame, 'load');
      document.body.append(frame);
      await loaded;
      const page = frame.contentWindow;
      if (!page) throw new Error('The page could not be printed');
      page.document.title = name;
      document.title = name;
      const printed = heard(page, 'afterprint');
      page.print();
      await printed;
    } finally {
      document.title = title;
      frame.remove();
    }
  },
};
