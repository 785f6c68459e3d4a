import type { BackupSummary } from '../server/backup-vault';
import { compareText } from '../text/compare-text';

const SYNC_SEEN_BACKUPS_KEPT = 12;

/** The listed backups that this phone has neither merged nor made, oldest first. */
export function unseenBackups(
  listed: readonly BackupSummary[],
  seenIds: readonly string[],
): BackupSummary[] {
  return listed
    .filter(({ id }) => !seenIds.includes(id))
    .sort((a, b) => compareText(a.createdAt, b.createdAt));
}

/** The ids of seen backups with these as the newest. The vault keeps fewer than are remembered. */
export function rememberBackups(seenIds: readonly string[], newIds: readonly string[]): string[] {
  const others = seenIds.filter((id) => !newIds.includes(id));
  return [...others, ...newIds].slice(-SYNC_SEEN_BACKUPS_KEPT);
}
