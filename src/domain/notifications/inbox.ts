import { z } from 'zod';
import { compareText } from '../text/compare-text';
import { notAmong } from '../values/merge-by-id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema, type Timestamp } from '../values/timestamp';
import { NotificationCategorySchema, NotificationPrioritySchema } from './notification-categories';

/** A notification as the user finds it in the app, for one event or for several of a kind. */
export const InboxItemSchema = storedObject({
  id: z.string().min(1),
  category: NotificationCategorySchema,
  title: z.string().min(1),
  body: z.string(),
  /** The screen that the item opens. */
  url: z.string().min(1),
  /** The keys of the events it covers; none of them is announced again. */
  keys: z.array(z.string()),
  /** Normal when absent. */
  priority: NotificationPrioritySchema.optional(),
  createdAt: TimestampSchema,
  readAt: TimestampSchema.optional(),
  /** When the phone alerts or alerted about it; absent when it never does. */
  alertAt: TimestampSchema.optional(),
});
export type InboxItem = z.infer<typeof InboxItemSchema>;

export const MAX_INBOX_ITEMS = 200;

/** Adds the items that are new, newest first; beyond the limit the oldest are dropped. */
export function mergeInbox(
  inbox: readonly InboxItem[],
  added: readonly InboxItem[],
  limit = MAX_INBOX_ITEMS,
): InboxItem[] {
  return [...inbox, ...notAmong(added, inbox)]
    .sort((a, b) => compareText(b.createdAt, a.createdAt))
    .slice(0, limit);
}

export function markInboxRead(
  inbox: readonly InboxItem[],
  ids: readonly string[] | 'all',
  readAt: Timestamp,
): InboxItem[] {
  const named = ids === 'all' ? undefined : new Set(ids);
  return inbox.map((item) =>
    item.readAt === undefined && (named === undefined || named.has(item.id))
      ? { ...item, readAt }
      : item,
  );
}

export function unreadCount(inbox: readonly InboxItem[]): number {
  return inbox.filter((item) => item.readAt === undefined).length;
}
