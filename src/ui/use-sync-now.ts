import { useState } from 'react';
import { syncWithoutWaiting } from '@/services/calendars/calendar-settings';
import { syncAll, type SyncSummary } from '@/services/sync-all';

/** For lists that the user pulls down: `summary` says what the last time brought. */
export function useSyncNow() {
  const [syncing, setSyncing] = useState(false);
  const [summary, setSummary] = useState<SyncSummary>();

  async function run(): Promise<void> {
    setSyncing(true);
    try {
      setSummary(await syncAll(syncWithoutWaiting));
    } finally {
      setSyncing(false);
    }
  }

  return { syncing, summary, run };
}
