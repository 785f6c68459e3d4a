/*
 * Reads the inbox from the store, once as the whole list and once as a count of what is unread.
 */
import { unreadCount } from '@/domain/notifications/inbox';
import type { InboxItem } from '@/domain/records/inbox-item';
import { useStore } from '@/store/store';

/** All notifications, the newest first. */
export function useInbox(): readonly InboxItem[] {
  // Hands out the stored array as it is; the order is the store's, since nothing is sorted here.
  return useStore((state) => state.notificationInbox);
}

/**
 * The result is a plain number, so a component that uses just this is drawn again when the count
 * changes, not at each change to the inbox.
 */
export function useUnreadNotifications(): number {
  return useStore((state) => unreadCount(state.notificationInbox));
}
