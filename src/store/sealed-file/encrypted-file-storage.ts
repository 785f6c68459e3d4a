import { KEY_RENAMES, type Result } from '@/domain';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import type { SavedText, TextStorage } from '../hydration';
import { reportStoreError } from '../report-store-error';
import { HydrationStepError } from '../time-limits';
import { boundedRead } from './bounded-read';
import { canOpenAsMuch, openText, sealText } from './sealed-text';
import { ensureEncryptionKey } from './store-key';
import {
  deleteEncryptedFile,
  encryptedFileFor,
  encryptedFileName,
  stagingFileFor,
  writeEncryptedFile,
} from './stored-names';

/** Saves wait until nothing was saved under the name for this long. */
const QUIET_MS = 400;

const STORE_NAME = KEY_RENAMES.store.current;

type StoredFile = {
  /** While a file can't be read, nothing may replace it: every write of it is dropped. */
  held: boolean;
  waiting?: { readonly text: SavedText; readonly cancel: () => void };
  /** The last write that was started; the next one waits for it. */
  writing: Promise<void>;
  /** Reads that succeeded, and times that another file took this one's place. */
  reads: number;
  replacements: number;
};

const storedFiles = new Map<string, StoredFile>();

/** Store files being moved: a read in the middle would find none and start an empty app. */
let moving: Promise<unknown> = Promise.resolve();

function stateOf(name: string): StoredFile {
  let file = storedFiles.get(name);
  if (!file) {
    file = { held: false, writing: Promise.resolve(), reads: 0, replacements: 0 };
    storedFiles.set(name, file);
  }
  return file;
}

async function fileNameOf(name: string): Promise<string> {
  if (name !== STORE_NAME) return name;
  await ensureEncryptionKey();
  return encryptedFileName(KEY_RENAMES.store);
}

/** Keeps a file that no key opens, under a name that nothing else uses. */
async function moveAside(uri: string, name: string): Promise<void> {
  let count = 1;
  while (await files.info(encryptedFileFor(`${name}.unreadable-${count}`))) count += 1;
  await files.move(uri, encryptedFileFor(`${name}.unreadable-${count}`));
  reportStoreError(new Error('Stored file no key opens was moved aside'), {
    area: 'hydration',
    level: 'warning',
    detail: { event: 'quarantined', operation: 'file' },
  });
}

async function read(name: string, isOvertaken: () => boolean): Promise<string | null> {
  const uri = encryptedFileFor(await fileNameOf(name));
  if (!(await files.info(uri))) return null;

  await ensureEncryptionKey();
  const sealed = await boundedRead(`read ${name} file`, () => files.readBytes(uri));
  try {
    return await openText(sealed);
  } catch (error) {
    // A key that can't be read now, or a lack of memory, says nothing about the file. And what this
    // read found may by now have been replaced by a good file.
    if (error instanceof HydrationStepError || !(await canOpenAsMuch(sealed))) throw error;
    if (isOvertaken()) throw error;
    await moveAside(uri, name);
    return null;
  }
}

async function getItem(name: string): Promise<string | null> {
  await moving;
  const file = stateOf(name);
  const { reads, replacements } = file;
  const isReplaced = () => file.replacements !== replacements;
  // A read that was given up goes on, and may fail long after a later one has succeeded.
  const isOvertaken = () => file.reads !== reads || isReplaced();

  try {
    const text = await read(name, isOvertaken);
    if (isReplaced()) throw new Error(`${name} was replaced while it was read`);
    file.reads += 1;
    file.held = false;
    return text;
  } catch (error) {
    if (!isOvertaken()) file.held = true;
    throw error;
  }
}

function takeWaiting(file: StoredFile): SavedText | undefined {
  const waiting = file.waiting;
  waiting?.cancel();
  file.waiting = undefined;
  return waiting?.text;
}

async function write(name: string, text: SavedText, isWanted: () => boolean): Promise<void> {
  if (!isWanted()) return;
  const fileName = await fileNameOf(name);
  const sealed = await sealText(typeof text === 'string' ? text : await text());
  if (isWanted()) await writeEncryptedFile(fileName, sealed, isWanted);
}

function writeWaiting(name: string): void {
  const file = stateOf(name);
  const text = takeWaiting(file);
  if (text === undefined) return;

  const { replacements } = file;
  const isWanted = () => !file.held && file.replacements === replacements;
  file.writing = file.writing
    .then(() => write(name, text, isWanted))
    .catch((error: unknown) =>
      reportStoreError(error, { area: 'hydration', detail: { event: 'writeFailed' } }),
    );
}

/** Keeps each name's text in a sealed file of its own. */
export const encryptedFileStorage: TextStorage = {
  getItem,

  setItem(name, text) {
    const file = stateOf(name);
    takeWaiting(file);
    if (file.held) return;
    file.waiting = { text, cancel: clock.after(QUIET_MS, () => writeWaiting(name)) };
  },

  async removeItem(name) {
    const file = stateOf(name);
    takeWaiting(file);
    file.held = false;
    file.replacements += 1;
    // A write that has begun would bring the file back.
    await file.writing;
    if (name === STORE_NAME) {
      await deleteEncryptedFile(KEY_RENAMES.store);
      return;
    }
    await files.remove(stagingFileFor(name));
    await files.remove(encryptedFileFor(name));
  },
};

/** Saves now what waits to be saved under the name, and resolves when that has ended. */
export async function flushWrite(name: string): Promise<void> {
  writeWaiting(name);
  await stateOf(name).writing;
}

/** Saves now whatever waits, under all names. */
async function flushWrites(): Promise<void> {
  await Promise.all([...storedFiles.keys()].map(flushWrite));
}

// Android stops the app's timers when it leaves the screen, and may then end it without a word: a
// change made right before would never be saved.
appActivity.subscribe((state) => {
  if (state === 'background') void flushWrites();
});

/** False while the store file can't be read, so that nothing is saved. */
export function storeReachable(): boolean {
  return !stateOf(STORE_NAME).held;
}

/**
 * Moves the store's files while all reads wait and all writes are dropped. After a restore, writes
 * stay dropped until the file now in place was read: they would carry the old state. When the moves
 * fail, all is as before.
 */
export async function moveStoreFiles<T, E>(
  run: () => Promise<Result<T, E>>,
  afterwards: 'writable' | 'held',
): Promise<Result<T, E>> {
  const file = stateOf(STORE_NAME);
  const before = file.held;
  file.held = true;
  file.replacements += 1;
  const moves = file.writing.then(run);
  moving = moves.catch(() => undefined);
  const result = await moves;
  file.held = result.ok ? afterwards === 'held' : before;
  return result;
}
