import type { AssignmentStatus } from '@/domain/records/assignment';
import type { ReceiptStatus } from '@/domain/records/receipt';
import type { ExpenseClass } from '@/domain/records/receipt-category';
import type { IconName } from '../theme/icon-name';
import type { Tone } from '../theme/tones';

/** What a badge shows. */
export type BadgeMeta = { readonly label: string; readonly tone: Tone; readonly icon?: IconName };

/** How a receipt counts. */
export const CLASS_META: Readonly<Record<ExpenseClass, BadgeMeta>> = {
  reimbursable: { label: 'Reimbursable', tone: 'success' },
  personal: { label: 'Personal', tone: 'neutral' },
  tax_deductible: { label: 'Tax-deductible', tone: 'info' },
};

/** Where a receipt stands on its way to a shift and back. */
export const STATUS_META: Readonly<Record<Exclude<ReceiptStatus, 'needs_no_shift'>, BadgeMeta>> = {
  unmatched: { label: 'Unmatched', tone: 'warn', icon: 'alert-circle' },
  dismissed: { label: 'Dismissed', tone: 'neutral', icon: 'eye-off-outline' },
  matched: { label: 'Matched', tone: 'primary', icon: 'link' },
  submitted: { label: 'Submitted', tone: 'info', icon: 'paper-plane' },
  reimbursed: { label: 'Reimbursed', tone: 'success', icon: 'checkmark-circle' },
};

/** Where a receipt stands; of one that goes no way there is only to say how it counts. */
export function receiptBadge({
  status,
  classification,
}: {
  status: ReceiptStatus;
  classification: ExpenseClass;
}): BadgeMeta {
  return status === 'needs_no_shift' ? CLASS_META[classification] : STATUS_META[status];
}

/** How far the expenses of an assignment are paid back. */
export const ASSIGNMENT_STATUS_META: Readonly<Record<AssignmentStatus, BadgeMeta>> = {
  active: { label: 'Active', tone: 'primary', icon: 'radio-button-on' },
  submitted: { label: 'Submitted', tone: 'info', icon: 'paper-plane' },
  approved: { label: 'Approved', tone: 'info', icon: 'checkmark-done-circle' },
  closed: { label: 'Paid', tone: 'success', icon: 'checkmark-circle' },
};

export const UNVERIFIED_SENDER_META: BadgeMeta = {
  label: 'Unverified sender',
  tone: 'warn',
  icon: 'alert-circle',
};

export const NEEDS_REVIEW_META: BadgeMeta = {
  label: 'Needs review',
  tone: 'warn',
  icon: 'help-circle-outline',
};

export const NEEDS_RECEIPT_META: BadgeMeta = {
  label: 'Needs receipt',
  tone: 'warn',
  icon: 'camera-outline',
};
