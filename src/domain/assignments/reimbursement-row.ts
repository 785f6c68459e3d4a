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
  | 'paid'
  /** Its expenses are paid, and its payer is still to be asked for pay. */
  | 'closed';

export type StatusTone = 'neutral' | 'primary' | 'info' | 'success' | 'warn' | 'danger';
export type StatusGlyph = 'done' | 'attention' | 'empty' | 'sent' | 'awaiting' | 'paid';

type Presentation = { glyph: StatusGlyph; tone: StatusTone };

const REIMBURSEMENT_ROW_PRESENTATION: Readonly<Record<ReimbursementRowStatus, Presentation>> = {
  needs_matching: { glyph: 'attention', tone: 'warn' },
  no_receipts: { glyph: 'empty', tone: 'neutral' },
  all_matched: { glyph: 'done', tone: 'success' },
  submitted: { glyph: 'sent', tone: 'info' },
  approved: { glyph: 'awaiting', tone: 'info' },
  paid: { glyph: 'paid', tone: 'success' },
  closed: { glyph: 'attention', tone: 'warn' },
};

export type ReimbursementRowInput = {
  status: AssignmentStatus;
  matchedCount: number;
  unmatchedCount: number;
};

export function reimbursementRowStatus(
  { status, matchedCount, unmatchedCount }: ReimbursementRowInput,
  leftOpen: LeftOpen = {},
): ReimbursementRowStatus {
  if (status === 'closed') return isPayOpen(leftOpen) ? 'closed' : 'paid';
  if (status !== 'active') return status;
  if (unmatchedCount > 0) return 'needs_matching';
  return matchedCount > 0 ? 'all_matched' : 'no_receipts';
}

/** Matched receipts get no tick while there is pay to ask for: it would say that all is done. */
export function reimbursementRowPresentation(
  status: ReimbursementRowStatus,
  leftOpen: LeftOpen = {},
): Presentation {
  return REIMBURSEMENT_ROW_PRESENTATION[
    status === 'all_matched' && isPayOpen(leftOpen) ? 'needs_matching' : status
  ];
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
  closed: ['Closed'],
};

/** What whoever closes out an assignment now would forget. */
export type LeftOpen = {
  /** Pay that is on no invoice. */
  uninvoicedCents?: Cents | undefined;
  /** Receipts that came after the claim was sent. */
  unsentCents?: Cents | undefined;
  /** Shifts that bring no pay before the user has accepted or confirmed them. */
  unconfirmedShifts?: number | undefined;
  /** Nobody has said what its work pays. */
  lacksRate?: boolean | undefined;
  /** Its payer never got one of its invoices. */
  hasUnsentInvoice?: boolean | undefined;
};

function isPayOpen(leftOpen: LeftOpen): boolean {
  const { uninvoicedCents, unconfirmedShifts, lacksRate, hasUnsentInvoice } = leftOpen;
  return Boolean(uninvoicedCents || unconfirmedShifts || lacksRate || hasUnsentInvoice);
}

export function reimbursementRowLabel(
  status: ReimbursementRowStatus,
  unmatchedCount: number,
  leftOpen: LeftOpen = {},
): string {
  const { uninvoicedCents = 0, unsentCents = 0, unconfirmedShifts = 0 } = leftOpen;
  const [stands, next] =
    status === 'needs_matching'
      ? [`${plural(unmatchedCount, 'receipt')} to match`]
      : ROW_LABELS[status];
  const open = [
    unconfirmedShifts > 0 && `${plural(unconfirmedShifts, 'shift')} to confirm`,
    unsentCents > 0 && `${formatCents(unsentCents)} not sent`,
    uninvoicedCents > 0 && `${formatCents(uninvoicedCents)} not invoiced`,
    leftOpen.lacksRate && 'no pay rate',
  ].filter(Boolean);
  // Receipts that ask for nothing make room for what does.
  const isIdle = status === 'no_receipts' || status === 'all_matched';
  if (isIdle && open.length > 1) return open.join(' · ');
  const toDo = leftOpen.hasUnsentInvoice ? 'invoice not sent' : next;
  return [stands, ...(open.length > 0 ? open : [toDo])].filter(Boolean).join(' · ');
}

export function reimbursementRowValue(status: ReimbursementRowStatus, cents: Cents): string {
  const amount = formatCents(cents);
  return status === 'needs_matching' ? `${amount} matched` : amount;
}
