import { KEY_RENAMES } from '@/domain/storage/storage-names';
import type { Result } from '@/domain/values/result';
import type { Timestamp } from '@/domain/values/timestamp';
import { appActivity } from '@/platform/app-activity';
import { clock, nowIso } from '@/platform/clock';
import { files } from '@/platform/files';
import { reportStoreError } from '../report-store-error';
import type { SavedText, TextStorage } from '../text-storage';
import { HydrationStepError } from '../time-limits';
import { noteUnsavedChanges, type UnsavedChanges } from '../unsaved-changes';
import { boundedRead } from './bounded-read';
import { canOpenAsMuch, openText, sealText } from './sealed-text';
import { ensureEncryptionKey } from './store-key';
import {
  encryptedFileFor,
  isStored,
  removeEncryptedFile,
  replaceEncryptedFile,
  STORE_NAME,
  unreadableName,
} from './stored-files';
import { deleteEncryptedFile, encryptedFileName } from './stored-names';

// Writes, moves and removals of a file run one after another. Reads wait for moves alone, and one
// that was given up goes on and may end at any time: what it says of the file then counts only if
// nothing has happened to the file since it began.

/** Saves wait until nothing was saved under the name for this long. */
const QUIET_MS = 400;

/** A save that failed is tried again after this time, should nothing ask for one earlier. */
const RETRY_MS = 10_000;

/** A save that takes longer may never end. */
const SLOW_WRITE_MS = 60_000;

/** A full disk keeps a little for the system. */
const DISK_RESERVE = 10 * 1024 * 1024;

type WaitingText = {
  readonly text: SavedText;
  /** When the first change was made that isn't in the file yet. */
  readonly since: Timestamp;
  readonly cancel: () => void;
};

type StoredFile = {
  /**
   * Why nothing may replace the file now, if so: every write of it then fails. A "restored" file
   * holds data that the app has yet to take over; what it would write is the former data.
   */
  hold?: 'unreadable' | 'restored';
  /** What has to succeed before the next write may replace the file. */
  precondition?: () => Promise<void>;
  waiting?: WaitingText;
  /** Writes that failed since the last one that didn't. */
  failures: number;
  /** The last change of the file that was begun; the next one waits for it. */
  changing: Promise<unknown>;
  /** The last move of the file: a read in the middle would find none and start an empty app. */
  moving: Promise<unknown>;
  /** Reads and writes that succeeded, and times that the file was moved or removed. */
  successes: number;
  replacements: number;
};

const storedFiles = new Map<string, StoredFile>();

function fileOf(name: string): StoredFile {
  let file = storedFiles.get(name);
  if (!file) {
    const done = Promise.resolve();
    file = { changing: done, moving: done, failures: 0, successes: 0, replacements: 0 };
    storedFiles.set(name, file);
  }
  return file;
}

/** Changes the file when all changes begun before have ended, well or not. */
function inTurn<T>(file: StoredFile, change: () => Promise<T>): Promise<T> {
  const changed = file.changing.then(change);
  file.changing = changed.catch(() => undefined);
  return changed;
}

async function fileNameOf(name: string): Promise<string> {
  if (name !== STORE_NAME) return name;
  await ensureEncryptionKey();
  return encryptedFileName(KEY_RENAMES.store);
}

/** Keeps a file that no key opens, under a name that nothing else uses. */
async function moveAside(uri: string, name: string): Promise<void> {
  let count = 1;
  while (await isStored(unreadableName(name, count))) count += 1;
  await files.move(uri, encryptedFileFor(unreadableName(name, count)));
  reportStoreError(new Error('Stored file no key opens was moved aside'), {
    area: 'hydration',
    level: 'warning',
    detail: { event: 'quarantined', operation: 'file' },
  });
}

async function read(name: string, isOvertaken: () => boolean): Promise<string | null> {
  const uri = encryptedFileFor(await fileNameOf(name));
  const info = await files.info(uri);
  if (!info) return null;

  // Without the key, a good file would pass for one that no key opens.
  await ensureEncryptionKey();
  const open = async () =>
    openText(await boundedRead(`read ${name} file`, () => files.readBytes(uri)));
  try {
    return await open();
  } catch (error) {
    // A step that can't be taken now, or a lack of memory, says nothing about the file.
    if (error instanceof HydrationStepError || !(await canOpenAsMuch(info.size))) throw error;
  }
  try {
    // The lack may have passed by now: a good file moved aside would leave an empty app.
    return await open();
  } catch (error) {
    if (error instanceof HydrationStepError) throw error;
    return inTurn(fileOf(name), async () => {
      // What this read found may by now have been replaced by a good file.
      if (isOvertaken()) throw error;
      await moveAside(uri, name);
      return null;
    });
  }
}

async function getItem(name: string): Promise<string | null> {
  const file = fileOf(name);
  await file.moving;
  const { successes, replacements } = file;
  const isReplaced = () => file.replacements !== replacements;
  const isOvertaken = () => file.successes !== successes || isReplaced();

  try {
    const text = await read(name, isOvertaken);
    if (isReplaced()) throw new Error(`${name} was replaced while it was read`);
    file.successes += 1;
    if (file.hold === 'unreadable') file.hold = undefined;
    return text;
  } catch (error) {
    if (!isOvertaken()) file.hold ??= 'unreadable';
    throw error;
  }
}

function cancelPendingWrite(file: StoredFile): WaitingText | undefined {
  const { waiting } = file;
  waiting?.cancel();
  file.waiting = undefined;
  return waiting;
}

/** All that was to be saved is in the file, or is wanted no more. */
function settle(name: string): void {
  fileOf(name).failures = 0;
  if (name === STORE_NAME) noteUnsavedChanges(undefined);
}

function assertReplaceable({ hold }: StoredFile): void {
  if (hold) throw new Error(`The stored file must stay: ${hold}`);
}

async function writeEncrypted(name: string, text: SavedText): Promise<void> {
  const file = fileOf(name);
  assertReplaceable(file);
  await file.precondition?.();
  file.precondition = undefined;
  const fileName = await fileNameOf(name);
  const sealed = await sealText(typeof text === 'string' ? text : await text());
  // A read may have failed meanwhile.
  assertReplaceable(file);
  await replaceEncryptedFile(fileName, (uri) => files.writeBytes(uri, sealed));
  file.successes += 1;
}

async function reasonOfFailure(name: string): Promise<UnsavedChanges['reason']> {
  if (fileOf(name).hold) return 'held';
  try {
    const before = await files.info(encryptedFileFor(name));
    const needed = (before?.size ?? 0) + DISK_RESERVE;
    return (await files.freeSpace()) < needed ? 'disk-full' : 'unknown';
  } catch {
    return 'unknown';
  }
}

/**
 * Has a failed save tried again, and tells the user from the second failure on: the first is often
 * a passing one. A full disk is no such thing, and a short visit would end before the second.
 *
 * A text that was made before the failure isn't kept, as it would replace a newer one; whoever saved
 * it learns of the failure from `flushWrite`.
 */
async function retryLater(name: string, { text, since }: WaitingText): Promise<void> {
  const file = fileOf(name);
  file.failures += 1;
  if (typeof text !== 'string') {
    const retry = () => void writeInTurn(name);
    const next = file.waiting ?? { text, cancel: clock.after(RETRY_MS, retry) };
    file.waiting = { ...next, since };
  }
  if (name !== STORE_NAME) return;
  const reason = await reasonOfFailure(name);
  if (file.failures > 1 || reason === 'disk-full') noteUnsavedChanges({ since, reason });
}

/**
 * Tells the user of a save that doesn't end. It goes on, and the next one waits for it: two at once
 * would write one file. Gives what calls the notice off.
 */
function tellIfSlow(name: string, { since }: WaitingText): () => void {
  if (name !== STORE_NAME) return () => {};
  return clock.after(SLOW_WRITE_MS, () => noteUnsavedChanges({ since, reason: 'unknown' }));
}

/** To be run in turn with the file's other changes. Whether what waited is in the file now. */
async function writeWaiting(name: string): Promise<boolean> {
  const file = fileOf(name);
  // Taken only now: what came while other changes ran is written in one go.
  const waiting = cancelPendingWrite(file);
  if (!waiting) return true;
  const endTelling = tellIfSlow(name, waiting);
  try {
    await writeEncrypted(name, waiting.text);
    settle(name);
    return true;
  } catch (error) {
    // One report tells as much as one every ten seconds, and a held file was reported already.
    if (file.failures === 0 && !file.hold) {
      reportStoreError(error, { area: 'hydration', detail: { event: 'writeFailed' } });
    }
    await retryLater(name, waiting);
    return false;
  } finally {
    endTelling();
  }
}

/** `writeWaiting` until nothing waits: more may change while the file is written. */
async function writeAll(name: string): Promise<boolean> {
  do {
    if (!(await writeWaiting(name))) return false;
  } while (fileOf(name).waiting);
  return true;
}

/** What changes meanwhile has a quiet moment of its own. */
function writeInTurn(name: string): Promise<boolean> {
  return inTurn(fileOf(name), () => writeWaiting(name));
}

/**
 * Saves now what waits to be saved under the name; without a name, the app's state. Tells whether
 * everything is saved then. Whoever is about to close the app or to replace its data must not go on
 * when it isn't.
 */
export function flushWrite(name: string = STORE_NAME): Promise<boolean> {
  const file = fileOf(name);
  file.waiting?.cancel();
  return inTurn(file, () => writeAll(name));
}

/** Lets nothing replace the store's file before this has succeeded; each save tries it again. */
export function setStorePrecondition(precondition: () => Promise<void>): void {
  fileOf(STORE_NAME).precondition = precondition;
}

/** Keeps each name's text in a sealed file of its own. */
export const encryptedFileStorage: TextStorage = {
  getItem,

  setItem(name, text) {
    const file = fileOf(name);
    const since = cancelPendingWrite(file)?.since ?? nowIso();
    file.waiting = { text, since, cancel: clock.after(QUIET_MS, () => void writeInTurn(name)) };
    if (appActivity.current() === 'background') void flushWrite(name);
  },

  async removeItem(name) {
    const file = fileOf(name);
    cancelPendingWrite(file);
    await inTurn(file, async () => {
      file.hold = undefined;
      file.precondition = undefined;
      settle(name);
      file.replacements += 1;
      if (name === STORE_NAME) await deleteEncryptedFile(KEY_RENAMES.store);
      else await removeEncryptedFile(name);
    });
  },
};

/** Saves now whatever waits, under all names. */
async function flushWrites(): Promise<void> {
  await Promise.all([...storedFiles.keys()].map((name) => flushWrite(name)));
}

// Android stops the app's timers while it is off the screen, and may end it there without a word:
// what waits for a timer then would never be saved.
appActivity.subscribe((state) => {
  if (state === 'background') void flushWrites();
});

/** False while nothing of the store is saved, because its file must not be replaced. */
export function storeReachable(): boolean {
  return fileOf(STORE_NAME).hold === undefined;
}

/**
 * Moves the store's files. A restore first saves what waits, in the same turn: a change that came
 * in between would be in neither file. `run` learns whether that worked; while the file must stay
 * as it is, there is nothing to save. After a restore, nothing is saved until `endRestore`.
 */
export function moveStoreFiles<T, E>(
  run: (isSaved: boolean) => Promise<Result<T, E>>,
  purpose: 'set-aside' | 'restore',
): Promise<Result<T, E>> {
  const file = fileOf(STORE_NAME);
  const moves = inTurn(file, async () => {
    const hasToSave = purpose === 'restore' && storeReachable();
    const isSaved = !hasToSave || (await writeAll(STORE_NAME));
    file.replacements += 1;
    const result = await run(isSaved);
    if (result.ok) {
      file.hold = purpose === 'restore' ? 'restored' : undefined;
      file.precondition = undefined;
    }
    return result;
  });
  file.moving = moves.catch(() => undefined);
  return moves;
}

/**
 * To be called when the app has taken over what the store file holds. That the file was read is not
 * enough: were the read given up before it ended, the next save would put the former data in the
 * place of the restored, of which there is no other copy.
 */
export function endRestore(): void {
  const file = fileOf(STORE_NAME);
  if (file.hold !== 'restored') return;
  file.hold = undefined;
  // What waits is of the former data.
  cancelPendingWrite(file);
  settle(STORE_NAME);
}
