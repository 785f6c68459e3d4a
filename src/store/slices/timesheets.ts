import type { Timesheet } from '@/domain';
import type { CreateSlice } from './slice';

export type TimesheetsSlice = {
  timesheets: Timesheet[];
  /** The reminders that were delivered. */
  timesheetNoticeKeys: string[];
  timesheetNudgesEnabled: boolean;
};

export const createTimesheetsSlice: CreateSlice<TimesheetsSlice> = () => ({
  timesheets: [],
  timesheetNoticeKeys: [],
  timesheetNudgesEnabled: true,
});
