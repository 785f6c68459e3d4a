import { MINUTE_MS } from '@/domain/dates/durations';
import { appActivity } from '@/platform/app-activity';
import { clock, nowIso } from '@/platform/clock';
import { syncWithVault } from '@/services/backup/vault-sync';
import { renewPushChannels } from '@/services/calendars/push-channels';
import { addDueRecurringDrafts } from '@/services/receipts/recurring-drafts';
import {
  fileLeftBehindPhoto,
  processOcrQueue,
  watchOcrReconnect,
} from '@/services/receipts/waiting-photos';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { syncAll, syncIfChanged } from '@/services/sync-all';
import { registerBackgroundSync } from './background-tasks';
import { sweepPhotosLater } from './photo-sweep';

const FULL_SYNC_INTERVAL_MS = 5 * MINUTE_MS;

/** When the last full sync began. It outlasts a sign-out. */
let lastFullSync = 0;

const reportTask = (task: string) => reportHandledAs('backgroundTask', { detail: { task } });

/** Each time the app comes to the front: everything, or only what the server says has changed. */
function syncOnForeground(): void {
  renewPushChannels();
  addDueRecurringDrafts(nowIso());
  void syncWithVault();
  const now = clock.now().getTime();
  // Either way: the phone's date may have lain in the future then.
  if (Math.abs(now - lastFullSync) < FULL_SYNC_INTERVAL_MS) {
    syncIfChanged().catch(reportTask('foregroundSyncIfChanged'));
    const detail = { operation: 'foregroundQueue' };
    processOcrQueue().catch(reportHandledAs('ocr', { detail }));
    return;
  }
  lastFullSync = now;
  syncAll().catch(reportTask('foregroundSync'));
}

/** Keeps the data current until the returned function is called. */
export function startAppCycle(): () => void {
  syncOnForeground();
  registerBackgroundSync().catch(reportTask('register'));
  fileLeftBehindPhoto().catch(reportHandledAs('photos', { detail: { operation: 'leftBehind' } }));
  const stops = [
    appActivity.subscribe((state) => {
      if (state === 'active') syncOnForeground();
    }),
    sweepPhotosLater(),
    watchOcrReconnect(),
  ];
  return () => stops.forEach((stop) => stop());
}
