import { syncPublicProfile } from '@/services/availability/sync-profile';
import { retryPendingUnpublish } from '@/services/availability/withdraw-profile';
import { syncWithVaultInBackground } from '@/services/backup/vault-sync';
import { ensurePushChannels } from '@/services/calendars/push-channels';
import { installErrorReporting } from '@/services/error-reports/install';
import { reportHandled, reportHandledAs } from '@/services/error-reports/reporter';
import { refreshNotifications } from '@/services/notifications/delivery';
import { syncAll } from '@/services/sync-all';
import { ensureHydrated, saveNow, useStore } from '@/store/store';

/**
 * Keeps the app in step while nobody looks at it. Tells whether it succeeded; a source that fails
 * is no failure, as it says so itself. Off screen the phone stops all timers: nothing here may wait
 * for one, and a save that waits for a quiet moment would be lost.
 */
export async function runBackgroundSync(): Promise<boolean> {
  try {
    installErrorReporting();
    if (!(await ensureHydrated())) return false;
    if (!useStore.getState().session) {
      // Who hid their profile offline and then signed out was promised that it goes.
      await retryPendingUnpublish();
      return await saveNow();
    }
    await syncAll();
    await syncPublicProfile();
    await syncWithVaultInBackground();
    const detail = { task: 'ensurePushChannels' };
    await ensurePushChannels().catch(
      reportHandledAs('backgroundTask', { level: 'warning', detail }),
    );
    const [told] = await Promise.allSettled([refreshNotifications()]);
    // All is saved in any case.
    const isSaved = await saveNow();
    if (told.status === 'rejected') throw told.reason;
    return isSaved;
  } catch (error) {
    reportHandled(error, { area: 'backgroundTask', detail: { task: 'backgroundSync' } });
    return false;
  }
}
