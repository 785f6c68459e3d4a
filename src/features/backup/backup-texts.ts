import { isNewCodeUnsaved } from '@/domain/backup/code-rotation';
import { needsAppUpdate } from '@/domain/backup/format-version';
import { unreadRecordCount } from '@/domain/backup/passthrough';
import { isBeyondSyncHorizon } from '@/domain/merging/sync-deletions';
import type { CloudBackupSettings } from '@/domain/records/cloud-backup-settings';
import { plural, sentence } from '@/domain/text/phrases';
import { nowIso } from '@/platform/clock';
import type { BackupResult } from '@/services/backup/back-up';
import type { Restored } from '@/services/backup/restore';
import type { SyncResult } from '@/services/backup/vault-sync';
import { relative } from '@/ui/format/dates';
import type { StoredCode } from './use-backup-steps';

const KB = 1024;
const MB = KB * KB;

/** "1 KB", "4.2 MB" */
export function backupSize(bytes: number): string {
  return bytes < MB ? `${Math.max(1, Math.round(bytes / KB))} KB` : `${(bytes / MB).toFixed(1)} MB`;
}

/** For a vault that could be asked, and holds nothing. */
export const NO_BACKUPS = 'There are no backups for this recovery code.';

/** The check letter doesn't notice two groups of a code that have changed places. */
export const NO_BACKUPS_OF_TYPED_CODE = `${NO_BACKUPS} Check the code against your copy.`;

export const BACKUPS_FAILING = 'Backups are failing';

/** What keeps backups from being made by themselves, or the user from opening them. */
export function backupObstacle(
  settings: CloudBackupSettings,
  { isSetUp, rotation }: Pick<StoredCode, 'isSetUp' | 'rotation'>,
): string | false {
  const { autoSync, codeChanged, failureStreak, lastSyncAt } = settings;
  return (
    (codeChanged && 'Recovery code changed on another device') ||
    (isSetUp === false && 'No recovery code on this phone') ||
    (needsAppUpdate(settings) && 'Update Velno to back up') ||
    (failureStreak && BACKUPS_FAILING) ||
    (!autoSync && 'New records wait for “Back up now”') ||
    (isBeyondSyncHorizon(lastSyncAt, nowIso()) && 'Sync paused') ||
    (isNewCodeUnsaved(rotation) && UNSAVED_CODE.title)
  );
}

const photosMissing = (count: number) =>
  `${plural(count, 'photo')} ${count === 1 ? 'isn’t' : 'aren’t'} backed up yet`;

/** Says that newer or damaged records have come from elsewhere; undefined without any. */
export function recordsNotShown({ passthrough }: CloudBackupSettings): string | undefined {
  const count = unreadRecordCount(passthrough);
  return count > 0 ? `${plural(count, 'record')} can’t be shown on this phone` : undefined;
}

/** How the backup stands, in a line of the settings. */
export function backupStatus(
  settings: CloudBackupSettings,
  stored: Pick<StoredCode, 'isSetUp' | 'rotation'>,
): string {
  const { enabled, failedPhotos, failureStreak, lastBackupAt } = settings;
  if (!enabled) return 'Off · end-to-end encrypted when on';
  const obstacle = backupObstacle(settings, stored);
  if (lastBackupAt) {
    const photos = failedPhotos && photosMissing(failedPhotos);
    const standing = obstacle || photos || recordsNotShown(settings) || 'End-to-end encrypted';
    return `${standing} · last backup ${relative(lastBackupAt)}`;
  }
  if (failureStreak) return 'First backup failed · tap to retry';
  return obstacle ? `${obstacle} · not backed up yet` : 'Not backed up yet · tap to back up';
}

/** For a new code that nobody has written down yet. */
export const UNSAVED_CODE = {
  title: 'Save your new recovery code',
  body: 'Your old code works until you confirm that you saved the new one.',
} as const;

/** For one that took the place of the old code before anybody had written it down. */
export const UNSAVED_CODE_IN_USE = {
  title: UNSAVED_CODE.title,
  body: 'Your code was changed. Confirm you saved the new one; it’s the only way to restore on a new phone.',
} as const;

export const UPDATE_TEXT =
  'Your backups include data from a newer version of Velno. Update the app to sync; until then this phone won’t upload over them. Nothing on this phone was deleted.';

/** What came of the sync that begins when syncs are switched on. Empty when it says nothing new. */
export function syncNote(result: SyncResult | null): string {
  if (result?.status === 'failed') {
    return `Sync is on, but the first sync failed: ${sentence(result.message)} It retries when you next open Velno.`;
  }
  if (result?.status !== 'synced') return '';
  return result.pulled > 0
    ? `Merged ${plural(result.pulled, 'backup')} from your other devices.`
    : 'Everything is up to date.';
}

/** What came of a sync that the user asked for after a year without any. */
export function syncAnywayNote(result: SyncResult): string {
  if (result.status === 'synced') return syncNote(result);
  if (result.status === 'failed') return `Sync failed: ${result.message}`;
  if (result.reason === 'update_required') return UPDATE_TEXT;
  return result.reason === 'code_changed'
    ? 'Your recovery code was changed on another device. Enter the new code to sync again.'
    : 'Sync couldn’t run right now. Try again in a moment.';
}

type Photos = Extract<BackupResult, { ok: true }>['photos'];

/** What became of the photos of a backup, to follow what became of the records. */
export function photoNote(photos: Photos): string {
  if (!photos) return '';
  if ('error' in photos) {
    return ` Photos couldn’t be backed up this time (${photos.error}); the records are saved.`;
  }
  const { failed, listed, overQuota, tooLarge, waiting } = photos.summary;
  const included = ` ${plural(listed, 'photo')} included.`;
  const leftOut = tooLarge + overQuota + waiting + failed;
  if (leftOut === 0) return included;
  const reason =
    overQuota + waiting > 0
      ? 'the 200 MB photo limit is reached'
      : tooLarge > 0
        ? 'some are over 8 MB'
        : 'some uploads failed';
  return `${included} ${leftOut} left out because ${reason}; they stay on this phone.`;
}

export function restoredText({
  failed,
  isFetchedLater,
  isPhoneFull,
  needsCalendar,
  restored,
}: Restored): string {
  return [
    'The backup was merged into this device. Records edited more recently on this device kept their changes.',
    restored > 0 && `${plural(restored, 'photo')} restored.`,
    failed > 0 &&
      (isPhoneFull
        ? `${plural(failed, 'photo')} didn’t fit: your phone’s storage is full.`
        : `${plural(failed, 'photo')} couldn’t be downloaded or failed the integrity check.`),
    failed > 0 &&
      (isFetchedLater
        ? 'Velno fetches what is missing by itself, with the next syncs on Wi-Fi.'
        : 'Restore again to fetch them.'),
    needsCalendar &&
      'Calendars and alerts don’t come with a backup: connect and allow them in Settings.',
  ]
    .filter(Boolean)
    .join(' ');
}
