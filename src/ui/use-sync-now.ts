import { useState } from 'react';
import type { SyncSummary } from '@/services/sync-all';

/** For lists that the user pulls down: `summary` says what the last time brought. */
export function useSyncNow() {
  const [syncing, setSyncing] = useState(false);
  const [summary, setSummary] = useState<SyncSummary>();

  async function run(): Promise<void> {
    setSyncing(true);
    try {
      const { syncWithoutWaiting } = await import('@/services/calendars/calendar-settings');
      const { syncAll } = await import('@/services/sync-all');
      setSummary(await syncAll(syncWithoutWaiting));
    } finally {
      setSyncing(false);
    }
  }

  return { syncing, summary, run };
}
