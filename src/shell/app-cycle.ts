import { MINUTE_MS } from '@/domain/dates/durations';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { retryPendingUnpublish } from '@/services/availability/withdraw-profile';
import { syncWithVault } from '@/services/backup/vault-sync';
import { renewPushChannels } from '@/services/calendars/push-channels';
import { hiringEnabled } from '@/services/config';
import {
  refreshNotifications,
  refreshNotificationsAfter,
  syncNotificationBadge,
  watchShiftReminders,
} from '@/services/notifications/delivery';
import { onNotificationTap } from '@/services/notifications/local-channel';
import {
  fileLeftBehindPhoto,
  processOcrQueue,
  watchOcrReconnect,
} from '@/services/receipts/waiting-photos';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { syncAll, syncIfChanged } from '@/services/sync-all';
import { useStore } from '@/store/store';
import { registerBackgroundSync } from './background-tasks';
import { sweepPhotosLater } from './photo-sweep';

const FULL_SYNC_INTERVAL_MS = 5 * MINUTE_MS;

/** When the last full sync began. It outlasts a sign-out. */
let lastFullSync = 0;

const reportTask = (task: string) => reportHandledAs('backgroundTask', { detail: { task } });

/** What recruiters see. A withdrawal is finished also where sharing is switched off by now. */
async function syncPublicProfile(): Promise<void> {
  await retryPendingUnpublish();
  if (!hiringEnabled) return;
  const { refreshPublishedProfile } = await import('@/services/availability/publish-profile');
  await refreshPublishedProfile();
}

/** Nothing when sharing is switched off, and then none of it is loaded. */
function watchPublicProfile(): () => void {
  if (!hiringEnabled) return () => undefined;
  const stop = import('@/services/availability/publish-profile').then((publishing) =>
    publishing.watchProfileSources(),
  );
  return () => void stop.then((end) => end());
}

/**
 * A profile that arrives from another phone or a backup ends the sharing here. The copy of the
 * earlier one is withdrawn at once, not only when the app next comes to the front.
 */
function watchReplacedProfile(): () => void {
  return useStore.subscribe(({ availabilityProfile: profile }, { availabilityProfile: before }) => {
    if (profile.deletePending && profile.editedAt !== before.editedAt) void retryPendingUnpublish();
  });
}

/** Each time the app comes to the front: everything, or only what the server says has changed. */
function syncOnForeground(): void {
  renewPushChannels();
  void syncWithVault();
  syncPublicProfile().catch(reportTask('publicProfile'));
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
    sweepPhotosLater(),
    watchOcrReconnect(),
    watchPublicProfile(),
    watchReplacedProfile(),
  ];
  return () => stops.forEach((stop) => stop());
}
