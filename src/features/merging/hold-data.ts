import { holdBackupLock } from '@/services/backup/backup-lock';
import { holdEntries } from '@/ui/forms/unsaved-entries';

/**
 * Runs what merges, replaces or deletes the user's data. Until it ends, also when its screen was
 * left, no sync changes the data, and no change of the time zone restarts the app.
 */
export async function holdData<Result>(run: () => Promise<Result>): Promise<Result> {
  const releases = [holdBackupLock(), holdEntries()];
  try {
    return await run();
  } finally {
    for (const release of releases) release();
  }
}
