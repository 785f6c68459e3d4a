import { create } from 'zustand';
import type { DataDeletionScope, DeletionConfirmation } from '@/domain/deletion/confirmation';
import { deletionOptions } from '@/domain/deletion/deletion-hub';
import { sentence } from '@/domain/text/phrases';
import { deleteData, type DeletionResult } from '@/services/deletion/delete-data';
import { holdExports, isExporting } from '@/services/exports/export-folder';
import { showDialog } from '@/ui/feedback/dialog';
import { hideToast } from '@/ui/feedback/toast';
import { settleUndo } from '@/ui/feedback/undo';
import { dayTime } from '@/ui/format/dates';
import { saveTypedEntries } from '@/ui/forms/typed-entries';
import { holdData } from '../merging/hold-data';
import { DELETION_WEB_PAGE } from './use-deletion-hub';

/** A deletion goes on when the user leaves its screen, and the last one closes all screens. */
export const useDeletion = create<{
  readonly busy: DataDeletionScope | null;
  /** Of the last deletion of one kind of data, until the user has seen it. */
  readonly last: DeletionConfirmation | null;
}>(() => ({ busy: null, last: null }));

export function receiptText({
  deletedAt,
  id,
  logged,
  removed,
  scope,
}: DeletionConfirmation): string {
  const { done } = deletionOptions(DELETION_WEB_PAGE)[scope];
  return [
    `${done} on ${dayTime(deletedAt)}.`,
    removed === 0 && 'There was nothing to delete.',
    logged
      ? `Receipt ${id}. Our deletion log keeps only this receipt, a one-way hash of your account id and the time.`
      : `Reference ${id}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

type Failure = Extract<DeletionResult, { ok: false }>;

function tellFailure(scope: DataDeletionScope, { isPartial, message, remedy }: Failure): void {
  // Otherwise the user would think that they still have them.
  const gone = isPartial && scope === 'account';
  const paragraphs = [
    sentence(message),
    gone && 'Your cloud backups are deleted. Everything else is still here.',
    !remedy && 'Check your connection and try again.',
  ];
  showDialog(
    isPartial ? 'Not everything was deleted' : 'Nothing was deleted',
    paragraphs.filter(Boolean).join('\n\n'),
  );
}

/** What takes photos along, which an export may still be reading. */
const WITH_PHOTOS: readonly DataDeletionScope[] = ['account', 'device_photos'];

/** Deletes what the user has confirmed, and tells what came of it. One at a time. */
export async function runDeletion(scope: DataDeletionScope): Promise<void> {
  if (useDeletion.getState().busy) return;
  if (WITH_PHOTOS.includes(scope) && isExporting()) {
    showDialog(
      'Nothing was deleted',
      'An export is still being made or shared. Wait until it is done, and open it before you delete anything.',
    );
    return;
  }
  useDeletion.setState({ busy: scope });
  const release = holdExports();
  // Nothing that is being typed or could be undone may bring back a part of what goes.
  saveTypedEntries();
  settleUndo();
  const result = await holdData(() => deleteData(scope));
  release();
  useDeletion.setState({ busy: null });
  if (!result.ok) {
    tellFailure(scope, result);
    return;
  }
  const { confirmation } = result;
  // Whatever it offers is about data that is gone.
  if (scope === 'account') hideToast();
  useDeletion.setState({ last: scope === 'account' ? null : confirmation });
  showDialog('Deleted', receiptText(confirmation));
}
