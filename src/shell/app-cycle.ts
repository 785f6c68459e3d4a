import { MINUTE_MS } from '@/domain/dates/durations';
import { renewLostAccount } from '@/features/settings/lost-account';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { beginProfileSync, watchPublicProfile } from '@/services/availability/sync-profile';
import { syncWithVault } from '@/services/backup/vault-sync';
import { renewPushChannels } from '@/services/calendars/push-channels';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { deleteOldPlainFiles } from '@/services/exports/export-folder';
import {
  refreshNotifications,
  refreshNotificationsAfter,
  syncNotificationBadge,
  watchLeaving,
  watchShiftReminders,
} from '@/services/notifications/delivery';
import { onNotificationTap } from '@/services/notifications/local-channel';
import {
  fileLeftBehindPhoto,
  processOcrQueue,
  watchOcrReconnect,
} from '@/services/receipts/waiting-photos';
import { syncAll, syncIfChanged } from '@/services/sync-all';
import { useStore } from '@/store/store';
import { registerBackgroundSync } from './background-tasks';
import { sweepPhotosLater } from './photo-sweep';

const FULL_SYNC_INTERVAL_MS = 5 * MINUTE_MS;

/** When the last full sync began. It outlasts a sign-out. */
let lastFullSync = 0;

const reportTask = (task: string) => reportHandledAs('backgroundTask', { detail: { task } });

/** What the server has refused to a phone that it didn't know is asked for again. */
async function renewAccount(): Promise<void> {
  if (!(await renewLostAccount())) return;
  void syncWithVault({ force: true });
  beginProfileSync();
}

/** Each time the app comes to the front: everything, or only what the server says has changed. */
function syncOnForeground(): void {
  void renewAccount();
  renewPushChannels();
  void syncWithVault();
  beginProfileSync();
  const now = clock.now().getTime();
  // Either way: the phone's date may have lain in the future then.
  if (Math.abs(now - lastFullSync) < FULL_SYNC_INTERVAL_MS) {
    syncIfChanged().catch(reportTask('foregroundSyncIfChanged'));
    const detail = { operation: 'foregroundQueue' };
    processOcrQueue().catch(reportHandledAs('ocr', { detail }));
    refreshNotificationsAfter('foregroundRefresh');
    return;
  }
  lastFullSync = now;
  syncAll()
    .catch(reportTask('foregroundSync'))
    .then(() => refreshNotificationsAfter('foregroundRefresh'));
}

/** Keeps the number on the app's icon that of the unread notifications. */
function watchInbox(): () => void {
  return useStore.subscribe((state, previous) => {
    if (state.notificationInbox === previous.notificationInbox) return;
    const detail = { operation: 'badge' };
    syncNotificationBadge().catch(reportHandledAs('notifications', { level: 'warning', detail }));
  });
}

/** A reminder enters the inbox once its time has come: only then can it be marked as read. */
function noteTapped(id: string): void {
  refreshNotifications()
    .then(() => useStore.getState().markNotificationsRead([id]))
    .catch(reportHandledAs('notifications', { detail: { operation: 'tap' } }));
}

/**
 * Keeps the data current, and opens what the user taps in an alert, until the returned function is
 * called.
 */
export function startAppCycle(open: (path: string) => void): () => void {
  syncOnForeground();
  registerBackgroundSync().catch(reportTask('register'));
  fileLeftBehindPhoto().catch(reportHandledAs('photos', { detail: { operation: 'leftBehind' } }));
  deleteOldPlainFiles().catch(reportHandledAs('dataExport', { detail: { operation: 'cleanup' } }));
  const stops = [
    appActivity.subscribe((state) => {
      if (state === 'active') syncOnForeground();
    }),
    onNotificationTap(({ id, url }) => {
      if (url !== undefined) open(url);
      noteTapped(id);
    }),
    watchInbox(),
    watchShiftReminders(),
    watchLeaving(),
    sweepPhotosLater(),
    watchOcrReconnect(),
    watchPublicProfile(),
  ];
  return () => stops.forEach((stop) => stop());
}
