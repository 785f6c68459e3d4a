/**
 * The stored lists of what the user was told for good, which also holds when a merge is taken back.
 * What waits for the end of the quiet hours stands in them already, and still has to come.
 */
export const TOLD_LISTS = [
  'closeoutNoticeIds',
  'overdueNoticeIds',
  'retirementReminderKeys',
  'timesheetNoticeKeys',
] as const;
export type ToldList = (typeof TOLD_LISTS)[number];
