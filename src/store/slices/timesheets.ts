import { withCategoryPreference } from '@/domain/notifications/notification-settings';
import type { Timesheet, TimesheetDraft } from '@/domain/records/timesheet';
import type { Id } from '@/domain/values/id';
import { stamp, upsert, without } from '../edits/records';
import type { CreateSlice } from '../slice';

export type TimesheetsSlice = {
  timesheets: Timesheet[];
  timesheetNudgesEnabled: boolean;
  saveTimesheet(input: TimesheetDraft): Id;
  /** Stores a timesheet as it is, after it was submitted, approved or reopened. */
  replaceTimesheet(timesheet: Timesheet): void;
  deleteTimesheet(timesheetId: Id): void;
  /** Keeps the notification settings in step. */
  setTimesheetNudgesEnabled(enabled: boolean): void;
};

export const createTimesheetsSlice: CreateSlice<TimesheetsSlice> = (set, get) => ({
  timesheets: [],
  timesheetNudgesEnabled: true,

  saveTimesheet(input) {
    const { timesheets } = get();
    const stored = timesheets.find(({ id }) => id === input.id);
    const timesheet = stamp({ status: stored?.status ?? 'draft', ...input }, stored, 'ts');
    set({ timesheets: upsert(timesheets, timesheet) });
    return timesheet.id;
  },

  replaceTimesheet: (timesheet) =>
    set(({ timesheets }) => ({ timesheets: upsert(timesheets, timesheet) })),

  deleteTimesheet: (timesheetId) =>
    set(({ timesheets }) => ({ timesheets: without(timesheets, timesheetId) })),

  setTimesheetNudgesEnabled: (timesheetNudgesEnabled) =>
    set(({ notificationPreferences }) => ({
      timesheetNudgesEnabled,
      notificationPreferences: withCategoryPreference(
        notificationPreferences,
        'timesheet_due',
        timesheetNudgesEnabled,
      ),
    })),
});
