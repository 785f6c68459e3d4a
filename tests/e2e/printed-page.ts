import type { Page } from '@playwright/test';

/** Notes the pages that the print dialog gets. It gets each in a frame. */
export async function notePrintedPages(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const printed: string[] = [];
    Object.assign(window, { printed });
    new MutationObserver(() => {
      for (const { srcdoc } of document.querySelectorAll('iframe')) printed.push(srcdoc);
    }).observe(document, { childList: true, subtree: true });
  });
}

/** The first page that was printed, as soon as there is one. */
export async function printedPage(page: Page): Promise<string> {
  const printed = await page.waitForFunction(() =>
    (window as unknown as { printed: string[] }).printed.find(Boolean),
  );
  return String(await printed.jsonValue());
}
