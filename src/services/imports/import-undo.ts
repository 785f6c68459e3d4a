import { z } from 'zod';
import { loadedStoreFile, parseStoreFile } from '@/domain/backup/store-file';
import { parseDataImportText } from '@/domain/data-export/data-import';
import { err, ok, type Result } from '@/domain/values/result';
import { TimestampSchema, type Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { idle } from '@/platform/idle';
import { backupFingerprint } from '@/store/backup-state';
import type { CopiedMerge } from '@/store/merges/merge-with-copy';
import { changedKeys, isBuiltUpon, mergedPart, revertMerge } from '@/store/merges/revert-merge';
import { encryptedFileStorage, flushWrite } from '@/store/sealed-file/encrypted-file-storage';
import {
  listSetAsideStores,
  readSetAsideStore,
  removeSetAsideStore,
} from '@/store/sealed-file/set-aside';
import { saveNow, useStore } from '@/store/store';
import { noteDataReplaced } from '../calendars/source-versions';

const UNDO_NAME = 'velno-import-undo';

/** How the last import can be taken back. */
export const DataImportUndoSchema = z.object({
  importedAt: TimestampSchema,
  /** The set-aside copy with the data from before. */
  copy: z.string(),
  /** What the import changed. */
  keys: z.array(z.string()),
  /** Of the values that it left there. */
  fingerprint: z.string(),
});
export type DataImportUndo = z.infer<typeof DataImportUndoSchema>;

/**
 * Keeps the way back from an import, unless everything was deleted meanwhile. An earlier one, and
 * its copy, go.
 */
export async function keepImportUndo(
  { after, before, copy }: CopiedMerge,
  importedAt: Timestamp,
  isWanted: () => boolean,
): Promise<void> {
  const keys = changedKeys(before, after);
  const merged = mergedPart(after, keys);
  if (Object.keys(merged).length === 0) {
    // The last import that changed anything can still be undone.
    await removeSetAsideStore(copy);
    return;
  }
  // Were the app to end first, it would offer to undo an import whose data nobody has.
  if (!(await saveNow())) return;
  const last = await loadImportUndo();
  const fingerprint = await backupFingerprint(merged);
  if (!isWanted()) return;
  const undo: DataImportUndo = { importedAt, copy, keys, fingerprint };
  encryptedFileStorage.setItem(UNDO_NAME, JSON.stringify(undo));
  // Where it can't be written, both copies stay in the user's list.
  if ((await flushWrite(UNDO_NAME)) && last) await removeSetAsideStore(last.copy);
}

/** Null when there was no import, or when its copy is gone. */
export async function loadImportUndo(): Promise<DataImportUndo | null> {
  const text = await encryptedFileStorage.getItem(UNDO_NAME);
  const stored = parseDataImportText(text ?? '');
  const undo = stored.ok ? DataImportUndoSchema.safeParse(stored.raw).data : undefined;
  const copies = undo ? await listSetAsideStores() : [];
  return undo && copies.some(({ name }) => name === undo.copy) ? undo : null;
}

export async function discardImportUndo(): Promise<void> {
  await encryptedFileStorage.removeItem(UNDO_NAME);
}

/** Gives what the last import changed the values from before it, unless any was changed since. */
export async function undoLastImport(): Promise<
  Result<void, 'no_import' | 'changed_since_import'>
> {
  const undo = await loadImportUndo();
  if (!undo) return err('no_import');
  const merged = mergedPart(useStore.getState(), undo.keys);
  if ((await backupFingerprint(merged)) !== undo.fingerprint) return err('changed_since_import');

  const text = await readSetAsideStore(undo.copy);
  const file = text.ok ? parseStoreFile(text.value) : text;
  if (!file.ok) throw new Error('The copy from before the import can’t be opened.');
  await idle.next();
  const before = loadedStoreFile(file.value, nowIso());
  const now = mergedPart(useStore.getState(), undo.keys);
  if (undo.keys.some((key) => now[key] !== merged[key])) return err('changed_since_import');
  if (isBuiltUpon(undo.keys, before)) return err('changed_since_import');
  revertMerge(undo.keys, before);
  noteDataReplaced();
  // Until the data is saved, the copy is the only one that the phone would have.
  if (await saveNow()) await removeSetAsideStore(undo.copy);
  await discardImportUndo();
  return ok(undefined);
}
