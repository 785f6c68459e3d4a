import { pageName } from './page-name';
import type { PdfPrinter } from './pdf-printer.types';

/**
 * Goes on in a task of its own: what follows an event of the frame runs on the frame's behalf,
 * where no script may run, and the screens would never be drawn again.
 */
const heard = (target: EventTarget, event: string) =>
  new Promise<void>((resolve) => {
    target.addEventListener(event, () => setTimeout(resolve), { once: true });
  });

const seconds = (count: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, 1_000 * count);
  });

/** The frame of the last page: removed under an open dialog, it would print an empty one. */
let lastFrame: HTMLIFrameElement | undefined;

/** No browser turns a page into a PDF for a script: its print dialog does, for the user. */
export const pdfPrinter: PdfPrinter = {
  writesFiles: false,

  async print(html, uri) {
    const name = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1)).replace(/\.pdf$/, '');
    lastFrame?.remove();
    const frame = document.createElement('iframe');
    lastFrame = frame;
    // Texts that others wrote stand in the page, so nothing in it may run.
    frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
    frame.setAttribute('aria-hidden', 'true');
    Object.assign(frame.style, { position: 'fixed', width: '0', height: '0', border: '0' });
    frame.srcdoc = html;

    const restoreName = pageName.print(name);
    try {
      const loaded = heard(frame, 'load');
      document.body.append(frame);
      await loaded;
      const page = frame.contentWindow;
      if (!page) throw new Error('The page could not be printed');
      page.document.title = name;
      await printedByUser(page, () => frame.remove());
    } finally {
      restoreName();
    }
  },
};

/**
 * Opens the print dialog and waits until it has closed. Browsers within other apps have none: there
 * `print` does nothing, and no event ever tells so.
 */
async function printedByUser(page: Window, onPrinted: () => void): Promise<void> {
  const printed = heard(page, 'afterprint').then(onPrinted);
  const opened = Promise.race([heard(page, 'beforeprint'), heard(window, 'blur')]);
  // Some browsers don't tell when the dialog closes, but then the page is in use again.
  const returned = opened.then(() => heard(window, 'focus'));

  const start = performance.now();
  page.print();
  // Where it waits for the dialog, the dialog has closed by now.
  const hasWaited = performance.now() - start > 1_000;
  const isOpen = hasWaited || (await Promise.race([opened.then(() => true), seconds(3)]));
  if (!isOpen) throw new Error('This browser can’t print. Open Velno in another one.');
  if (!hasWaited) await Promise.race([printed, returned]);
}
