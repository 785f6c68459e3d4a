import { useState } from 'react';
import { formatCents } from '@/domain/money/format-cents';
import type { ReportScope } from '@/domain/records/report';
import type { ExpenseReport } from '@/domain/reports/expense-report';
import { plural, pluralVerb } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { exportReport } from '@/services/exports/expense-report';
import type { ExportFormat } from '@/services/exports/share-file';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { settleUndo } from '@/ui/feedback/undo';

/** Sends expense reports from a screen, and asks then whether their receipts count as submitted. */
export function useReportExport() {
  const [withHistory, setWithHistory] = useState(false);
  return {
    withHistory,
    setWithHistory,
    run: async (scope: ReportScope, format: ExportFormat) =>
      promptMarkSubmitted(scope, await exportReport(scope, format, { history: withHistory })),
  };
}

function activeAssignment(scope: ReportScope) {
  if (scope.kind !== 'assignment') return undefined;
  const assignment = findById(useStore.getState().assignments, scope.assignmentId);
  return assignment?.status === 'active' ? assignment : undefined;
}

function promptMarkSubmitted(scope: ReportScope, { rows, totals }: ExpenseReport): void {
  const { receipts } = useStore.getState();
  const receiptIds = [
    ...new Set(
      rows
        .filter(({ classification }) => classification === 'reimbursable')
        .map(({ receiptId }) => receiptId),
    ),
  ].filter((id) => findById(receipts, id));
  if (receiptIds.length === 0) return;

  const assignment = activeAssignment(scope);
  const count = plural(receiptIds.length, 'reimbursable receipt');
  const amount = formatCents(totals.reimbursableCents);
  const verb = pluralVerb(receiptIds.length, 'moves', 'move');
  const markSubmitted = () => {
    settleUndo();
    const { setAssignmentStatus, setReimbursement } = useStore.getState();
    if (!assignment) setReimbursement(receiptIds, 'submitted');
    // Another phone may have moved it on while the question stood there.
    else if (activeAssignment(scope)) setAssignmentStatus(assignment.id, 'submitted');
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
