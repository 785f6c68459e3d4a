import { HOUR_MS } from '@/domain/dates/durations';
import { PHONE_FULL_NOTICE } from '@/domain/receipts/photos/photo-pick';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { createId } from '@/store/edits/records';
import { isPhoneFull } from '../photos/store-photo';

const EXPORT_FOLDER = `${files.cacheDirectory}exports/`;

/** The folders of the exports that are being written or shared. */
const inUse = new Set<string>();

/** Whether a file is being made or shared, which may be the last copy of the user's data. */
export function isExporting(): boolean {
  return inUse.size > 0;
}

let deletions = 0;

/** Lets no export begin while data is deleted: half of it would be missing. Gives the release. */
export function holdExports(): () => void {
  deletions += 1;
  return () => void (deletions -= 1);
}

/**
 * Lends an export a folder of its own, whose address it gets. Exports hold the user's data in plain
 * form, so it stays only until the next one begins, as the app that got a file may still read it,
 * and a failed export leaves nothing.
 */
export async function inExportFolder<Result>(
  run: (folder: string) => Promise<Result>,
): Promise<Result> {
  if (deletions > 0) throw new Error('Velno is deleting data. Export when that is done.');
  const name = createId('export');
  const folder = EXPORT_FOLDER + name;
  inUse.add(name);
  try {
    await removeFinished();
    return await run(`${folder}/`);
  } catch (error) {
    // Asked first, as half a file may be what fills it.
    const isFull = await isPhoneFull();
    await files.remove(folder).catch(() => undefined);
    if (!isFull) throw error;
    const { title, body } = PHONE_FULL_NOTICE;
    throw new Error(`${title}. ${body}`, { cause: error });
  } finally {
    // The user may have deleted everything meanwhile.
    if (!inUse.delete(name)) await files.remove(folder);
  }
}

async function removeFinished(): Promise<void> {
  for (const name of await files.listFolders(EXPORT_FOLDER)) {
    if (!inUse.has(name)) await files.remove(EXPORT_FOLDER + name);
  }
}

/** Where other plain files lie while an export is read, or a page or a photo for one is made. */
const WORKPLACES = ['picked-files/', 'Print/', 'ImageManipulator/'];

/**
 * By then the app that got a file has read it. A younger photo may be one that the camera left, and
 * that is being filed.
 */
const KEPT_MS = HOUR_MS;

/**
 * Removes what an earlier run of the app left: when the system ends it midway, half an archive of
 * plain receipts would lie there until the next export.
 */
export async function deleteOldPlainFiles(): Promise<void> {
  const oldest = clock.now().getTime() - KEPT_MS;
  for (const workplace of WORKPLACES) {
    for (const name of await files.list(files.cacheDirectory + workplace)) {
      const uri = files.cacheDirectory + workplace + encodeURIComponent(name);
      const file = await files.info(uri);
      if (file && file.modifiedAt < oldest) await files.remove(uri);
    }
  }
  for (const name of await files.listFolders(EXPORT_FOLDER)) {
    const folder = `${EXPORT_FOLDER}${name}/`;
    const written = await Promise.all(
      (await files.list(folder)).map((file) => files.info(folder + encodeURIComponent(file))),
    );
    const isOld = written.every((file) => !file || file.modifiedAt < oldest);
    if (isOld && !inUse.has(name)) await files.remove(EXPORT_FOLDER + name);
  }
}

/** Removes also what is still being written, as soon as that ends. */
export async function deleteExports(): Promise<void> {
  inUse.clear();
  await files.remove(EXPORT_FOLDER);
}
