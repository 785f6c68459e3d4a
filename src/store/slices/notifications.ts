import {
  DEFAULT_NOTIFICATION_PREFERENCES,
  type InboxItem,
  type NotificationPreferences,
  type Timestamp,
} from '@/domain';
import { nowIso } from '@/platform/clock';
import type { CreateSlice } from './slice';

export type NotificationsSlice = {
  /** Newest first. */
  notificationInbox: InboxItem[];
  notificationPreferences: NotificationPreferences;
  /** Nothing from before this time notifies, so that a first start is quiet. */
  notificationsSince: Timestamp;
  /** What must not notify again. */
  notificationSuppressedKeys: string[];
  suppressNotifications(keys: readonly string[]): void;
};

const MAX_SUPPRESSED_KEYS = 500;

export const createNotificationsSlice: CreateSlice<NotificationsSlice> = (set) => ({
  notificationInbox: [],
  notificationPreferences: DEFAULT_NOTIFICATION_PREFERENCES,
  notificationsSince: nowIso(),
  notificationSuppressedKeys: [],
  suppressNotifications: (keys) =>
    set(({ notificationSuppressedKeys: stored }) => ({
      notificationSuppressedKeys: [...new Set([...stored, ...keys])].slice(-MAX_SUPPRESSED_KEYS),
    })),
});
