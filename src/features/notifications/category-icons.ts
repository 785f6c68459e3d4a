/*
 * Maps each notification category to the icon that its rows show in the inbox.
 */
import type { NotificationCategory } from '@/domain/notifications/notification-categories';
import type { IconName } from '@/ui/theme/icon-name';

/**
 * The Record type asks for an entry per category, so a category added without an icon fails the
 * type check, and the inbox can look one up without a fallback.
 */
export const CATEGORY_ICONS: Readonly<Record<NotificationCategory, IconName>> = {
  shift_discovered: 'calendar-outline',
  shift_completed: 'checkmark-circle-outline',
  shift_starting: 'time-outline',
  receipt_unmatched: 'receipt-outline',
  receipt_forwarded: 'mail-outline',
  closeout_ready: 'flag-outline',
  timesheet_due: 'document-text-outline',
  invoice_overdue: 'cash-outline',
  credential_expiring: 'id-card-outline',
  cme_due: 'school-outline',
  tax_estimate_due: 'calculator-outline',
  retirement_deadline: 'trending-up-outline',
  offer_received: 'briefcase-outline',
  recruiter_message: 'chatbubble-outline',
  backup_failed: 'cloud-offline-outline',
  sync_problem: 'sync-outline',
  recurring_receipt_due: 'repeat-outline',
};
