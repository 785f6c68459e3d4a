import { useState } from 'react';
import { closeoutSummary, isReadyToClose, untilLastShift } from '@/domain/assignments/close-out';
import { formatCents } from '@/domain/money/format-cents';
import type { Assignment } from '@/domain/records/assignment';
import type { ReportScope } from '@/domain/records/report';
import {
  dueRows,
  isSubmitted,
  type ExpenseReport,
  type ReportRow,
} from '@/domain/reports/expense-report';
import { joinAnd, plural, pluralVerb } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import { exportReport } from '@/services/exports/expense-report';
import type { ExportFormat } from '@/services/exports/share-file';
import { selectReportContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { settleUndo } from '@/ui/feedback/undo';
import { todayKey } from '@/ui/now';

type Options = {
  /** Leaves out what was sent before. */
  notYetSubmitted?: boolean;
  /** The user is closing an assignment out, be it over or not. */
  isCloseOut?: boolean;
};

/**
 * Sends expense reports from a screen, and asks then whether what they claim counts as submitted.
 */
export function useReportExport({ notYetSubmitted = false, isCloseOut = false }: Options = {}) {
  const [withHistory, setWithHistory] = useState(false);

  /** The assignment that moves on with its report: the claim for March must not end one until May. */
  const closingAssignment = (scope: ReportScope) => {
    if (scope.kind !== 'assignment') return undefined;
    const assignment = findById(useStore.getState().assignments, scope.assignmentId);
    const closes = isCloseOut ? assignment?.status === 'active' : isOver(assignment);
    return closes ? assignment : undefined;
  };

  const run = async (scope: ReportScope, format: ExportFormat) => {
    const records = selectReportContext(useStore.getState());
    const sent = await exportReport(scope, format, { history: withHistory, notYetSubmitted });
    const assignment = closingAssignment(scope);
    const unsent = unsentRows(sent);
    // An assignment that is owed something moves on, also when all of that was sent before.
    const isOwed =
      assignment &&
      dueRows(closeoutSummary(assignment, records, sent.generatedAt).report).length > 0;
    if (unsent.length === 0 && !isOwed) return;
    promptMarkSubmitted(unsent, assignment, () => {
      settleUndo();
      const { setAssignmentStatus, markSharesSubmitted } = useStore.getState();
      // What was linked since is not in the file.
      const shareIds = unsent.map(({ allocationId }) => allocationId);
      // Another phone may have moved the assignment on while the question stood there.
      const current = closingAssignment(scope);
      if (current) setAssignmentStatus(current.id, 'submitted', shareIds);
      else markSharesSubmitted(shareIds);
    });
  };

  return { withHistory, setWithHistory, run };
}

function isOver(assignment: Assignment | undefined): boolean {
  if (!assignment) return false;
  const lasting = untilLastShift(useStore.getState().shifts);
  return isReadyToClose(lasting(assignment), todayKey());
}

function unsentRows(report: ExpenseReport): ReportRow[] {
  return dueRows(report).filter((row) => !isSubmitted(row));
}

function promptMarkSubmitted(
  rows: readonly ReportRow[],
  assignment: Assignment | undefined,
  markSubmitted: () => void,
): void {
  showDialog(
    assignment ? `Mark ${assignment.title} as submitted?` : 'Mark as submitted?',
    rows.length > 0 ? movingText(rows) : 'Its receipts were submitted before.',
    [
      { text: 'Not now', style: 'cancel' },
      { text: 'Mark submitted', onPress: markSubmitted },
    ],
  );
}

/** "2 reimbursable receipts ($310.00) move to Submitted so you can track payment." */
function movingText(rows: readonly ReportRow[]): string {
  const receipts = new Set(rows.map(({ receiptId }) => receiptId)).size;
  // What has no exchange rate is claimed in its own currency.
  const amounts = new Map<string | undefined, Cents>();
  for (const { currency, amountCents } of rows) {
    amounts.set(currency, (amounts.get(currency) ?? 0) + amountCents);
  }
  const amount = joinAnd([...amounts].map(([currency, cents]) => formatCents(cents, currency)));
  const count = plural(receipts, 'reimbursable receipt');
  const verb = pluralVerb(receipts, 'moves', 'move');
  return `${count} (${amount}) ${verb} to Submitted so you can track payment.`;
}
