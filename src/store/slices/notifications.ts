/*
 * Holds the inbox, the notification settings and the records of what has already been told. Items
 * arrive through the inbox actions, while suppressed keys and the notice lists keep the same thing
 * from being told twice. Saving the settings form also writes to fields of other slices, the
 * timesheet switch and the retirement inputs. When a shift moves, forgetOtherStarts clears its
 * outdated keys from both the inbox and the suppressed list.
 */
import { changeInbox, markInboxRead, mergeInbox } from '@/domain/notifications/inbox';
import {
  notificationPreferencesFromForm,
  type NotificationSettingsForm,
} from '@/domain/notifications/notification-settings';
import { isOfOtherStart } from '@/domain/notifications/shift-reminder-key';
import type { HeldAlert } from '@/domain/records/held-alert';
import type { InboxItem } from '@/domain/records/inbox-item';
import {
  DEFAULT_NOTIFICATION_PREFERENCES,
  type NotificationPreferences,
} from '@/domain/records/notification-preferences';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { notAmong } from '@/domain/values/merge-by-id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { addMarks } from '../edits/marks';
import type { CreateSlice } from '../slice';

export type NotificationsSlice = {
  /** Newest first. */
  notificationInbox: InboxItem[];
  notificationPreferences: NotificationPreferences;
  /** Nothing from before this time notifies, so that a first start is quiet. */
  notificationsSince: Timestamp;
  /** What must not notify again. */
  notificationSuppressedKeys: string[];
  /** What waits on the phone, or has come since the last delivery. */
  alertsOnPhone: HeldAlert[];
  /**
   * Null until markAgingNotice first runs; after that only the latest time is kept.
   */
  lastAgingNoticeAt: Timestamp | null;
  /** The assignments, invoices, timesheets and deadlines whose reminder was delivered. */
  closeoutNoticeIds: Id[];
  overdueNoticeIds: Id[];
  timesheetNoticeKeys: string[];
  retirementReminderKeys: string[];
  addInboxItems(items: readonly InboxItem[]): void;
  changeInboxItems(items: readonly InboxItem[]): void;
  noteAlertsOnPhone(alerts: readonly HeldAlert[]): void;
  markNotificationsRead(itemIds: readonly string[] | 'all'): void;
  /** Keeps the switches in step that other screens show too. */
  applyNotificationSettings(form: NotificationSettingsForm): void;
  suppressNotifications(keys: readonly string[]): void;
  /** Forgets what was told of the same shifts before they moved: they may move back. */
  forgetOtherStarts(toldKeys: readonly string[]): void;
  markAgingNotice(): void;
  markCloseoutNotices(assignmentIds: readonly Id[]): void;
  markOverdueNotices(invoiceIds: readonly Id[]): void;
  markTimesheetNotices(keys: readonly string[]): void;
  markRetirementReminders(keys: readonly string[]): void;
};

/**
 * Bounds the suppressed keys alone; the four notice lists have no such limit.
 */
const MAX_SUPPRESSED_KEYS = 500;

export const createNotificationsSlice: CreateSlice<NotificationsSlice> = (set, get) => ({
  notificationInbox: [],
  notificationPreferences: DEFAULT_NOTIFICATION_PREFERENCES,
  notificationsSince: nowIso(),
  notificationSuppressedKeys: [],
  alertsOnPhone: [],
  lastAgingNoticeAt: null,
  closeoutNoticeIds: [],
  overdueNoticeIds: [],
  timesheetNoticeKeys: [],
  retirementReminderKeys: [],

  addInboxItems(items) {
    // An empty batch returns before set, so it causes no store update.
    if (items.length === 0) return;
    set(({ notificationInbox }) => ({ notificationInbox: mergeInbox(notificationInbox, items) }));
  },

  changeInboxItems(items) {
    if (items.length === 0) return;
    set(({ notificationInbox }) => ({ notificationInbox: changeInbox(notificationInbox, items) }));
  },

  noteAlertsOnPhone(alerts) {
    // Copies just these two fields, so whatever else an alert carries is neither stored nor able
    // to make the lists differ.
    const alertsOnPhone = alerts.map(({ id, fireAt }) => ({ id, fireAt }));
    // Each delivery notes them, and every change is saved.
    if (!isSame(alertsOnPhone, get().alertsOnPhone)) set({ alertsOnPhone });
  },

  markNotificationsRead: (itemIds) =>
    set(({ notificationInbox }) => ({
      notificationInbox: markInboxRead(notificationInbox, itemIds, nowIso()),
    })),

  applyNotificationSettings: (form) =>
    set((state) => {
      const remindDeadlines = form.categories.retirement_deadline;
      // Absent means off: writing that down would pass for an edit, and win over a real one.
      const isChanged = remindDeadlines !== (state.retirementInputs.remindDeadlines ?? false);
      // Builds on the stored inputs, so that an age entered elsewhere survives a change of the
      // switch.
      const retirementInputs = { ...state.retirementInputs, remindDeadlines };
      // All fields change in one update, so the switches are never out of step in between. When
      // isChanged is false, the last spread adds nothing and retirementInputs stays the same
      // object.
      return {
        notificationPreferences: notificationPreferencesFromForm(
          state.notificationPreferences,
          form,
        ),
        timesheetNudgesEnabled: form.categories.timesheet_due,
        ...(isChanged && { retirementInputs }),
      };
    }),

  suppressNotifications(keys) {
    if (keys.length === 0) return;
    // The set keeps a known key at its old place and puts new ones last, and the slice then cuts
    // from the front. With 499 stored, three new keys make 502, and the two oldest go.
    set(({ notificationSuppressedKeys: stored }) => ({
      notificationSuppressedKeys: [...new Set([...stored, ...keys])].slice(-MAX_SUPPRESSED_KEYS),
    }));
  },

  forgetOtherStarts(toldKeys) {
    const isOutdated = (key: string) => toldKeys.some((told) => isOfOtherStart(key, told));
    const { notificationInbox, notificationSuppressedKeys } = get();
    // One outdated key is enough to remove the whole item, even if its other keys still hold.
    const outdated = notificationInbox.filter(({ keys }) => keys.some(isOutdated));
    // Without a match in either list nothing is set, so both arrays keep their identity.
    if (outdated.length === 0 && !notificationSuppressedKeys.some(isOutdated)) return;
    set({
      notificationInbox: notAmong(notificationInbox, outdated),
      notificationSuppressedKeys: notificationSuppressedKeys.filter((key) => !isOutdated(key)),
    });
  },

  markAgingNotice: () => set({ lastAgingNoticeAt: nowIso() }),
  // This and the next three only name their list; addMarks leaves out what is there already.
  markCloseoutNotices: (assignmentIds) => addMarks(set, 'closeoutNoticeIds', assignmentIds),
  markOverdueNotices: (invoiceIds) => addMarks(set, 'overdueNoticeIds', invoiceIds),
  markTimesheetNotices: (keys) => addMarks(set, 'timesheetNoticeKeys', keys),
  markRetirementReminders: (keys) => addMarks(set, 'retirementReminderKeys', keys),
});
