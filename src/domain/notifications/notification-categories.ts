import { z } from 'zod';

/** What the app notifies about. The order is that of stored preferences. */
export const NOTIFICATION_CATEGORIES = [
  'shift_discovered',
  'shift_completed',
  'shift_starting',
  'receipt_unmatched',
  'receipt_forwarded',
  'closeout_ready',
  'timesheet_due',
  'invoice_overdue',
  'credential_expiring',
  'cme_due',
  'tax_estimate_due',
  'retirement_deadline',
  'offer_received',
  'recruiter_message',
  'backup_failed',
  'sync_problem',
  'recurring_receipt_due',
] as const;
export const NotificationCategorySchema = z.enum(NOTIFICATION_CATEGORIES);
export type NotificationCategory = z.infer<typeof NotificationCategorySchema>;

export const NotificationPrioritySchema = z.enum(['low', 'normal', 'high']);
export type NotificationPriority = z.infer<typeof NotificationPrioritySchema>;

/** The event key under which a new offer is announced. */
export function offerNotificationKey(offerId: string): string {
  return `offer_received:${offerId}`;
}
