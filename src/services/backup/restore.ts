import { withPassthroughPhotos } from '@/domain/backup/passthrough-photos';
import { blobCount } from '@/domain/backup/photo-plans';
import { parseRecoveryCode } from '@/domain/backup/recovery-code';
import { hasOwnSource } from '@/domain/calendar/connection/source-connections';
import { calendarKindOf } from '@/domain/calendar/providers/calendar-kinds';
import { mergeDataImport, withoutPaymentDetails } from '@/domain/data-export/data-import';
import { mergeSnapshots, type SnapshotMergeSummary } from '@/domain/merging/merge-snapshots';
import type { BackupSummary } from '@/domain/server/backup-vault';
import type { Snapshot } from '@/domain/values/snapshot';
import type { Bytes } from '@/platform/bytes';
import { backupStateOf } from '@/store/backup-state';
import { applyBackupMerge } from '@/store/merges/apply-merge';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { noteDataReplaced } from '../calendars/source-versions';
import { reportHandled } from '../error-reports/reporter';
import { api } from '../server/api';
import type { BackupError } from './backup-errors';
import { joinOtherPhones } from './backup-setup';
import { includePhotosToo, keepBackupPassthrough } from './merge-news';
import {
  missingPhotoCount,
  rehomeHeldCarriedPhotos,
  restoreBackupPhotos,
  type RestoredPhotos,
} from './photo-downloads';
import { isCodeOfOwn, loadRecoverySecret } from './recovery-secret';
import { deriveBackupKeys, type BackupKeys } from './sealing';
import {
  backupSettings,
  contentsOf,
  decodePayload,
  isOwnVault,
  listVault,
  setCloudBackup,
  vaultFailure,
  type BackupContents,
} from './vault';

export type Restored = RestoredPhotos & {
  /** Whether syncs go on fetching the photos that failed. */
  readonly isFetchedLater: boolean;
  /** Whether this phone has taken the place of another, and reads no calendar yet. */
  readonly needsCalendar: boolean;
};

/** What a backup would bring. */
export type RestorePreview = {
  readonly backup: BackupSummary;
  readonly summary: SnapshotMergeSummary;
  /** Values that can't be read and will be set aside. */
  readonly quarantined: number;
  /** The photos in the backup. */
  readonly photos: number;
  /** Those of them that are missing on this phone. */
  readonly missingPhotos: number;
  /** Whether this phone has records of its own, and then backs them up under a typed code. */
  readonly sharesOwnRecords: boolean;
  /** Merges the backup into the data as it then is. */
  apply(): Promise<Restored>;
};

/** The secret of a typed code, or else this phone's own. */
async function resolveSecret(
  typedCode: string | undefined,
): Promise<{ readonly ok: true; readonly secret: Bytes } | BackupError> {
  if (typedCode === undefined) {
    const secret = await loadRecoverySecret();
    return secret ? { ok: true, secret } : { ok: false, error: 'no_secret' };
  }
  const read = parseRecoveryCode(typedCode);
  return read.ok ? read : { ok: false, error: 'invalid_code', reason: read.error };
}

/** The vault's backups, newest first: of this phone's own code, or of a typed one. */
export async function listBackups(
  typedCode?: string,
): Promise<{ readonly ok: true; readonly backups: readonly BackupSummary[] } | BackupError> {
  const resolved = await resolveSecret(typedCode);
  if (!resolved.ok) return resolved;
  const { vaultToken } = await deriveBackupKeys(resolved.secret);
  return listVault(vaultToken, 'download');
}

export async function prepareRestore(
  backupId: string,
  typedCode?: string,
): Promise<{ readonly ok: true; readonly preview: RestorePreview } | BackupError> {
  const resolved = await resolveSecret(typedCode);
  if (!resolved.ok) return resolved;
  const { secret } = resolved;
  const keys = await deriveBackupKeys(secret);

  let reply: Awaited<ReturnType<typeof api.downloadBackup>>;
  try {
    reply = await api.downloadBackup(keys.vaultToken, backupId);
  } catch (error) {
    return vaultFailure(error, keys.vaultToken, 'download');
  }
  const decoded = await decodePayload(keys.key, reply.ciphertext);
  if (!decoded.ok) return decoded;
  const contents = await contentsOf(decoded.payload);
  const typedSecret = typedCode === undefined ? undefined : secret;
  const { adopted, isOwn } = await originOf(keys, typedSecret);
  const { state, summary } = withBackup(backupStateOf(useStore.getState()), contents.state, isOwn);
  const { photos = [] } = contents.passthrough;
  const preview: RestorePreview = {
    backup: reply.backup,
    summary,
    quarantined: contents.issues.length,
    photos: blobCount(photos),
    missingPhotos: await missingPhotoCount(photos, state),
    sharesOwnRecords: adopted !== undefined && hasOwnRecords(),
    apply: () => applyRestore(contents, keys, typedSecret),
  };
  return { ok: true, preview };
}

/** Whether this phone goes on with a typed code: one that has a good code of its own keeps that. */
async function isTakenOver(typedSecret: Bytes): Promise<boolean> {
  const { codeChanged, enabled, lastBackupAt } = backupSettings();
  // The code is stored before the settings are: the app may have been ended in between.
  if (await isCodeOfOwn(typedSecret)) return !enabled && !lastBackupAt;
  return codeChanged === true || (await loadRecoverySecret()) === null;
}

function hasOwnRecords(): boolean {
  const { assignments, receipts, shifts } = useStore.getState();
  const own = shifts.filter(({ source }) => !calendarKindOf(source)?.isSample);
  return [assignments, receipts, own].some(({ length }) => length > 0);
}

/** A typed code if this phone takes it over, and whether the phone backs up under it from then on. */
async function originOf(keys: BackupKeys, typedSecret: Bytes | undefined) {
  const adopted = typedSecret && (await isTakenOver(typedSecret)) ? typedSecret : undefined;
  return { adopted, isOwn: adopted !== undefined || (await isOwnVault(keys.vaultToken)) };
}

/** Behind any code but the phone's own may be the data of somebody else. */
function withBackup(own: Snapshot, state: Snapshot, isOwn: boolean) {
  return isOwn ? mergeSnapshots(own, state) : mergeDataImport(own, { state });
}

async function applyRestore(
  { includesPhotos, issues, passthrough, state }: BackupContents,
  keys: BackupKeys,
  typedSecret: Bytes | undefined,
): Promise<Restored> {
  const isWanted = sessionTest();
  const { adopted, isOwn } = await originOf(keys, typedSecret);

  if (!isWanted()) throw new Error('You signed out before the backup was restored.');
  applyBackupMerge((current) => withBackup(current, state, isOwn).state, { issues });
  // The places of photos in another vault would mean nothing to the backups of this phone.
  keepBackupPassthrough(
    isOwn ? passthrough : withoutPaymentDetails(withPassthroughPhotos(passthrough, [])),
  );
  noteDataReplaced();
  const photos = passthrough.photos ?? [];
  if (adopted) {
    await joinOtherPhones(adopted);
    // This phone takes the place of one that backed up by itself, with photos or without.
    setCloudBackup({ autoSync: true });
    if (includesPhotos) includePhotosToo();
  }
  useStore.getState().setDeletedPhotoKeys([]);
  const { calendar, cloudBackup } = useStore.getState();
  const { autoSync = false, enabled } = cloudBackup;
  const outcome = {
    isFetchedLater: isOwn && enabled && autoSync,
    needsCalendar: adopted !== undefined && !hasOwnSource(calendar),
  };
  try {
    const merged = backupStateOf(useStore.getState());
    const restored = await restoreBackupPhotos(keys, photos, merged, isWanted);
    await rehomeHeldCarriedPhotos();
    return { ...restored, ...outcome };
  } catch (error) {
    const detail = { event: 'photos', operation: 'restore' };
    reportHandled(error, { area: 'backup', level: 'warning', detail });
    return { restored: 0, failed: blobCount(photos), ...outcome };
  }
}
