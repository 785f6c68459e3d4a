/*
 * Turns a picked file into the text of its export, or into an error value that says what went
 * wrong. Whether it is a zip decides the size limit and the way it is read: plain JSON is read
 * whole, while from a zip just the data entry is taken. The zip callbacks leave their results in
 * local variables, which are judged once `readZip` is done.
 */
import { DATA_IMPORT_MAX_BYTES, DATA_IMPORT_ZIP_MAX_BYTES } from '@/domain/data-export/data-import';
import { DATA_EXPORT_ZIP_DATA_PATH } from '@/domain/data-export/zip-photos';
import { messageOf } from '@/domain/values/message-of';
import { encodings } from '@/platform/encodings';
import type { PickedFile } from '@/platform/file-picker.types';
import { reportHandled } from '../error-reports/reporter';
import { isZipFile, readZip, ZipFormatError } from '../zip/read-zip';
import type { ImportError } from './import-errors';

type ExportFile = {
  readonly ok: true;
  readonly text: string;
  /** How large each file in the zip is; empty for a JSON file. */
  readonly zipEntries: ReadonlyMap<string, number>;
};

/** Reads the records of a picked file, but not its photos. */
export async function readExportFile(file: PickedFile): Promise<ExportFile | ImportError> {
  const tooLarge = (sizeBytes: number) =>
    ({ ok: false, error: 'too_large', sizeBytes }) satisfies ImportError;
  const isZip = await isZipFile(file);
  // Checked before any content is loaded, since the JSON branch reads the whole file into memory
  // at once.
  if (file.size > (isZip ? DATA_IMPORT_ZIP_MAX_BYTES : DATA_IMPORT_MAX_BYTES)) {
    return tooLarge(file.size);
  }
  try {
    if (!isZip) {
      const text = await encodings.textFromUtf8(await file.read(0, file.size));
      return { ok: true, text, zipEntries: new Map() };
    }
    let text: string | undefined;
    let isDamaged = false;
    const { oversized, sizes } = await readZip(file, {
      accept: once((name) => name === DATA_EXPORT_ZIP_DATA_PATH),
      maxEntryBytes: DATA_IMPORT_MAX_BYTES,
      onEntry: async (_, bytes) => void (text = await encodings.textFromUtf8(bytes)),
      onDamaged: () => (isDamaged = true),
    });
    // Damage comes first: text that did arrive is refused too.
    if (isDamaged) return { ok: false, error: 'damaged' };
    // Falls back to the size of the whole file when the zip lists none for the data entry.
    if (oversized.length > 0) return tooLarge(sizes.get(DATA_EXPORT_ZIP_DATA_PATH) ?? file.size);
    return text === undefined
      ? { ok: false, error: 'not_an_export' }
      : { ok: true, text, zipEntries: sizes };
  } catch (error) {
    // A file that is no proper zip is an expected answer, so it isn't reported as the other
    // failures are.
    if (error instanceof ZipFormatError) return { ok: false, error: 'not_an_export' };
    const detail = { operation: isZip ? 'readExportZip' : 'readExportFile' };
    reportHandled(error, { area: 'dataImport', level: 'warning', detail });
    return { ok: false, error: 'unreadable', message: messageOf(error) };
  }
}

/** A hostile zip may hold one name thousands of times, and so fill the memory from a small file. */
function once(isWanted: (name: string) => boolean): (name: string) => boolean {
  const seen = new Set<string>();
  // `add` gives back the set, so its size is at least 1 and the last part is true. A wanted name
  // thus passes the first time and fails the second; other names are never stored.
  return (name) => isWanted(name) && !seen.has(name) && seen.add(name).size > 0;
}
