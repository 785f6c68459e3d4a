import { transact } from './browser-database';
import type { Bytes } from './bytes';
import type { Files } from './files.types';

type StoredFile = {
  /**
   * A browser hands a blob on as it is, and copies bytes while the page stands still. Earlier
   * versions stored bytes.
   */
  readonly bytes: Blob | Bytes;
  readonly modifiedAt: number;
};

/** A phone keeps the mark that some programs put before the first character. */
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

function missing(uri: string): Error {
  return new Error(`No file at ${uri}`);
}

async function read(uri: string): Promise<StoredFile | undefined> {
  return transact<StoredFile | undefined>('files', 'readonly', (store) => store.get(uri));
}

async function readBlob(uri: string): Promise<Blob> {
  const file = await read(uri);
  if (!file) throw missing(uri);
  return new Blob([file.bytes]);
}

async function writeBlob(uri: string, bytes: Blob): Promise<void> {
  const file: StoredFile = { bytes, modifiedAt: Date.now() };
  await transact('files', 'readwrite', (store) => store.put(file, uri));
}

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());

/**
 * Reads the file and applies the change in one transaction, so that no reader sees it half done.
 */
async function change(
  uri: string,
  apply: (store: IDBObjectStore, file: StoredFile) => void,
): Promise<void> {
  const file = await transact<StoredFile | undefined>('files', 'readwrite', (store) => {
    const request: IDBRequest<StoredFile | undefined> = store.get(uri);
    request.onsuccess = () => {
      if (request.result) apply(store, request.result);
    };
    return request;
  });
  if (!file) throw missing(uri);
}

/** Every key that starts with the directory's URI. */
function inside(directoryUri: string): IDBKeyRange {
  return IDBKeyRange.bound(directoryUri, `${directoryUri}\uffff`);
}

/** The paths of all files below the directory, without its own. */
async function pathsBelow(directoryUri: string): Promise<string[]> {
  const keys = await transact('files', 'readonly', (store) =>
    store.getAllKeys(inside(directoryUri)),
  );
  return keys.map((key) => String(key).slice(directoryUri.length));
}

/** Files live in the browser's database under their URI; a directory is there when a file is. */
export const files: Files = {
  documentDirectory: 'file:///document/',
  cacheDirectory: 'file:///cache/',

  async readText(uri) {
    return decoder.decode(await files.readBytes(uri));
  },

  async readBytes(uri) {
    return bytesOf(await readBlob(uri));
  },

  async readStart(uri, length) {
    return bytesOf((await readBlob(uri)).slice(0, length));
  },

  async writeText(uri, text) {
    await writeBlob(uri, new Blob([text]));
  },

  async writeBytes(uri, bytes) {
    await writeBlob(uri, new Blob([bytes]));
  },

  async writeInPieces(uri, write) {
    // The browser may keep blobs on the disk.
    const pieces: Blob[] = [];
    await write(async (bytes) => void pieces.push(new Blob([bytes])));
    await writeBlob(uri, new Blob(pieces));
  },

  async copy(from, to) {
    await change(from, (store, file) => store.put(file, to));
  },

  async move(from, to) {
    await change(from, (store, file) => {
      store.delete(from);
      store.put(file, to);
    });
  },

  async remove(uri) {
    await transact('files', 'readwrite', (store) => {
      store.delete(inside(uri.endsWith('/') ? uri : `${uri}/`));
      return store.delete(uri);
    });
  },

  async list(directoryUri) {
    const names = (await pathsBelow(directoryUri)).filter((path) => !path.includes('/'));
    return names.map((name) => decodeURIComponent(name));
  },

  async listFolders(directoryUri) {
    const nested = (await pathsBelow(directoryUri)).filter((path) => path.includes('/'));
    const names = nested.map((path) => decodeURIComponent(path.slice(0, path.indexOf('/'))));
    return [...new Set(names)];
  },

  async info(uri) {
    const file = await read(uri);
    return file ? { size: new Blob([file.bytes]).size, modifiedAt: file.modifiedAt } : null;
  },

  async freeSpace() {
    const { quota = Number.POSITIVE_INFINITY, usage = 0 } =
      (await globalThis.navigator?.storage?.estimate()) ?? {};
    return quota - usage;
  },

  async makeDirectory() {},
};
