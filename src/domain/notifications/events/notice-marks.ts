/*
 * Reads from events that were already delivered which notices count as given, and collects them as
 * marks by category. Categories without a branch here leave no mark.
 */
import { timesheetNudgeKey } from '../../timesheets/reminders';
import type { NotificationEvent } from '../notification-event';
import { datedNotice } from './money-events';

/** What the user has heard of for good, also once the inbox has let go of it. */
export type NoticeMarks = {
  /**
   * Not bare ids: each entry joins the assignment with its end date through `datedNotice`, so
   * another end date makes another entry.
   */
  readonly closeoutIds: string[];
  readonly invoiceIds: string[];
  readonly timesheetKeys: string[];
  readonly retirementKeys: string[];
  /**
   * Only tells that at least one such event was delivered, not for which receipts.
   */
  readonly agingReceipts: boolean;
  readonly backupFailure: boolean;
};

export function legacyNoticeMarks(delivered: readonly NotificationEvent[]): NoticeMarks {
  const marks = {
    closeoutIds: [] as string[],
    invoiceIds: [] as string[],
    timesheetKeys: [] as string[],
    retirementKeys: [] as string[],
    agingReceipts: false,
    backupFailure: false,
  };
  // Entries follow the order of `delivered`, and repeated events leave repeated entries.
  for (const event of delivered) {
    if (event.category === 'closeout_ready') {
      marks.closeoutIds.push(datedNotice(event.assignmentId, event.endDate));
    } else if (event.category === 'invoice_overdue') {
      marks.invoiceIds.push(datedNotice(event.invoiceId, event.dueOn));
    } else if (event.category === 'timesheet_due') {
      marks.timesheetKeys.push(timesheetNudgeKey(event.assignmentId, { from: event.periodFrom }));
    } else if (event.category === 'retirement_deadline') {
      marks.retirementKeys.push(event.deadlineKey);
    } else if (event.category === 'receipt_unmatched') {
      marks.agingReceipts = true;
    } else if (event.category === 'backup_failed') {
      marks.backupFailure = true;
    }
  }
  return marks;
}
