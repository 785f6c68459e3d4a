/*
 * Checks how the inbox takes in and marks items, and how preferences get from the form or a single
 * switch into the stored record. The inbox cases tell items apart by their creation minute. The
 * preference cases also run the results through the stored schema, so that what is saved can be
 * read again.
 */
import { describe, expect, it } from 'vitest';
import type { InboxItem } from '../records/inbox-item';
import {
  DEFAULT_NOTIFICATION_PREFERENCES,
  NotificationPreferencesSchema,
} from '../records/notification-preferences';
import { markInboxRead, MAX_INBOX_ITEMS, mergeInbox } from './inbox';
import { NOTIFICATION_CATEGORIES } from './notification-categories';
import {
  notificationPreferencesFromForm,
  notificationSettingsFormSchema,
  withCategoryPreference,
} from './notification-settings';

/**
 * Created `minute` minutes after midnight UTC on 1 March 2026. Minutes beyond 59 roll over, so 500
 * means 08:20.
 */
const item = (id: string, minute: number, fields: Partial<InboxItem> = {}): InboxItem => ({
  id,
  category: 'shift_discovered',
  title: 'New shift',
  body: '',
  url: '/review',
  keys: [id],
  createdAt: new Date(Date.UTC(2026, 2, 1, 0, minute)).toISOString(),
  ...fields,
});

describe('the inbox', () => {
  it('takes in new items, newest first, and lets the oldest go', () => {
    // One item short of full: the names expected below, `old198` and `old2`, hold for a limit of
    // 200.
    const inbox = Array.from({ length: MAX_INBOX_ITEMS - 1 }, (_, i) => item(`old${i}`, i));
    const merged = mergeInbox(inbox, [
      item('new', 500),
      item('old7', 600, { title: 'Other words' }),
      item('newer', 700),
      item('newest', 800),
    ]);
    expect(merged).toHaveLength(MAX_INBOX_ITEMS);
    expect(merged.slice(0, 4).map(({ id }) => id)).toEqual(['newest', 'newer', 'new', 'old198']);
    // 199 old items and 3 new ones make 202, so `old0` and `old1` go. The second `old7` adds
    // nothing: it neither moves up nor changes its title.
    expect(merged.at(-1)?.id).toBe('old2');
    expect(merged.find(({ id }) => id === 'old7')?.title).toBe('New shift');
  });

  it('marks items read once', () => {
    const inbox = [item('a', 1, { readAt: 'first' }), item('b', 2), item('c', 3)];
    const readTimes = (items: InboxItem[]) => items.map(({ readAt }) => readAt);
    // The item read earlier keeps its first time, though it is named again.
    expect(readTimes(markInboxRead(inbox, ['a', 'b'], 'now'))).toEqual(['first', 'now', undefined]);
    expect(readTimes(markInboxRead(inbox, 'all', 'now'))).toEqual(['first', 'now', 'now']);
  });
});

describe('preferences', () => {
  it('take every category of the form and keep the daily cap', () => {
    const form = notificationSettingsFormSchema.parse({
      categories: Object.fromEntries(
        NOTIFICATION_CATEGORIES.map((category) => [category, category !== 'tax_estimate_due']),
      ),
      shiftStartingLead: '12h',
      quietHours: { enabled: true, start: '22:00', end: '07:00' },
    });
    // The form has no daily cap. 5 differs from the default of 8, so a fallback to the default
    // would show.
    const saved = notificationPreferencesFromForm({ categories: {}, dailyCap: 5 }, form);
    expect(saved).toEqual({ ...form, dailyCap: 5 });
    expect(NotificationPreferencesSchema.safeParse(saved).success).toBe(true);
  });

  it('may name some categories only', () => {
    const some = withCategoryPreference(DEFAULT_NOTIFICATION_PREFERENCES, 'timesheet_due', false);
    expect(NotificationPreferencesSchema.parse(some)).toEqual({
      categories: { timesheet_due: false },
    });
  });

  it.each(['7:00', '24:00', '22:60'])('refuse %s as a time of day', (start) => {
    // The times are checked even while quiet hours are off.
    const quietHours = { enabled: false, start, end: '07:00' };
    const { error } = NotificationPreferencesSchema.safeParse({ categories: {}, quietHours });
    expect(error?.issues[0]?.message).toBe('Use a 24-hour time, e.g. 22:00.');
  });
});
