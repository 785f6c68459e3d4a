/*
 * Runs the picking, applying and undoing of an import, and tells the user how each one ended. A
 * picked file becomes a preview, which stays open until it is applied, cancelled or left behind.
 * The preview belongs to the mounted screen, whereas the flag of a running import is shared, so a
 * screen opened anew knows of an import that an earlier one started. The record of the last import
 * is reloaded on focus, after an import and after an undo.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { create } from 'zustand';
import { useBackupLock } from '@/services/backup/backup-lock';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { describeImportError } from '@/services/imports/import-errors';
import { pickImportFile, type ImportPreview } from '@/services/imports/import-file';
import {
  loadImportUndo,
  undoLastImport,
  type DataImportUndo,
} from '@/services/imports/import-undo';
import { showDialog } from '@/ui/feedback/dialog';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { holdData } from '../merging/hold-data';
import { tellMergeRefusal } from '../merging/merge-refusal';
import { useIsShown } from '../merging/use-is-shown';
import { importedText } from './import-texts';

/** Whether an import runs. It goes on when the user leaves the screen. */
const useImport = create(() => ({ isRunning: false }));

/** What the user can do on the import screen, one thing at a time. */
export function useImportSteps() {
  const [preview, setPreview] = useState<ImportPreview | null>(null);
  const [lastImport, setLastImport] = useState<DataImportUndo | null>(null);
  const action = useBusyAction();
  const { isRunning } = useImport();
  // The screen's own action comes first. After leaving and returning during an import that is
  // null, and the shared flag still gives 'apply'.
  const busy = action.busy ?? (isRunning ? 'apply' : null);
  const isShown = useIsShown();
  // No sync may merge anything while the user looks at what an import would bring.
  useBackupLock(true);

  // A failed load is reported as a warning and leaves the last known import as it was, so callers
  // need no catch of their own.
  const reload = useCallback(async () => {
    const detail = { operation: 'loadImportUndo' };
    const warn = reportHandledAs('dataImport', { level: 'warning', detail });
    await loadImportUndo().then(setLastImport, warn);
  }, []);
  useFocusEffect(
    useCallback(() => {
      // Its copy may have been restored meanwhile.
      void reload();
    }, [reload]),
  );
  // Runs when the shared flag falls back to false, so an import that was started before this
  // screen was mounted shows up too.
  useEffect(() => {
    if (!isRunning) void reload();
  }, [isRunning, reload]);

  // The cleanup closes a preview when another takes its place, when it is set to null and when the
  // screen unmounts. That is why cancelling only needs to set null.
  useEffect(() => () => void preview?.close(), [preview]);

  // If the user has left while the file was being read, no effect would ever close the preview, so
  // it is closed here instead of being kept.
  const pick = async () => {
    const picked = await pickImportFile();
    if (!picked.ok) showDialog('Couldn’t import that file', describeImportError(picked));
    else if (isShown()) setPreview(picked.preview);
    else await picked.preview?.close();
  };

  const apply = async () => {
    if (!preview) return;
    useImport.setState({ isRunning: true });
    try {
      const result = await holdData(preview.apply);
      // The preview is cleared only on success. After a refusal it stays, and the user can try
      // again or cancel.
      if (result.ok) {
        setPreview(null);
        showDialog('Imported', importedText(result));
      } else if (result.error === 'no_space') {
        showDialog('Couldn’t import that file', describeImportError(result));
      } else {
        tellMergeRefusal(result.error, 'Nothing was changed. Your current data is as it was.');
      }
    } finally {
      // Without this, a thrown error would leave the import marked as running, and the steps would
      // stay blocked even on a screen opened anew.
      useImport.setState({ isRunning: false });
    }
  };

  const undo = async () => {
    const result = await holdData(undoLastImport);
    // Reloads whatever the result, so that the screen behind the dialog already shows what can
    // still be undone.
    await reload();
    if (result.ok) {
      showDialog('Import undone', 'This device is back to how it was before the import.');
    } else if (result.error === 'no_import') {
      showDialog('Nothing to undo', 'There is no import to undo on this device.');
    } else {
      showDialog(
        'Can’t undo this import',
        'Some imported data was changed since, and undoing would lose those changes. Restore the copy from before the import instead.',
      );
    }
  };

  // Wraps a step into a press handler that does nothing while another step is busy. It checks the
  // combined value, as the screen's own action doesn't know of an import from an earlier visit.
  const start = (name: string, run: () => Promise<void>) => () => {
    if (busy === null) void action.run(name, run);
  };
  return {
    busy,
    preview,
    lastImport,
    pick: start('pick', pick),
    apply: start('apply', apply),
    cancel: () => setPreview(null),
    undo: start('undo', undo),
  };
}
export type ImportSteps = ReturnType<typeof useImportSteps>;
