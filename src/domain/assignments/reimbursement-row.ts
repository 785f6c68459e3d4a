import { formatCents } from '../money/format-cents';
import type { AssignmentStatus } from '../records/assignment';
import { plural } from '../text/phrases';
import type { Cents } from '../values/cents';

/** How an assignment stands on the way to its money, as one row shows it. */
export type ReimbursementRowStatus =
  | 'needs_matching'
  | 'no_receipts'
  | 'all_matched'
  | 'submitted'
  | 'approved'
  | 'paid';

export type StatusTone = 'neutral' | 'primary' | 'info' | 'success' | 'warn' | 'danger';
export type StatusGlyph = 'done' | 'attention' | 'empty' | 'sent' | 'awaiting' | 'paid';

export const REIMBURSEMENT_ROW_PRESENTATION: Readonly<
  Record<ReimbursementRowStatus, { glyph: StatusGlyph; tone: StatusTone }>
> = {
  needs_matching: { glyph: 'attention', tone: 'warn' },
  no_receipts: { glyph: 'empty', tone: 'neutral' },
  all_matched: { glyph: 'done', tone: 'success' },
  submitted: { glyph: 'sent', tone: 'info' },
  approved: { glyph: 'awaiting', tone: 'info' },
  paid: { glyph: 'paid', tone: 'success' },
};

export type ReimbursementRowInput = {
  status: AssignmentStatus;
  matchedCount: number;
  unmatchedCount: number;
};

/** The input of the row of an assignment whose expense report is known. */
export function reimbursementRowInput(
  status: AssignmentStatus,
  report: { rows: readonly unknown[]; unmatched: readonly unknown[] },
): ReimbursementRowInput {
  return { status, matchedCount: report.rows.length, unmatchedCount: report.unmatched.length };
}

export function reimbursementRowStatus({
  status,
  matchedCount,
  unmatchedCount,
}: ReimbursementRowInput): ReimbursementRowStatus {
  if (status === 'closed') return 'paid';
  if (status !== 'active') return status;
  if (unmatchedCount > 0) return 'needs_matching';
  return matchedCount > 0 ? 'all_matched' : 'no_receipts';
}

/** How it stands, and what comes next. */
const ROW_LABELS: Readonly<
  Record<Exclude<ReimbursementRowStatus, 'needs_matching'>, [stands: string, next?: string]>
> = {
  no_receipts: ['No receipts', 'ready to close out'],
  all_matched: ['All matched', 'ready to close out'],
  submitted: ['Submitted', 'awaiting approval'],
  approved: ['Approved', 'awaiting payment'],
  paid: ['Paid'],
};

/** What whoever closes out an assignment now would forget. */
export type LeftOpen = {
  /** Pay that is on no invoice. */
  uninvoicedCents?: Cents | undefined;
  /** Receipts that came after the claim was sent. */
  unsentCents?: Cents | undefined;
  /** Shifts that bring no pay before the user has confirmed them. */
  unconfirmedShifts?: number | undefined;
};

export function reimbursementRowLabel(
  status: ReimbursementRowStatus,
  unmatchedCount: number,
  { uninvoicedCents = 0, unsentCents = 0, unconfirmedShifts = 0 }: LeftOpen = {},
): string {
  const [stands, next] =
    status === 'needs_matching'
      ? [`${plural(unmatchedCount, 'receipt')} to match`]
      : ROW_LABELS[status];
  const toDo = unconfirmedShifts > 0 ? `${plural(unconfirmedShifts, 'shift')} to confirm` : next;
  const money = [
    unsentCents > 0 && `${formatCents(unsentCents)} not sent`,
    uninvoicedCents > 0 && `${formatCents(uninvoicedCents)} not invoiced`,
  ].filter((part) => part !== false);
  return [stands, ...(money.length > 0 ? money : [toDo])].filter(Boolean).join(' · ');
}

export function reimbursementRowValue(status: ReimbursementRowStatus, cents: Cents): string {
  const amount = formatCents(cents);
  return status === 'needs_matching' ? `${amount} matched` : amount;
}
