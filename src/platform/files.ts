import { Directory, File, FileMode, Paths } from 'expo-file-system';
import { copyAsync, moveAsync } from 'expo-file-system/legacy';
import type { Files } from './files.types';
import { idle } from './idle';
import { nativeStorage } from './native-storage';

/** Bytes are written while the screen waits, so a large file is written in several steps. */
const WRITE_STEP = 4 * 1024 * 1024;

function directoryUri(directory: Directory): string {
  return directory.uri.endsWith('/') ? directory.uri : `${directory.uri}/`;
}

function makeParentOf(uri: string): void {
  new File(uri).parentDirectory.create({ intermediates: true, idempotent: true });
}

function entriesOf(uri: string): (Directory | File)[] {
  const directory = new Directory(uri);
  return directory.exists ? directory.list() : [];
}

/** Without this, a file that then takes another's place may be empty after a loss of power. */
async function flushToStorage(uri: string): Promise<void> {
  await nativeStorage?.syncFile(uri);
}

export const files: Files = {
  documentDirectory: directoryUri(Paths.document),
  cacheDirectory: directoryUri(Paths.cache),

  async readText(uri) {
    return new File(uri).text();
  },

  async readBytes(uri) {
    return new File(uri).bytes();
  },

  async readStart(uri, length) {
    const handle = new File(uri).open(FileMode.ReadOnly);
    try {
      return handle.readBytes(length);
    } finally {
      handle.close();
    }
  },

  async writeText(uri, text) {
    makeParentOf(uri);
    new File(uri).write(text);
    await flushToStorage(uri);
  },

  async writeBytes(uri, bytes) {
    makeParentOf(uri);
    const file = new File(uri);
    file.write(bytes.subarray(0, WRITE_STEP));
    for (let from = WRITE_STEP; from < bytes.length; from += WRITE_STEP) {
      await idle.next();
      file.write(bytes.subarray(from, from + WRITE_STEP), { append: true });
    }
    // On a full disk the system may write a part of the bytes and report no error.
    if (file.size !== bytes.byteLength) throw new Error('The file was not written whole');
    await flushToStorage(uri);
  },

  async writeInPieces(uri, write) {
    makeParentOf(uri);
    const handle = new File(uri).open(FileMode.Truncate);
    try {
      // Unlike `write`, this fails when the disk is full.
      await write(async (bytes) => handle.writeBytes(bytes));
    } finally {
      handle.close();
    }
  },

  async copy(from, to) {
    makeParentOf(to);
    // `File.copy` deletes the target first: without a file at `from`, nothing at all would be left.
    await copyAsync({ from, to });
    await flushToStorage(to);
  },

  async move(from, to) {
    makeParentOf(to);
    // `File.move` deletes the target before it renames: a crash in between would lose both. This
    // one is the system's own rename, which replaces the target in one step.
    await moveAsync({ from, to });
  },

  async remove(uri) {
    const entry = [new File(uri), new Directory(uri)].find(({ exists }) => exists);
    entry?.delete();
  },

  async list(uri) {
    return entriesOf(uri)
      .filter((entry) => entry instanceof File)
      .map((file) => file.name);
  },

  async listFolders(uri) {
    return entriesOf(uri)
      .filter((entry) => entry instanceof Directory)
      .map((folder) => folder.name);
  },

  async info(uri) {
    const file = new File(uri);
    if (!file.exists) return null;
    return { size: file.size, modifiedAt: file.lastModified ?? 0 };
  },

  async freeSpace() {
    return Paths.availableDiskSpace;
  },

  async makeDirectory(uri) {
    new Directory(uri).create({ intermediates: true, idempotent: true });
  },
};
