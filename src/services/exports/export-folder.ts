import { files } from '@/platform/files';

export const EXPORT_FOLDER = `${files.cacheDirectory}exports/`;

/**
 * The address for a new export, in an empty folder: exports hold the user's data in plain form, so
 * no more than the latest one stays.
 */
export async function freshExportFile(name: string): Promise<string> {
  await files.remove(EXPORT_FOLDER);
  await files.makeDirectory(EXPORT_FOLDER);
  return EXPORT_FOLDER + encodeURIComponent(name);
}
