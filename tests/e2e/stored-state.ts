import type { BrowserContext, Page } from '@playwright/test';

/** A path that no code of the app runs at. */
const QUIET = '/favicon.ico';

/**
 * Has the app find this state as its stored data when it next opens: sealed with a key of its own,
 * as it would have saved it. Tests start in the middle of a physician's year with it.
 */
export async function storeState(
  context: BrowserContext,
  state: object,
  version = 4,
): Promise<void> {
  const page = await context.newPage();
  await page.goto(QUIET);
  await page.evaluate(async (text) => {
    const toHex = (bytes: Uint8Array) =>
      Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
    const key = crypto.getRandomValues(new Uint8Array(32));
    const nonce = crypto.getRandomValues(new Uint8Array(12));
    const aes = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt']);
    const sealed = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv: nonce },
      aes,
      new TextEncoder().encode(text),
    );
    const bytes = new TextEncoder().encode(toHex(nonce) + toHex(new Uint8Array(sealed)));

    await new Promise<void>((resolve, reject) => {
      const opening = indexedDB.open('velno', 1);
      opening.onupgradeneeded = () => {
        for (const name of ['files', 'secureItems']) opening.result.createObjectStore(name);
      };
      opening.onerror = () => reject(opening.error);
      opening.onsuccess = () => {
        const change = opening.result.transaction(['files', 'secureItems'], 'readwrite');
        const file = { bytes, modifiedAt: Date.now() };
        const uri = 'file:///document/velno-state.enc';
        change.objectStore('files').put(file, uri);
        change.objectStore('secureItems').put(toHex(key), 'velno.store.key.v1');
        change.onabort = () => reject(change.error);
        change.oncomplete = () => {
          // A browser without a disk takes a large value over only now. Were the page closed
          // before, nobody could ever read it, and the app would not open.
          const taken = opening.result.transaction('files').objectStore('files').get(uri);
          taken.onerror = () => reject(taken.error);
          taken.onsuccess = () => {
            opening.result.close();
            resolve();
          };
        };
      };
    });
  }, JSON.stringify({ state, version }));
  await page.close();
}

/** The state as the app has saved it; an empty one before its first save. */
export async function storedState(page: Page): Promise<Record<string, unknown>> {
  const text = await page.evaluate(async () => {
    const fromHex = (digits: string) =>
      Uint8Array.from(digits.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
    const [file, key] = await new Promise<[{ bytes: BlobPart } | undefined, string]>(
      (resolve, reject) => {
        const opening = indexedDB.open('velno');
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const reading = opening.result.transaction(['files', 'secureItems']);
          const stored = reading.objectStore('files').get('file:///document/velno-state.enc');
          const keys = reading.objectStore('secureItems').get('velno.store.key.v1');
          reading.oncomplete = () => {
            opening.result.close();
            resolve([stored.result, keys.result]);
          };
        };
      },
    );
    if (!file) return '{"state":{}}';
    const sealed = fromHex(await new Blob([file.bytes]).text());
    const aes = await crypto.subtle.importKey('raw', fromHex(key), 'AES-GCM', false, ['decrypt']);
    const plain = await crypto.subtle.decrypt(
      { name: 'AES-GCM', iv: sealed.subarray(0, 12) },
      aes,
      sealed.subarray(12),
    );
    return new TextDecoder().decode(plain);
  });
  return JSON.parse(text).state;
}
