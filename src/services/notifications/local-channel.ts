import { LocalAlertSchema, type LocalAlert } from '@/domain/notifications/local-alert';
import { pathTo } from '@/domain/paths';
import { clock } from '@/platform/clock';
import { notifications } from '@/platform/notifications';
import type {
  NotificationPermission,
  NotificationTap,
  PhoneNotification,
  WaitingNotification,
} from '@/platform/notifications.types';
import { inTime } from '@/store/time-limits';
import type { NotificationPort } from './deliver-plan';

/** Deliveries wait for each other, and a sync for its own: no call to the phone may last for ever. */
const ANSWER_MS = 10_000;

function answered<T>(answer: Promise<T>): Promise<T> {
  return inTime(answer, ANSWER_MS, clock, new Error('The phone did not answer'));
}

function notificationOf({ id, title, body, url, fireAt }: LocalAlert): PhoneNotification {
  return { id, title, body, data: { url, fireAt } };
}

/** What can't be read gets a time that no plan has, and is replaced. */
function alertOf({ id, title, body, data }: WaitingNotification): LocalAlert {
  const carried = typeof data === 'object' ? data : {};
  const alert = LocalAlertSchema.safeParse({ ...carried, id, title, body: body ?? '' });
  return alert.data ?? { id, title: title ?? '', body: '', url: pathTo(), fireAt: '' };
}

/** The phone's own notifications, as the delivery uses them. */
export const localChannel = {
  isPermitted: async () => (await answered(notifications.permission())) === 'on',
  present: (alert) => answered(notifications.show(notificationOf(alert))),
  schedule: (alert) =>
    answered(notifications.schedule(notificationOf(alert), new Date(alert.fireAt))),
  cancel: (id) => answered(notifications.cancel(id)),
  listScheduled: async () => (await answered(notifications.listScheduled())).map(alertOf),
  setBadge: (count) => answered(notifications.setBadge(count)),

  async clearAll() {
    await answered(notifications.cancelAll());
    await answered(notifications.dismissAll());
    await answered(notifications.setBadge(0));
  },
} satisfies NotificationPort & { clearAll(): Promise<void> };

export function notificationStatus(): Promise<NotificationPermission> {
  return notifications.permission();
}

/** Whether the system would still ask the user. */
export async function canAskForNotifications(): Promise<boolean> {
  return (await notificationStatus()) === 'ask';
}

/** Asks the user, as long as they take. Whether alerts are allowed now. */
export function requestNotificationPermission(): Promise<boolean> {
  return notifications.requestPermission();
}

/** Tells of every tap on an alert, and what it opens. Gives the function that ends it. */
export function onNotificationTap(
  listener: (tap: { readonly id: string; readonly url?: string }) => void,
): () => void {
  return notifications.onTap(({ id, data }: NotificationTap) => {
    const url = typeof data === 'object' && data !== null && 'url' in data ? data.url : undefined;
    listener({ id, ...(typeof url === 'string' && { url }) });
  });
}
