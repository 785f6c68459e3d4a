import { messageOf } from '@/domain/values/message-of';
import { reportHandled } from '@/services/error-reports/reporter';
import { undoStoreFileMerge, type StoreFileMergeUndo } from '@/services/imports/set-aside-data';
import type { RestoreOutcome } from '@/store/merges/restore-copy';
import { showDialog } from '@/ui/feedback/dialog';
import { hideToast, showToast } from '@/ui/feedback/toast';
import { settleUndo } from '@/ui/feedback/undo';
import { holdData } from '../merging/hold-data';
import { reportUndo } from './tell-outcome';

/** The last merge, until it is undone. Its toast goes sooner. */
let pending: { readonly undo: StoreFileMergeUndo; readonly toastId: number } | null = null;

/** Offers to undo a merge, wherever the user goes next. An earlier one stands from now on. */
export function offerMergeUndo(undo: StoreFileMergeUndo): void {
  const failed = (error: unknown) => {
    reportHandled(error, { area: 'ui', detail: { operation: 'undo' } });
    showDialog('Something went wrong', messageOf(error));
  };
  const onPress = () => void runMergeUndo(undo).catch(failed);
  pending = { undo, toastId: showToast('Data merged', { label: 'Undo', onPress }) };
}

/** Lets the last merge stand, as its undo would take back what came after it. */
export function forgetMergeUndo(): void {
  if (pending) hideToast(pending.toastId);
  pending = null;
}

/** Undoes a merge, and tells what came of it. "used" when it was undone, or may not be any more. */
export async function runMergeUndo(undo: StoreFileMergeUndo): Promise<RestoreOutcome | 'used'> {
  if (pending?.undo !== undo) return 'used';
  forgetMergeUndo();
  // An edit made since the merge isn't in the data that comes back.
  settleUndo();
  const outcome = await holdData(() => undoStoreFileMerge(undo));
  reportUndo(outcome);
  return outcome;
}
