import { timeOf } from '@/domain/merging/edit-times';
import { withCategoryPreference } from '@/domain/notifications/notification-settings';
import type { Timesheet, TimesheetDraft } from '@/domain/records/timesheet';
import { isCalledOff } from '@/domain/shifts/confirmation';
import { twinOf } from '@/domain/shifts/one-job';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { timestampAfter } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { stamp, upsert, without } from '../edits/records';
import type { CreateSlice } from '../slice';

export type TimesheetsSlice = {
  timesheets: Timesheet[];
  timesheetNudgesEnabled: boolean;
  saveTimesheet(input: TimesheetDraft): Id;
  /**
   * Stores a timesheet as it is, after it was submitted, approved or reopened. Whoever has a shift
   * approved that the calendar called off keeps it.
   */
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

  replaceTimesheet(timesheet) {
    const { timesheets, shifts, keepCancelledShift } = get();
    // One tap saves what was typed and signs it: at one moment, the two would count as one edit.
    const savedMs = timeOf(findById(timesheets, timesheet.id)?.userEditedAt);
    const userEditedAt = timestampAfter(savedMs, timesheet.userEditedAt ?? nowIso());
    set({ timesheets: upsert(timesheets, { ...timesheet, userEditedAt }) });
    if (timesheet.status !== 'approved') return;
    for (const { shiftId } of timesheet.lines) {
      const shift = findById(shifts, shiftId);
      const isKept = shift && !shift.deletedAt && isCalledOff(shift) && !twinOf(shift, shifts);
      if (isKept) keepCancelledShift(shift.id);
    }
  },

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
