import { useState } from 'react';
import { pathTo } from '@/domain/paths';
import type { Result } from '@/domain/values/result';
import { useBackupLock } from '@/services/backup/backup-lock';
import type {
  PrepareError,
  StoreFileMergePreview,
  StoreFileMergeUndo,
} from '@/services/imports/set-aside-data';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { useLeave } from '@/ui/navigation/use-leave';
import { holdData } from '../merging/hold-data';
import { tellMergeRefusal } from '../merging/merge-refusal';
import { offerMergeUndo, runMergeUndo } from './merge-undo';
import { reportPrepareError } from './tell-outcome';

const GONE = ['restored', 'restored-unloaded', 'used'];

/**
 * Leads from the data that `read` gives to a merge, and back from it. One action runs at a time.
 * `nothingChanged` is what the user reads of their data when one fails.
 */
export function useMergeFlow(
  read: () => Promise<Result<StoreFileMergePreview | null, PrepareError>>,
  nothingChanged: string,
) {
  const [preview, setPreview] = useState<StoreFileMergePreview | null>(null);
  const [merged, setMerged] = useState<StoreFileMergeUndo | null>(null);
  const { busy, run } = useBusyAction();
  const leave = useLeave(pathTo('settings'));
  // No sync may change the data while the user looks at what a merge would bring.
  useBackupLock(true);

  const prepare = async () => {
    const prepared = await read();
    if (prepared.ok) setPreview(prepared.value);
    else reportPrepareError(prepared.error, nothingChanged);
  };
  const merge = async () => {
    if (!preview) return;
    const result = await holdData(preview.apply);
    setPreview(null);
    if (!result.ok) {
      tellMergeRefusal(result.error, nothingChanged);
      return;
    }
    setMerged(result.value);
    offerMergeUndo(result.value);
  };
  const undo = async () => {
    if (merged && GONE.includes(await runMergeUndo(merged))) leave();
  };

  const start = (name: string, action: () => Promise<void>) => () => {
    if (busy === null) void run(name, action);
  };
  return {
    busy,
    preview,
    merged,
    start,
    leave,
    prepare: start('prepare', prepare),
    merge: start('merge', merge),
    undo: start('undo', undo),
    cancel: () => setPreview(null),
  };
}
export type MergeFlow = ReturnType<typeof useMergeFlow>;
