import type { InboxItem } from '../records/inbox-item';
import { compareText } from '../text/compare-text';
import { findById } from '../values/find-by-id';
import { notAmong } from '../values/merge-by-id';
import type { Timestamp } from '../values/timestamp';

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

/** Puts items in the place of those with their ids. */
export function changeInbox(
  inbox: readonly InboxItem[],
  changed: readonly InboxItem[],
): InboxItem[] {
  return inbox.map((item) => findById(changed, item.id) ?? item);
}

/** The inbox without what tells of these records alone. */
export function withoutNewsOf(
  inbox: readonly InboxItem[],
  recordIds: ReadonlySet<unknown>,
): InboxItem[] {
  // A key names the kind of the news, the record and, if need be, the occasion.
  const isAboutThem = (key: string) => key.split(':').some((part) => recordIds.has(part));
  return inbox.filter(({ keys }) => keys.length === 0 || !keys.every(isAboutThem));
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
