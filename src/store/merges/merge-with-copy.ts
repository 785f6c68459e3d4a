import { err, ok, type Result } from '@/domain/values/result';
import { nowIso } from '@/platform/clock';
import { encodings } from '@/platform/encodings';
import { storeReachable } from '../sealed-file/encrypted-file-storage';
import { removeSetAsideStore, setAsideStoreCopy } from '../sealed-file/set-aside';
import type { StoreState } from '../state';
import { useStore } from '../store';
import { storedTextInSteps } from '../stored-text';
import { applyBackupMerge } from './apply-merge';
import type { IncomingIssues, Merge } from './merged-state';

/** Calendars, drafts and other phones change the data too, mostly as the app opens. */
const ATTEMPTS = 3;

export type CopiedMerge = {
  /** The name of the set-aside copy with the data from before the merge. */
  readonly copy: string;
  readonly before: StoreState;
  readonly after: StoreState;
};

/**
 * "held" says that the data can't be changed now, "unsaved" that no copy of it could be made, and
 * "signed-out" that the user it was meant for has left.
 */
export type MergeRefusal = 'held' | 'unsaved' | 'signed-out';

/**
 * Merges data that the user picked: first a sealed copy, then `applyBackupMerge` over the very data
 * that the copy holds. So a restore of the copy takes back what the merge changed, and that only.
 * `isWanted` is asked last, as everything may have been deleted while the copy was written.
 */
export async function mergeWithCopy(
  merge: Merge,
  incoming: IncomingIssues,
  isWanted: () => boolean,
): Promise<Result<CopiedMerge, MergeRefusal>> {
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    if (!isWanted()) return err('signed-out');
    if (!storeReachable()) return err('held');
    const before = useStore.getState();
    const text = await encodings.textFromUtf8(await storedTextInSteps(before));
    const copy = await setAsideStoreCopy(text, nowIso());
    if (!copy.ok) return err('unsaved');
    if (isWanted() && storeReachable() && useStore.getState() === before) {
      applyBackupMerge(merge, incoming);
      return ok({ copy: copy.value, before, after: useStore.getState() });
    }
    // What each attempt leaves would fill the disk, and the user's list of copies.
    await removeSetAsideStore(copy.value);
  }
  return err(isWanted() ? 'held' : 'signed-out');
}
