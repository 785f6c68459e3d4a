import { useCallback, useEffect, useState } from 'react';
import { appActivity } from '@/platform/app-activity';
import type { NotificationPermission } from '@/platform/notifications.types';
import { systemSettings } from '@/platform/system-settings';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { refreshNotificationsAfter } from '@/services/notifications/delivery';
import {
  notificationStatus,
  requestNotificationPermission,
} from '@/services/notifications/local-channel';

const report = (operation: string) =>
  reportHandledAs('notifications', { level: 'warning', detail: { operation } });

/** Whether the phone alerts the user, also after they changed that in the system's settings. */
export function useNotificationPermission() {
  /** Nothing until it is known. */
  const [status, setStatus] = useState<NotificationPermission>();

  const read = useCallback(
    () =>
      notificationStatus()
        .catch(report('permissionStatus'))
        .then((current) => setStatus(current ?? undefined)),
    [],
  );

  useEffect(() => {
    void read();
    return appActivity.subscribe((state) => {
      if (state === 'active') void read();
    });
  }, [read]);

  async function openSystemSettings(): Promise<void> {
    await systemSettings.openApp();
    await read();
  }

  /** Asks the user, or leads to where they can still allow it. */
  async function enable(): Promise<void> {
    if (status !== 'ask') return openSystemSettings();
    const isAllowed = await requestNotificationPermission().catch(report('requestPermission'));
    await read();
    // What was planned until now waits nowhere but in the plan.
    if (isAllowed) refreshNotificationsAfter('enable');
  }

  return { status, enable, openSystemSettings };
}
