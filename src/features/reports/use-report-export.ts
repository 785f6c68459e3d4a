import { useState } from 'react';
import { formatCents } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import type { ReportScope } from '@/domain/records/report';
import { dueRows, type ExpenseReport } from '@/domain/reports/expense-report';
import { plural, pluralVerb } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { exportReport } from '@/services/exports/expense-report';
import type { ExportFormat } from '@/services/exports/share-file';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { settleUndo } from '@/ui/feedback/undo';

/**
 * Sends expense reports from a screen, and asks then whether what they claim counts as submitted.
 * `notYetSubmitted` leaves out what was sent before.
 */
export function useReportExport({ notYetSubmitted = false } = {}) {
  const [withHistory, setWithHistory] = useState(false);
  return {
    withHistory,
    setWithHistory,
    run: async (scope: ReportScope, format: ExportFormat) => {
      const options = { history: withHistory, notYetSubmitted };
      promptMarkSubmitted(scope, await exportReport(scope, format, options));
    },
  };
}

function activeAssignment(scope: ReportScope) {
  if (scope.kind !== 'assignment') return undefined;
  const assignment = findById(useStore.getState().assignments, scope.assignmentId);
  return assignment?.status === 'active' ? assignment : undefined;
}

function promptMarkSubmitted(scope: ReportScope, report: ExpenseReport): void {
  const assignment = activeAssignment(scope);
  const due = dueRows(report);
  // An assignment moves on with all that it is owed; otherwise nothing moves that was sent before.
  const rows = assignment ? due : due.filter(({ reimbursement }) => reimbursement === 'none');
  if (rows.length === 0) return;

  const receipts = new Set(rows.map(({ receiptId }) => receiptId)).size;
  const inDollars = rows.filter(({ currency }) => currency === undefined);
  const amount = formatCents(sumCents(inDollars.map(({ amountCents }) => amountCents)));
  const count = plural(receipts, 'reimbursable receipt');
  const verb = pluralVerb(receipts, 'moves', 'move');
  const markSubmitted = () => {
    settleUndo();
    const { setAssignmentStatus, markSharesSubmitted } = useStore.getState();
    // What was linked since is not in the file.
    const shareIds = rows.map(({ allocationId }) => allocationId);
    // Another phone may have moved the assignment on while the question stood there.
    const current = activeAssignment(scope);
    if (current) setAssignmentStatus(current.id, 'submitted', shareIds);
    else markSharesSubmitted(shareIds);
  };
  showDialog(
    assignment ? `Mark ${assignment.title} as submitted?` : 'Mark as submitted?',
    `${count} (${amount}) ${verb} to Submitted so you can track payment.`,
    [
      { text: 'Not now', style: 'cancel' },
      { text: 'Mark submitted', onPress: markSubmitted },
    ],
  );
}
