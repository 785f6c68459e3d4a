import {
  shouldRunBackgroundSync,
  type BackgroundSyncObstacle,
} from '@/domain/backup/background-sync-gate';
import { isRotationUnfinished } from '@/domain/backup/code-rotation';
import { nextBackupFailureStreak, type BackupRunResult } from '@/domain/backup/failure-streak';
import { needsAppUpdate } from '@/domain/backup/format-version';
import { MINUTE_MS } from '@/domain/dates/durations';
import {
  isBeyondSyncHorizon,
  pruneSyncDeletions,
  storedSyncDeletions,
} from '@/domain/merging/sync-deletions';
import { isSame } from '@/domain/values/is-same';
import { messageOf } from '@/domain/values/message-of';
import { clock, nowIso } from '@/platform/clock';
import { backupFingerprint, backupStateOf } from '@/store/backup-state';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { reportHandled } from '../error-reports/reporter';
import { networkState } from '../network-kind';
import { refreshNotificationsAfter } from '../notifications/delivery';
import {
  arePhotosWaiting,
  backUpForNewCode,
  backUpTo,
  rememberSeen,
  retryFailedPhotos,
  uploadStateOf,
} from './back-up';
import { describeBackupError, type BackupError, type NoBackups } from './backup-errors';
import { isBackupLocked } from './backup-lock';
import { finishSwitch } from './change-code';
import { mergeNews } from './merge-news';
import {
  rehomeHeldCarriedPhotos,
  restoreBackupPhotos,
  restorePromotedPhotos,
} from './photo-downloads';
import { loadRecoverySecret, loadRotationRecord } from './recovery-secret';
import { listBackups, prepareRestore, type RestorePreview } from './restore';
import { deriveBackupKeys, type BackupKeys } from './sealing';
import {
  backupSettings,
  isOwnVault,
  listVault,
  pullUnseen,
  setCloudBackup,
  vaultFailure,
  type VaultNews,
} from './vault';

type SkipReason =
  | 'off'
  | 'code_changed'
  | 'busy'
  | 'recent'
  | 'stale'
  | 'no_secret'
  | 'update_required';

export type SyncResult =
  | {
      readonly status: 'synced';
      /** Backups of other phones that were merged. */
      readonly pulled: number;
      readonly unreadable: number;
      readonly uploaded: boolean;
    }
  | { readonly status: 'failed'; readonly message: string }
  | { readonly status: 'skipped'; readonly reason: SkipReason };

type SyncOptions = {
  /** Also when the last sync was a moment ago. */
  readonly force?: boolean;
  /** Also when deletions of over a year ago may be unknown here. */
  readonly acceptStale?: boolean;
};

const MIN_INTERVAL_MS = 15 * MINUTE_MS;

let isRunning = false;
let lastAttempt = Number.NEGATIVE_INFINITY;

const skipped = (reason: SkipReason): SyncResult => ({ status: 'skipped', reason });

/** Keeps this phone in step with those that share its recovery code. Never rejects. */
export async function syncWithVault(options: SyncOptions = {}): Promise<SyncResult> {
  const { autoSync, codeChanged, enabled } = backupSettings();
  if (!enabled || !autoSync) return skipped('off');
  if (codeChanged) return skipped('code_changed');
  if (isRunning || isBackupLocked()) return skipped('busy');
  const now = clock.now().getTime();
  // Either way: the phone's date may have lain in the future then.
  if (!options.force && Math.abs(now - lastAttempt) < MIN_INTERVAL_MS) return skipped('recent');

  const isWanted = sessionTest();
  isRunning = true;
  lastAttempt = now;
  let result: SyncResult;
  try {
    result = (await finishSwitch()) ? await sync(options) : skipped('busy');
  } catch (error) {
    reportHandled(error, { area: 'backup', detail: { event: 'sync' } });
    result = { status: 'failed', message: messageOf(error) };
  } finally {
    isRunning = false;
  }
  const outcome = await outcomeOf(result);
  if (isWanted()) recordOutcome(outcome);
  return result;
}

async function sync({ acceptStale = false }: SyncOptions): Promise<SyncResult> {
  if (!acceptStale && isBeyondSyncHorizon(backupSettings().lastSyncAt, nowIso())) {
    return skipped('stale');
  }
  const secret = await loadRecoverySecret();
  if (!secret) return skipped('no_secret');
  const keys = await deriveBackupKeys(secret);

  const vault = await listVault(keys.vaultToken, 'sync');
  if (!vault.ok) return resultOf(vault);
  // Another phone may have had all backups deleted, and that of this one with them.
  const seenIds = backupSettings().syncedBackupIds ?? [];
  const isBackedUp = vault.backups.some(({ id }) => seenIds.includes(id));
  let news: Awaited<ReturnType<typeof pullUnseen>>;
  try {
    news = await pullUnseen(keys, vault.backups);
  } catch (error) {
    return resultOf(await vaultFailure(error, keys.vaultToken, 'sync'));
  }
  const isOwn = await isOwnVault(keys.vaultToken);
  // Whoever holds the lock shows what a merge would bring. It may have been taken only now.
  if (!isOwn || isBackupLocked()) return skipped('busy');
  mergeNews(news);
  rememberSeen(news.ids);
  pruneDeletions();
  await fetchPhotos(keys, news);
  if (needsAppUpdate(backupSettings())) return skipped('update_required');

  const fingerprint = await backupFingerprint(uploadStateOf(useStore.getState()));
  const isChanged = !isBackedUp || fingerprint !== backupSettings().lastSyncFingerprint;
  const arrived = isChanged ? null : await retryFailedPhotos(keys);
  const uploaded = isChanged || arrived !== null;
  let isWhole = true;
  if (uploaded) {
    const result = await backUpTo(keys, { uploaded: arrived ?? undefined });
    if (!result.ok) return resultOf(result);
    isWhole = (await backUpForNewCode()) && !arePhotosWaiting(result.photos);
  }
  // What the phone has backed up elsewhere says nothing of the vault that it uses by now.
  if (!(await isOwnVault(keys.vaultToken))) return skipped('busy');
  setCloudBackup({
    lastSyncAt: nowIso(),
    // Without it, the next sync makes a backup: photos may wait for the room that this brings.
    lastSyncFingerprint: isWhole ? fingerprint : undefined,
  });
  return { status: 'synced', pulled: news.taken, unreadable: news.unreadable, uploaded };
}

function resultOf(failure: BackupError): SyncResult {
  if (failure.error === 'code_changed') return skipped('code_changed');
  if (failure.error === 'newer_format') return skipped('update_required');
  return { status: 'failed', message: describeBackupError(failure) };
}

function pruneDeletions(): void {
  const known = storedSyncDeletions(useStore.getState());
  const syncDeletions = pruneSyncDeletions(known, nowIso());
  if (!isSame(known, syncDeletions)) setCloudBackup({ syncDeletions });
}

/** The records are there already, so a photo that fails is no failure of the sync. */
async function fetchPhotos(keys: BackupKeys, { passthrough }: VaultNews): Promise<void> {
  try {
    const state = backupStateOf(useStore.getState());
    await restoreBackupPhotos(keys, passthrough.photos ?? [], state);
    await restorePromotedPhotos(keys);
    await rehomeHeldCarriedPhotos(() => !isBackupLocked());
  } catch (error) {
    const detail = { event: 'photos', operation: 'restore' };
    reportHandled(error, { area: 'backup', level: 'warning', detail });
  }
}

const OUTCOMES = { synced: 'succeeded', failed: 'failed', skipped: 'skipped' } as const;

/** That the phone is offline is no fault of the backup, and nothing to alert the user about. */
async function outcomeOf({ status }: SyncResult): Promise<BackupRunResult> {
  const isOffline = status === 'failed' && (await networkState.kind()) === 'offline';
  return isOffline ? 'skipped' : OUTCOMES[status];
}

function recordOutcome(outcome: BackupRunResult): void {
  const streak = backupSettings().failureStreak ?? null;
  const failureStreak = nextBackupFailureStreak(streak, outcome, nowIso());
  if (failureStreak !== streak) setCloudBackup({ failureStreak });
  if (failureStreak && !streak) refreshNotificationsAfter('backupFailureStreak', 'warning');
}

/** Switches automatic sync. Switched on, it begins with one, whose result this gives. */
export async function setAutoSync(isOn: boolean): Promise<SyncResult | null> {
  setCloudBackup({ autoSync: isOn });
  return isOn ? syncWithVault({ force: true }) : null;
}

/** What a phone does that nobody looks at. Never rejects. */
export async function syncWithVaultInBackground(): Promise<
  SyncResult | { readonly status: 'gated'; readonly reason: BackgroundSyncObstacle }
> {
  const now = nowIso();
  // What can't be read may be a change of the code that is under way.
  const rotationUnfinished = await loadRotationRecord().then(isRotationUnfinished, () => true);
  const network = await networkState.kind();
  const input = { ...backupSettings(), rotationUnfinished, busy: isBackupLocked(), network };
  const gate = shouldRunBackgroundSync(input, now);
  if (!gate.run) return { status: 'gated', reason: gate.reason };
  // Noted first: one that fails counts as well.
  setCloudBackup({ lastBackgroundSyncAt: now });
  return syncWithVault();
}

/** What the newest backup of this phone's own vault would bring. */
export async function previewNewestBackup(): Promise<
  { readonly ok: true; readonly preview: RestorePreview } | BackupError | NoBackups
> {
  const vault = await listBackups();
  if (!vault.ok) return vault;
  const [newest] = vault.backups;
  return newest ? prepareRestore(newest.id) : { ok: false, error: 'no_backups' };
}

/** Syncs although deletions of over a year ago may be unknown here. */
export async function syncAnyway(): Promise<SyncResult> {
  return syncWithVault({ force: true, acceptStale: true });
}

/** For screens: whether syncs wait for the user after a year without any, and what can be done. */
export function useStaleSync() {
  const stale = useStore(
    ({ cloudBackup: { autoSync, enabled, lastSyncAt } }) =>
      enabled && autoSync === true && isBeyondSyncHorizon(lastSyncAt, nowIso()),
  );
  return { stale, previewNewestBackup, syncAnyway };
}
