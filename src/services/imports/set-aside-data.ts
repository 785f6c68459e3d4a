import {
  parseStoreFile,
  planStoreFileMerge,
  readStoreFile,
  STORE_FILE_IMPORT_MAX_BYTES,
  storeFileMergeChanges,
} from '@/domain/backup/store-file';
import { mergeSnapshots, type SnapshotMergeSummary } from '@/domain/merging/merge-snapshots';
import { err, ok, type Result } from '@/domain/values/result';
import { nowIso } from '@/platform/clock';
import { filePicker } from '@/platform/file-picker';
import { idle } from '@/platform/idle';
import { mergeWithCopy, type MergeRefusal } from '@/store/merges/merge-with-copy';
import { restoreCopy, type RestoreOutcome } from '@/store/merges/restore-copy';
import { openSealedText, readSetAsideStore } from '@/store/sealed-file/set-aside';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { noteDataReplaced } from '../calendars/source-versions';
import { reportHandled } from '../error-reports/reporter';

// Copies of the stored data that this phone made, and those that the user saved elsewhere as they
// were. All are sealed with the phone's own key.

/** How a merge can be undone: its copy holds the data from before. */
export type StoreFileMergeUndo = { readonly copy: string };

/** What a merge would bring. */
export type StoreFileMergePreview = {
  readonly summary: SnapshotMergeSummary;
  /** Values that can't be read, and that this phone doesn't know of yet. */
  readonly quarantined: number;
  /** Whether it would bring anything. */
  readonly changes: boolean;
  /** Merges the data into this phone's as that then is. */
  apply(): Promise<Result<StoreFileMergeUndo, MergeRefusal>>;
};

export type PrepareError =
  | 'not-set-aside'
  | 'missing'
  | 'failed'
  | 'unreadable'
  | 'not-a-store'
  | 'too-large';

export async function restoreSetAside(name: string): Promise<RestoreOutcome> {
  const outcome = await restoreCopy(name);
  if (outcome === 'restored' || outcome === 'restored-unloaded') noteDataReplaced();
  return outcome;
}

/** Brings back the data from before a merge. The merged data becomes a set-aside copy. */
export function undoStoreFileMerge({ copy }: StoreFileMergeUndo): Promise<RestoreOutcome> {
  return restoreSetAside(copy);
}

export async function prepareSetAsideMerge(
  name: string,
): Promise<Result<StoreFileMergePreview, PrepareError>> {
  const text = await readSetAsideStore(name);
  return text.ok ? previewMerge(text.value) : text;
}

/** Lets the user pick an encrypted data file; null when they pick none. */
export async function pickEncryptedDataMerge(): Promise<
  Result<StoreFileMergePreview | null, PrepareError>
> {
  try {
    const file = await filePicker.pickSingleFile(['application/octet-stream', '*/*']);
    if (!file) return ok(null);
    try {
      if (file.size > STORE_FILE_IMPORT_MAX_BYTES) return err('too-large');
      const text = await openSealedText(await file.read(0, file.size));
      return text.ok ? await previewMerge(text.value) : text;
    } finally {
      await file.release();
    }
  } catch (error) {
    const detail = { operation: 'pickEncryptedData' };
    reportHandled(error, { area: 'dataImport', level: 'warning', detail });
    return err('failed');
  }
}

async function previewMerge(text: string): Promise<Result<StoreFileMergePreview, PrepareError>> {
  const isSignedIn = sessionTest();
  // Each of these takes a phone a moment with the data of ten years.
  await idle.next();
  const file = parseStoreFile(text);
  if (!file.ok) return err('not-a-store');
  await idle.next();
  const read = readStoreFile(file.value, nowIso());
  const { quarantined: issues, state } = read;
  await idle.next();
  const plan = planStoreFileMerge({ ...useStore.getState() }, read);
  return ok({
    summary: plan.summary,
    quarantined: plan.quarantined.length,
    changes: storeFileMergeChanges(plan),
    async apply() {
      const merge = (own: object) => mergeSnapshots({ ...own }, state).state;
      const merged = await mergeWithCopy(merge, { issues, origin: '' }, isSignedIn);
      return merged.ok ? ok({ copy: merged.value.copy }) : merged;
    },
  });
}
