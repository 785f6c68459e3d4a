/*
 * Turns the outcomes of a restore, a merge preparation and an undo into dialogs. Each function
 * takes an outcome as a plain value, shows one dialog for it and returns nothing. A failure text
 * says that the current data was left alone, and the default branches take whatever has no text of
 * its own.
 */
import type { PrepareError } from '@/services/imports/set-aside-data';
import type { RestoreOutcome } from '@/store/merges/restore-copy';
import { showDialog } from '@/ui/feedback/dialog';

/** What the user reads of their data when nothing came of it. */
export const UNCHANGED = {
  copy: 'Nothing was changed. Your current data and the set-aside copy are both still on this device.',
  file: 'Nothing was changed. Your current data is as it was.',
} as const;

/**
 * Used only in default branches. The named failures lie in the data itself, so another attempt
 * would end the same way.
 */
const LATER = 'Try again in a moment.';

export function reportOutcome(outcome: RestoreOutcome): void {
  switch (outcome) {
    case 'restored':
      showDialog(
        'Data restored',
        'Your previous data was set aside, not deleted, and is listed under Privacy & data.',
      );
      return;
    // The switch succeeded, but the running app doesn't show the data yet, so this must not read
    // like a failure.
    case 'restored-unloaded':
      showDialog(
        'Data restored',
        'Close and reopen Velno to see it. Your previous data was set aside, not deleted.',
      );
      return;
    case 'unreadable':
      showDialog(
        "This data can't be opened",
        `It can't be read with this device's key. ${UNCHANGED.copy}`,
      );
      return;
    default:
      showDialog("Couldn't restore", `${UNCHANGED.copy} ${LATER}`);
  }
}

/**
 * The caller brings the closing words, as the same errors can come from a copy or from a file.
 * With UNCHANGED.file, 'too-large' ends in "Nothing was changed. Your current data is as it was."
 */
export function reportPrepareError(error: PrepareError, nothingChanged: string): void {
  switch (error) {
    case 'unreadable':
      showDialog(
        "This data can't be opened",
        `Only data encrypted on this device, with its current key, can be merged. ${nothingChanged}`,
      );
      return;
    case 'not-a-store':
      showDialog(
        "This isn't Velno data",
        `The file opened, but it doesn't hold Velno data. ${nothingChanged}`,
      );
      return;
    case 'too-large':
      showDialog(
        'This file is too large',
        `It is larger than any Velno data file. ${nothingChanged}`,
      );
      return;
    default:
      showDialog("Couldn't open this data", `${nothingChanged} ${LATER}`);
  }
}

export function reportUndo(outcome: RestoreOutcome): void {
  switch (outcome) {
    case 'restored':
      showDialog(
        'Merge undone',
        'Your data is back as it was before the merge. The merged data was set aside, not deleted.',
      );
      return;
    case 'restored-unloaded':
      showDialog(
        'Merge undone',
        'Close and reopen Velno to see your data as it was. The merged data was set aside, not deleted.',
      );
      return;
    // 'unreadable' lands here too. The text points to the saved copy, because the offer to undo is
    // used up by the first attempt.
    default:
      showDialog(
        "Couldn't undo the merge",
        'Nothing was changed. The copy from before the merge is listed under Privacy & data, ready to restore.',
      );
  }
}
