import type { BackupFailureStreak } from '../records/cloud-backup-settings';
import type { Timestamp } from '../values/timestamp';

/** How one sync with the vault ended. */
export type BackupRunResult = 'succeeded' | 'failed' | 'skipped';

type Streak = BackupFailureStreak | null;

/** The run of failures after one more sync. The very same one when that changes nothing. */
export function nextBackupFailureStreak(
  streak: Streak,
  result: BackupRunResult,
  now: Timestamp,
): Streak {
  if (result === 'succeeded') return null;
  return result === 'failed' ? (streak ?? { since: now, notified: false }) : streak;
}

/** The user is told of each run once. */
export function markBackupFailureNotified(streak: Streak): Streak {
  return !streak || streak.notified ? streak : { ...streak, notified: true };
}
