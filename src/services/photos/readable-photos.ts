import { files } from '@/platform/files';
import { idle } from '@/platform/idle';
import { unreadableFileTimes } from '@/store/sealed-file/set-aside';
import { photoKeys } from './photo-cleanup';
import { canReadPhoto, isSealedAt, photoUriForKey } from './photo-files';
import { FILES_AT_ONCE } from './seal-plain-photos';

/** One photo may be damaged. Where so many don't open, their key is gone. */
const MOST_TRIES = 3;

/** What opened once does so for as long as the app runs, and thousands of files take a while. */
const known = new Set<string>();

/**
 * The keys of the photos that open. Those from before the phone lost its store key still lie there,
 * but only a backup can bring them back.
 */
export async function readablePhotoKeys(): Promise<string[]> {
  const keys = await photoKeys();
  const losses = await unreadableFileTimes();
  if (losses.length === 0) return keys;

  // A lost key leaves a store file that nothing opens. Photos from between two such files were
  // sealed with one key, so a few of them tell for all.
  const opened = new Set<number>();
  const failures = new Map<number, number>();
  const isReadable = async (uri: string) => {
    if (opened.size === losses.length) return true;
    const { modifiedAt = 0 } = (await files.info(uri)) ?? {};
    const age = losses.filter((time) => modifiedAt <= time).length;
    if (age === 0 || opened.has(age) || !(await isSealedAt(uri))) return true;
    const failed = failures.get(age) ?? 0;
    if (failed === MOST_TRIES) return false;
    const isOpened = await canReadPhoto(uri);
    if (isOpened) opened.add(age);
    else failures.set(age, failed + 1);
    return isOpened;
  };

  const readable: string[] = [];
  for (const [position, key] of keys.entries()) {
    if (position % FILES_AT_ONCE === 0) await idle.next();
    if (!known.has(key) && !(await isReadable(photoUriForKey(key)))) continue;
    known.add(key);
    readable.push(key);
  }
  return readable;
}
