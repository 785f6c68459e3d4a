import { clock } from './clock';
import { isNewestTab } from './newest-tab';
import type {
  NotificationPermission as Permission,
  Notifications,
  NotificationTap,
  PhoneNotification,
} from './notifications.types';

// A page shows its notifications itself, so they come only while it is open.

const PERMISSIONS: Readonly<Record<string, Permission>> = { granted: 'on', default: 'ask' };

const isOffered = () => typeof Notification === 'function';

const shown = new Set<Notification>();
const waiting = new Map<string, { notification: PhoneNotification; cancel: () => void }>();
const listeners = new Set<(tap: NotificationTap) => void>();

function show({ id, title, body, data }: PhoneNotification): void {
  // With its tag, it takes the place of one that another tab shows.
  const notification = new Notification(title, { body, tag: id });
  shown.add(notification);
  notification.addEventListener('close', () => shown.delete(notification));
  notification.addEventListener('click', () => {
    window.focus();
    notification.close();
    for (const listener of listeners) listener({ id, data });
  });
}

/** No browser counts further than 24 days in one go. */
const LONGEST_WAIT_MS = 86_400_000;

function wait(notification: PhoneNotification, at: Date): void {
  const left = at.getTime() - clock.now().getTime();
  const cancel = clock.after(Math.min(Math.max(left, 0), LONGEST_WAIT_MS), () => {
    if (left > LONGEST_WAIT_MS) {
      wait(notification, at);
      return;
    }
    waiting.delete(notification.id);
    if (isNewestTab()) show(notification);
  });
  waiting.set(notification.id, { notification, cancel });
}

function cancel(id: string): void {
  waiting.get(id)?.cancel();
  waiting.delete(id);
}

export const notifications: Notifications = {
  permission: async () => (isOffered() && PERMISSIONS[Notification.permission]) || 'blocked',
  requestPermission: async () =>
    isOffered() && (await Notification.requestPermission()) === 'granted',

  show: async (notification) => show(notification),

  async schedule(notification, at) {
    cancel(notification.id);
    wait(notification, at);
  },

  listScheduled: async () => [...waiting.values()].map(({ notification }) => notification),
  cancel: async (id) => cancel(id),

  async cancelAll() {
    for (const id of waiting.keys()) cancel(id);
  },

  async dismissAll() {
    for (const notification of shown) notification.close();
  },

  async setBadge(count) {
    // Only an installed page has an icon, and no page is there in tests.
    if (typeof navigator !== 'undefined') await navigator.setAppBadge?.(count);
  },

  onTap(listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};
