import { useState } from 'react';
import { closeoutSummary, isReadyToClose } from '@/domain/assignments/close-out';
import { formatCents } from '@/domain/money/format-cents';
import type { Assignment } from '@/domain/records/assignment';
import type { ReportScope } from '@/domain/records/report';
import { dueRows, type ExpenseReport, type ReportRow } from '@/domain/reports/expense-report';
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
    // An assignment moves on with all that it is owed, and otherwise nothing that was sent before.
    const moving = assignment
      ? dueRows(closeoutSummary(assignment, records, sent.generatedAt).report)
      : unsentRows(sent);
    promptMarkSubmitted(moving, assignment, () => {
      settleUndo();
      const { setAssignmentStatus, markSharesSubmitted } = useStore.getState();
      // What was linked since is not in the file.
      const shareIds = unsentRows(sent).map(({ allocationId }) => allocationId);
      // Another phone may have moved the assignment on while the question stood there.
      const current = closingAssignment(scope);
      if (current) setAssignmentStatus(current.id, 'submitted', shareIds);
      else markSharesSubmitted(shareIds);
    });
  };

  return { withHistory, setWithHistory, run };
}

function isOver(assignment: Assignment | undefined): boolean {
  return assignment !== undefined && isReadyToClose(assignment, todayKey());
}

function unsentRows(report: ExpenseReport): ReportRow[] {
  return dueRows(report).filter(({ reimbursement }) => reimbursement === 'none');
}

function promptMarkSubmitted(
  rows: readonly ReportRow[],
  assignment: Assignment | undefined,
  markSubmitted: () => void,
): void {
  if (rows.length === 0) return;
  const receipts = new Set(rows.map(({ receiptId }) => receiptId)).size;
  // What has no exchange rate is claimed in its own currency.
  const amounts = new Map<string | undefined, Cents>();
  for (const { currency, amountCents } of rows) {
    amounts.set(currency, (amounts.get(currency) ?? 0) + amountCents);
  }
  const amount = joinAnd([...amounts].map(([currency, cents]) => formatCents(cents, currency)));
  const count = plural(receipts, 'reimbursable receipt');
  const verb = pluralVerb(receipts, 'moves', 'move');
  showDialog(
    assignment ? `Mark ${assignment.title} as submitted?` : 'Mark as submitted?',
    `${count} (${amount}) ${verb} to Submitted so you can track payment.`,
    [
      { text: 'Not now', style: 'cancel' },
      { text: 'Mark submitted', onPress: markSubmitted },
    ],
  );
}
