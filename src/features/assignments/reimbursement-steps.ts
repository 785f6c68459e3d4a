import { previousStatus } from '@/domain/assignments/close-out';
import { formatCents } from '@/domain/money/format-cents';
import type { AssignmentStatus } from '@/domain/records/assignment';
import type { Cents } from '@/domain/values/cents';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import type { HapticKind } from '@/ui/feedback/haptic';
import { runUndoable } from '@/ui/feedback/undo';
import { ASSIGNMENT_STATUS_META } from '@/ui/format/badges';

/** What the toasts name; the amounts are those of what was sent. */
export type StepSubject = {
  readonly id: Id;
  readonly title: string;
  readonly dueCents: Cents;
  readonly paidBackCents: Cents;
};

/** A button that takes an assignment a step on, or back, on the way to its money. */
export type ReimbursementStep = {
  readonly label: string;
  readonly to: AssignmentStatus;
  readonly message: (subject: StepSubject) => string;
  readonly haptic: HapticKind;
};

/** Its label differs from that of the question after sending, which may stand there at once. */
export const MARK_SUBMITTED: ReimbursementStep = {
  label: 'Mark as submitted',
  to: 'submitted',
  message: ({ title }) => `${title} marked submitted.`,
  haptic: 'selection',
};

export const MARK_APPROVED: ReimbursementStep = {
  label: 'Mark approved',
  to: 'approved',
  message: ({ title }) => `${title} marked approved.`,
  haptic: 'selection',
};

export const MARK_PAID: ReimbursementStep = {
  label: 'Mark paid',
  to: 'closed',
  message: ({ title, dueCents }) =>
    dueCents <= 0
      ? `${title} closed.`
      : `${formatCents(dueCents)} recorded as reimbursed. ${title} closed.`,
  haptic: 'success',
};

/** For an assignment that nobody owes anything for: no report ever moves it on. */
export const CLOSE_WITHOUT_REPORT: ReimbursementStep = {
  label: 'Close assignment',
  to: 'closed',
  message: ({ title }) => `${title} closed.`,
  haptic: 'success',
};

const BACK_MESSAGES: Readonly<
  Record<Exclude<AssignmentStatus, 'closed'>, ReimbursementStep['message']>
> = {
  active: ({ title }) => `${title} reopened. Its receipts are back to not submitted.`,
  submitted: () => 'Moved back to Submitted.',
  approved: ({ paidBackCents }) => `${formatCents(paidBackCents)} no longer counts as reimbursed.`,
};

/** The way back by one stage; an active assignment has none. */
export function stepBack(status: AssignmentStatus): ReimbursementStep | undefined {
  const to = previousStatus(status);
  if (!to || to === 'closed') return undefined;
  return {
    label:
      to === 'active' ? 'Reopen for close out' : `Move back to ${ASSIGNMENT_STATUS_META[to].label}`,
    to,
    message: BACK_MESSAGES[to],
    haptic: 'selection',
  };
}

export function takeStep({ to, message, haptic }: ReimbursementStep, subject: StepSubject): void {
  runUndoable({
    message: message(subject),
    haptic,
    apply: () => useStore.getState().setAssignmentStatus(subject.id, to),
  });
}
