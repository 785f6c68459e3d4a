import { KEY_RENAMES } from '@/domain/storage/storage-names';
import { files } from '@/platform/files';

/** The name under which the app's state is stored. */
export const STORE_NAME = KEY_RENAMES.store.current;

const ENDING = '.enc';
const STAGING_ENDING = '.migrating';

/** Where the sealed file of a stored name lies, or would lie. */
export function encryptedFileFor(storedName: string): string {
  return `${files.documentDirectory}${storedName}${ENDING}`;
}

export async function isStored(name: string): Promise<boolean> {
  return (await files.info(encryptedFileFor(name))) !== null;
}

/** Where a file is written before it takes its place in one step. */
function stagingFileFor(storedName: string): string {
  return encryptedFileFor(storedName) + STAGING_ENDING;
}

/** Where a file that no key opens is kept. */
export function unreadableName(name: string, count: number): string {
  return `${name}.unreadable-${count}`;
}

export function isUnreadableName(name: string): boolean {
  return /\.unreadable-\d+$/.test(name);
}

/** Fills the file beside its place first, so that it is never seen, or left, half written. */
export async function replaceEncryptedFile(
  storedName: string,
  fill: (uri: string) => Promise<void>,
): Promise<void> {
  const staging = stagingFileFor(storedName);
  try {
    await fill(staging);
    await files.move(staging, encryptedFileFor(storedName));
  } catch (error) {
    // On a full disk the half-written file would keep the next one from fitting.
    await files.remove(staging).catch(() => undefined);
    throw error;
  }
}

/** Removes the file, and what a write that was cut short may have left beside it. */
export async function removeEncryptedFile(storedName: string): Promise<void> {
  await files.remove(stagingFileFor(storedName));
  await files.remove(encryptedFileFor(storedName));
}

/** The names of all files that were ever sealed here, with their endings, also of half-written ones. */
export async function sealedFileNames(): Promise<readonly string[]> {
  const names = await files.list(files.documentDirectory);
  return names.filter((name) => name.endsWith(ENDING) || name.endsWith(ENDING + STAGING_ENDING));
}

export async function encryptedFileNames(): Promise<readonly string[]> {
  const names = await files.list(files.documentDirectory);
  return names.filter((name) => name.endsWith(ENDING)).map((name) => name.slice(0, -ENDING.length));
}
