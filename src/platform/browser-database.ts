import { isNewestTab } from './newest-tab';

const VERSION = 1;
const STORES = ['files', 'secureItems'] as const;

type StoreName = (typeof STORES)[number];

let opening: Promise<IDBDatabase> | undefined;

function open(): Promise<IDBDatabase> {
  opening ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('velno', VERSION);
    request.onupgradeneeded = () => {
      for (const name of STORES) request.result.createObjectStore(name);
    };
    request.onerror = () => reject(request.error);
    request.onsuccess = () => {
      // The browser closes a database that is deleted or cleared; the next use opens it again.
      request.result.onclose = forget;
      request.result.onversionchange = () => {
        request.result.close();
        forget();
      };
      resolve(request.result);
    };
  });
  opening.catch(forget);
  return opening;
}

function forget(): void {
  opening = undefined;
}

/**
 * Runs one transaction over a store of the browser's database and gives the result of the request
 * that `run` returns. All of its changes land together or not at all.
 */
export async function transact<T>(
  storeName: StoreName,
  mode: 'readonly' | 'readwrite',
  run: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  // Asked for reads too: it is the first question that makes the tab the newest one.
  const mayWrite = isNewestTab();
  // Never done, and never failed either: the tab is about to start anew.
  if (mode === 'readwrite' && !mayWrite) return new Promise(() => undefined);
  const database = await open();
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(storeName, mode);
    const request = run(transaction.objectStore(storeName));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? new Error('The change was given up'));
  });
}
