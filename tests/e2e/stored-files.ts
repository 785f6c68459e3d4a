import { expect, type Page } from '@playwright/test';

const FOLDER = 'file:///document/';

type StoredFile = { readonly name: string; readonly text: string; readonly modifiedAt: number };

/** The files that the app keeps in the browser, with their bytes as text. */
export function storedFiles(page: Page): Promise<StoredFile[]> {
  return page.evaluate(async (folder) => {
    type Found = { name: string; bytes: Blob | Uint8Array<ArrayBuffer>; modifiedAt: number };
    const found = await new Promise<Found[]>((resolve, reject) => {
      const opening = indexedDB.open('velno');
      opening.onerror = () => reject(opening.error);
      opening.onsuccess = () => {
        const database = opening.result;
        const files: Found[] = [];
        const walk = database.transaction('files').objectStore('files').openCursor();
        walk.onerror = () => reject(walk.error);
        walk.onsuccess = () => {
          const cursor = walk.result;
          if (!cursor) {
            database.close();
            resolve(files);
            return;
          }
          files.push({ name: String(cursor.key).slice(folder.length), ...cursor.value });
          cursor.continue();
        };
      };
    });
    const latin1 = new TextDecoder('latin1');
    return Promise.all(
      found.map(async ({ name, bytes, modifiedAt }) => {
        const text = latin1.decode(await new Blob([bytes]).arrayBuffer());
        return { name, text, modifiedAt };
      }),
    );
  }, FOLDER);
}

/** The app saves once nothing has changed for this long. */
const QUIET_MS = 400;

/** Makes the change, and resolves when it is saved. */
export async function andSave(page: Page, change: () => Promise<void>): Promise<void> {
  // A test may have set the page's clock.
  const start = await page.evaluate(() => Date.now());
  await change();
  const savedAt = async () => {
    const state = (await storedFiles(page)).find(({ name }) => name === 'velno-state.enc');
    return state?.modifiedAt ?? 0;
  };
  let firstSeen = 0;
  const isSaved = async () => {
    const at = await savedAt();
    if (at < start) return false;
    firstSeen ||= Date.now();
    // A photo may be stored long before the record that names it. But where something else has the
    // app save at once, no later save comes.
    return at >= start + QUIET_MS || Date.now() > firstSeen + 3 * QUIET_MS;
  };
  await expect.poll(isSaved).toBe(true);
}
