import { useStore } from '@/store/store';
import type { BackupError, NoBackups } from './backup-errors';
import type { RestorePreview } from './restore';

const NOT_YET = 'Not built yet';

export type SyncResult =
  | {
      readonly status: 'synced';
      /** Backups of other phones that were merged. */
      readonly pulled: number;
      readonly unreadable: number;
      readonly uploaded: boolean;
    }
  | { readonly status: 'failed'; readonly message: string }
  | {
      readonly status: 'skipped';
      readonly reason:
        | 'off'
        | 'code_changed'
        | 'busy'
        | 'recent'
        | 'stale'
        | 'no_secret'
        | 'update_required';
    };

/** Keeps this phone in step with those that share its recovery code. Never rejects. */
export async function syncWithVault(
  _options: { readonly force?: boolean; readonly acceptStale?: boolean } = {},
): Promise<SyncResult> {
  throw new Error(NOT_YET);
}

/** Switches automatic sync. Switched on, it begins with one, whose result this gives. */
export async function setAutoSync(_isOn: boolean): Promise<SyncResult | null> {
  throw new Error(NOT_YET);
}

/** What the newest backup of this phone's own vault would bring. */
export async function previewNewestBackup(): Promise<
  { readonly ok: true; readonly preview: RestorePreview } | BackupError | NoBackups
> {
  throw new Error(NOT_YET);
}

/** Syncs although deletions of over a year ago may be unknown here. */
export async function syncAnyway(): Promise<SyncResult> {
  return syncWithVault({ force: true, acceptStale: true });
}

/** For screens: whether syncs wait for the user after a year without any, and what can be done. */
export function useStaleSync() {
  const stale = useStore(() => false);
  return { stale, previewNewestBackup, syncAnyway };
}
