import {
  parseSetAsideFileName,
  planMergeSnapshot,
  planRestore,
  planSetAside,
  type FileMove,
  type RestoreRefusal,
  type SetAsideFile,
} from '@/domain/storage/set-aside';
import { KEY_RENAMES } from '@/domain/storage/storage-names';
import { messageOf } from '@/domain/values/message-of';
import { err, ok, type Result } from '@/domain/values/result';
import { isSnapshotRecord } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import { files } from '@/platform/files';
import { reportStoreError } from '../report-store-error';
import { HydrationStepError } from '../time-limits';
import { boundedRead } from './bounded-read';
import { moveStoreFiles } from './encrypted-file-storage';
import { runMoves } from './run-moves';
import { openText, sealText, type SealedText } from './sealed-text';
import { ensureEncryptionKey } from './store-key';
import {
  encryptedFileFor,
  encryptedFileNames,
  isStored,
  isUnreadableName,
  removeEncryptedFile,
  replaceEncryptedFile,
} from './stored-files';
import { encryptedFileName } from './stored-names';

const STORE = KEY_RENAMES.store;
/** The names that the store file in use may have: the former one until it is carried over. */
const LIVE_NAMES: readonly string[] = [STORE.current, STORE.legacy];

/** Puts the stored data out of the way, so that the app can start fresh. Nothing is deleted. */
export async function setAsideSealedStore(
  at: Timestamp,
): Promise<Result<readonly string[], string>> {
  const moved = await moveStoreFiles(async () => {
    let moves: readonly FileMove[];
    try {
      moves = planSetAside(await encryptedFileNames(), LIVE_NAMES, at);
    } catch (error) {
      reportStoreError(error, { area: 'hydration', detail: { event: 'setAside' } });
      return err(messageOf(error));
    }
    // The file in use goes last: were the process to end before, a former one would take its place.
    const run = await runMoves([...moves].reverse());
    return run.ok ? ok(moves.map((move) => move.to)) : run;
  }, 'set-aside');

  if (moved.ok) {
    reportStoreError(new Error('Stored data set aside'), {
      area: 'hydration',
      level: 'info',
      detail: { event: 'setAside', count: moved.value.length },
    });
  }
  return moved;
}

function parseSetAsideStoreName(name: string): SetAsideFile | undefined {
  const file = parseSetAsideFileName(name);
  return file && LIVE_NAMES.includes(file.original) ? file : undefined;
}

/** The copies of the store, newest first. Rejects when they can't be listed. */
async function setAsideStores(): Promise<readonly SetAsideFile[]> {
  const place = ({ setAsideAt, name }: SetAsideFile) => `${setAsideAt} ${name}`;
  return (await encryptedFileNames())
    .map(parseSetAsideStoreName)
    .filter((copy) => copy !== undefined)
    .sort((a, b) => (place(a) < place(b) ? 1 : -1));
}

/**
 * Up to when something was saved in a file that isn't in use any more: a copy of the store, or a
 * file that no key opens yet. In milliseconds; minus infinity without such a file. Rejects when
 * they can't be listed: whoever deletes what they may refer to must not take that for "none".
 */
export async function newestSetAsideTime(): Promise<number> {
  const copies = (await setAsideStores()).map(({ setAsideAt }) => Date.parse(setAsideAt));
  return Math.max(...copies, ...(await unreadableFileTimes()));
}

/** When each file was saved that no key opens. */
export async function unreadableFileTimes(): Promise<number[]> {
  const unreadable = (await encryptedFileNames()).filter(isUnreadableName);
  const times = unreadable.map(async (name) => {
    // A phone that can't tell the time of a file says 0.
    return (await files.info(encryptedFileFor(name)))?.modifiedAt || Number.POSITIVE_INFINITY;
  });
  return Promise.all(times);
}

/** The copies of the store, newest first; none when they can't be listed. */
export async function listSetAsideStores(): Promise<readonly SetAsideFile[]> {
  try {
    return await setAsideStores();
  } catch (error) {
    reportStoreError(error, {
      area: 'storage',
      level: 'warning',
      detail: { operation: 'listSetAside' },
    });
    return [];
  }
}

/** What mail programs and editors add to a text. */
function withoutSpaceAround(text: SealedText): SealedText {
  const isSpace = (byte = 0) => byte <= 0x20;
  let [start, end] = [0, text.length];
  while (start < end && isSpace(text[start])) start += 1;
  while (start < end && isSpace(text[end - 1])) end -= 1;
  return text.subarray(start, end);
}

/**
 * Opens a sealed text that the user picked. "failed" says that the key couldn't be read now,
 * "unreadable" that it doesn't open the text.
 */
export async function openSealedText(
  sealed: SealedText,
): Promise<Result<string, 'failed' | 'unreadable'>> {
  try {
    await ensureEncryptionKey();
  } catch {
    return err('failed');
  }
  try {
    return ok(await openText(withoutSpaceAround(sealed)));
  } catch (error) {
    return err(error instanceof HydrationStepError ? 'failed' : 'unreadable');
  }
}

export async function readSetAsideStore(
  name: string,
): Promise<Result<string, 'not-set-aside' | 'missing' | 'failed' | 'unreadable'>> {
  if (!parseSetAsideStoreName(name)) return err('not-set-aside');
  let sealed: SealedText;
  try {
    if (!(await isStored(name))) return err('missing');
    sealed = await boundedRead(`read ${name} file`, () => files.readBytes(encryptedFileFor(name)));
  } catch (error) {
    reportStoreError(error, {
      area: 'storage',
      level: 'warning',
      detail: { operation: 'readSetAside' },
    });
    return err('failed');
  }
  return openSealedText(sealed);
}

/** Keeps the text as a copy of the store, made before other data is merged into it. */
export async function setAsideStoreCopy(
  text: string,
  at: Timestamp,
): Promise<Result<string, string>> {
  let name: string;
  try {
    const storeFile = await encryptedFileName(STORE);
    const sealed = await sealText(text);
    name = planMergeSnapshot(await encryptedFileNames(), storeFile, at);
    await replaceEncryptedFile(name, (uri) => files.writeBytes(uri, sealed));
  } catch (error) {
    reportStoreError(error, {
      area: 'hydration',
      detail: { event: 'setAside', operation: 'beforeMergeCopy' },
    });
    return err(messageOf(error));
  }
  const readBack = await readSetAsideStore(name);
  if (readBack.ok && readBack.value === text) return ok(name);
  // Who needs the copy tries again, and what each try leaves would fill the disk.
  await removeEncryptedFile(name).catch(() => undefined);
  return err(`${name} did not read back`);
}

/** Deletes a copy that nobody needs any more. */
export async function removeSetAsideStore(name: string): Promise<void> {
  if (parseSetAsideStoreName(name)) await removeEncryptedFile(name);
}

function holdsStoredState(text: string): boolean {
  try {
    const envelope: unknown = JSON.parse(text);
    return isSnapshotRecord(envelope) && envelope.state !== undefined;
  } catch {
    return false;
  }
}

function restoreFailed(error: unknown, operation: 'dryRun' | 'plan'): Result<never, 'failed'> {
  reportStoreError(error, { area: 'hydration', detail: { event: 'restoreFailed', operation } });
  return err('failed');
}

/**
 * Makes a set-aside copy the store file; the data in use is kept as a set-aside copy in turn. The
 * caller then loads the store again: until it has, nothing is saved.
 */
export async function restoreSetAsideStore(
  chosen: string,
  at: Timestamp,
): Promise<Result<readonly string[], RestoreRefusal | 'failed'>> {
  let target: string;
  let opened: boolean;
  try {
    await ensureEncryptionKey();
    target = await encryptedFileName(STORE);
    const copy = await readSetAsideStore(chosen);
    // A copy that can't be read now may be whole: that is no verdict on it.
    if (!copy.ok && copy.error === 'failed') return err('failed');
    opened = copy.ok && holdsStoredState(copy.value);
  } catch (error) {
    return restoreFailed(error, 'dryRun');
  }

  return moveStoreFiles(async (isSaved) => {
    // The last changes belong into the copy of the data in use.
    if (!isSaved) return err('failed');
    let plan: Result<readonly FileMove[], RestoreRefusal>;
    try {
      const present = await encryptedFileNames();
      plan = planRestore({ present, live: LIVE_NAMES, target, chosen, at, opened });
    } catch (error) {
      return restoreFailed(error, 'plan');
    }
    if (!plan.ok) return plan;
    const moved = await runMoves(plan.value, target);
    return moved.ok ? moved : err('failed');
  }, 'restore');
}

/** The sealed file with the user's data, to share as it is. */
export async function sealedStoreFile(): Promise<string | undefined> {
  for (const name of LIVE_NAMES) {
    if (await isStored(name)) return encryptedFileFor(name);
  }
  return undefined;
}
