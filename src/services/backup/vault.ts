import {
  readBackupPayload,
  readBackupPayloadState,
  type BackupPayload,
} from '@/domain/backup/backup-payload';
import { newerVaultFormat, vaultWriteGate } from '@/domain/backup/format-version';
import { EMPTY_PASSTHROUGH, joinPassthrough } from '@/domain/backup/passthrough';
import { withPassthroughPhotos } from '@/domain/backup/passthrough-photos';
import { unseenBackups } from '@/domain/backup/seen-backups';
import { isBeyondSyncHorizon } from '@/domain/merging/sync-deletions';
import { syncMergeSnapshots } from '@/domain/merging/sync-merge';
import type {
  BackupPassthrough,
  CloudBackupSettings,
} from '@/domain/records/cloud-backup-settings';
import type { BackupSummary } from '@/domain/server/backup-vault';
import type { PersistedStateIssue } from '@/domain/storage/quarantine';
import { messageOf } from '@/domain/values/message-of';
import type { Snapshot } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import type { Bytes } from '@/platform/bytes';
import { nowIso } from '@/platform/clock';
import { idle } from '@/platform/idle';
import { backupStateOf } from '@/store/backup-state';
import { useStore } from '@/store/store';
import { reportHandled } from '../error-reports/reporter';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import type { BackupError } from './backup-errors';
import { fromBase64, withOwnRecords } from './in-steps';
import { rehomeBackupPhotos } from './photo-downloads';
import { loadRecoverySecret } from './recovery-secret';
import { deriveBackupKeys, openBackup, type BackupKeys } from './sealing';

/** How this phone backs up, as it is now: uploads and syncs change it while others wait. */
export const backupSettings = (): CloudBackupSettings => useStore.getState().cloudBackup;

export const setCloudBackup = (change: Partial<CloudBackupSettings>): void =>
  useStore.getState().setCloudBackup(change);

/** A vault that is closed for good, because its recovery code was changed. */
export function isVaultRetired(error: unknown): boolean {
  return error instanceof ApiError && error.code === 'vault_retired';
}

/** Deletes what is in a vault. False when it was closed before, which left nothing in it. */
export async function deleteVault(
  vaultToken: string,
  options: { readonly retire: boolean },
): Promise<boolean> {
  try {
    await api.deleteBackups(vaultToken, options);
    return true;
  } catch (error) {
    if (isVaultRetired(error)) return false;
    throw error;
  }
}

/** The vault of the code that this phone has now, if it has one. */
export async function ownVaultToken(): Promise<string | undefined> {
  const secret = await loadRecoverySecret();
  return secret ? (await deriveBackupKeys(secret)).vaultToken : undefined;
}

export async function isOwnVault(vaultToken: string): Promise<boolean> {
  return (await ownVaultToken()) === vaultToken;
}

/** Tells what a failed request of a vault means, and notes when this phone's code was replaced. */
export async function vaultFailure(
  error: unknown,
  vaultToken: string,
  event: 'upload' | 'download' | 'sync',
): Promise<BackupError> {
  const isRetired = isVaultRetired(error);
  reportHandled(error, { area: 'backup', level: isRetired ? 'info' : 'error', detail: { event } });
  if (!isRetired) return { ok: false, error: 'request_failed', message: messageOf(error) };
  // The code may have been changed here while the request was under way.
  if (await isOwnVault(vaultToken)) setCloudBackup({ codeChanged: true });
  return { ok: false, error: 'code_changed' };
}

type Listed = { readonly ok: true; readonly backups: readonly BackupSummary[] } | BackupError;

/** Notes whether a newer version of the app writes into this phone's own vault. */
async function noteVaultFormat(
  backups: readonly BackupSummary[],
  vaultToken: string,
): Promise<void> {
  const newerFormatSeen = newerVaultFormat(backups);
  const isNews = newerFormatSeen !== (backupSettings().newerFormatSeen ?? null);
  if (isNews && (await isOwnVault(vaultToken))) setCloudBackup({ newerFormatSeen });
}

/** The backups in a vault, newest first. Of this phone's own, notes their format. */
export async function listVault(vaultToken: string, event: 'download' | 'sync'): Promise<Listed> {
  try {
    const { backups } = await api.listBackups(vaultToken);
    await noteVaultFormat(backups, vaultToken);
    return { ok: true, backups };
  } catch (error) {
    return vaultFailure(error, vaultToken, event);
  }
}

/** `listVault` for who is about to write into it. */
export async function checkVaultWritable(vaultToken: string): Promise<Listed> {
  const listed = await listVault(vaultToken, 'sync');
  if (!listed.ok || vaultWriteGate(listed.backups).ok) return listed;
  return { ok: false, error: 'newer_format' };
}

/** Whether this phone may write into the vault of its own code. */
export async function ownVaultWritable(): Promise<Listed> {
  const vaultToken = await ownVaultToken();
  return vaultToken ? checkVaultWritable(vaultToken) : { ok: false, error: 'no_secret' };
}

type DecodedPayload =
  | { readonly ok: true; readonly payload: BackupPayload }
  | { readonly ok: false; readonly error: 'unreadable' | 'wrong_code' | 'newer_format' };

/** Opens a downloaded backup. */
export async function decodePayload(key: Bytes, ciphertext: string): Promise<DecodedPayload> {
  const sealed = await fromBase64(ciphertext);
  if (!sealed) return { ok: false, error: 'unreadable' };
  const text = await openBackup(key, sealed);
  if (text === null) {
    const detail = { event: 'decrypt' };
    const error = new Error('Backup could not be decrypted');
    reportHandled(error, { area: 'backup', level: 'warning', detail });
    return { ok: false, error: 'wrong_code' };
  }
  try {
    const read = readBackupPayload(JSON.parse(text));
    if (read.ok) return read;
    return { ok: false, error: read.error === 'newer_format' ? read.error : 'unreadable' };
  } catch {
    // The parser's message would quote the backup.
    const detail = { event: 'restore', operation: 'readPayload' };
    reportHandled(new Error('Backup is not JSON'), { area: 'backup', detail });
    return { ok: false, error: 'unreadable' };
  }
}

/** What a backup brings, with the addresses of its photos on this phone. */
export type BackupContents = {
  readonly state: Snapshot;
  readonly issues: readonly PersistedStateIssue[];
  /**
   * What this version can't read, and where all photos of the backup lie: until this phone has
   * fetched them, its own backups have to list them, or the server deletes them.
   */
  readonly passthrough: BackupPassthrough;
  /** Whether photos belong in it, also when there were none yet. */
  readonly includesPhotos: boolean;
};

export async function contentsOf(
  payload: Parameters<typeof readBackupPayloadState>[0],
): Promise<BackupContents> {
  const { photos } = payload;
  await idle.next();
  const { issues, passthrough, state } = readBackupPayloadState(payload);
  const own = backupStateOf(useStore.getState());
  return {
    state: await withOwnRecords(await rehomeBackupPhotos(state, photos ?? []), own),
    issues,
    passthrough: withPassthroughPhotos(passthrough, photos ?? []),
    includesPhotos: photos !== undefined,
  };
}

/** What other phones have put into a vault, as one. */
export type VaultNews = BackupContents & {
  /** The backups that were looked at, and how many of them there was something to take from. */
  readonly ids: readonly string[];
  readonly taken: number;
  readonly unreadable: number;
};

const NO_NEWS: VaultNews = {
  state: {},
  issues: [],
  passthrough: EMPTY_PASSTHROUGH,
  includesPhotos: false,
  ids: [],
  taken: 0,
  unreadable: 0,
};

/**
 * Reads the backups of a vault that this phone has neither made nor merged. Damaged ones are left
 * out, and are tried again the next time. Of one from over a year ago, a phone in step takes
 * nothing: it has forgotten what was deleted since, and all of that would be back. Rejects when a
 * request fails.
 */
export async function pullUnseen(
  { key, vaultToken }: BackupKeys,
  listed: readonly BackupSummary[],
): Promise<VaultNews & { readonly isNewer: boolean }> {
  let news = NO_NEWS;
  let isNewer = false;
  for (const { id } of unseenBackups(listed, backupSettings().syncedBackupIds ?? [])) {
    const { ciphertext } = await api.downloadBackup(vaultToken, id);
    const decoded = await decodePayload(key, ciphertext);
    if (!decoded.ok) {
      isNewer ||= decoded.error === 'newer_format';
      news = { ...news, unreadable: news.unreadable + 1 };
      continue;
    }
    if (isOutlived(decoded.payload.createdAt)) {
      news = { ...news, ids: [...news.ids, id] };
      continue;
    }
    const { includesPhotos, issues, passthrough, state } = await contentsOf(decoded.payload);
    news = {
      state: news.taken === 0 ? state : syncMergeSnapshots(news.state, state),
      issues: [...news.issues, ...issues],
      passthrough: joinPassthrough(news.passthrough, passthrough),
      includesPhotos: news.includesPhotos || includesPhotos,
      ids: [...news.ids, id],
      taken: news.taken + 1,
      unreadable: news.unreadable,
    };
  }
  return { ...news, isNewer };
}

/**
 * Whether this phone has synced since it could tell what was deleted after a backup. The time is the
 * one that is sealed into the backup: the server can list it under any other.
 */
function isOutlived(createdAt: Timestamp): boolean {
  const { lastSyncAt } = backupSettings();
  const now = nowIso();
  const isInStep = Boolean(lastSyncAt) && !isBeyondSyncHorizon(lastSyncAt, now);
  return isInStep && isBeyondSyncHorizon(createdAt, now);
}
