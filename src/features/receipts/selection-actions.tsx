/*
 * Routes a choice from the bulk bar to the function that carries it out on the selected receipts.
 * Paying, dismissing and auto-matching end the selection right after their call. Deletion is
 * handed `end` instead, and submission opens a sheet that runs it after a save.
 */
import { useState } from 'react';
import { SubmissionSheet } from '../reimbursement/submission-sheet';
import { autoMatch, bulkDelete, bulkDismiss, markPaid } from './bulk-actions';
import { ReceiptBulkBar, type BulkAction } from './receipt-bulk-bar';
import type { ReceiptSelection } from './receipt-selection';

/** What can be done with the selected receipts, which ends the selection. */
export function SelectionActions({ selection }: { selection: ReceiptSelection }) {
  const { isOn, receipts, hidden, end } = selection;
  const [submitting, setSubmitting] = useState(false);
  const act = (action: BulkAction) => {
    switch (action) {
      case 'submitted':
        // The selection stays on while the sheet is open, so closing it without a save leaves the
        // same receipts picked.
        setSubmitting(true);
        break;
      case 'paid':
        markPaid(receipts);
        end();
        break;
      case 'dismiss':
        bulkDismiss(receipts);
        end();
        break;
      case 'delete':
        bulkDelete(receipts, end);
        break;
    }
  };
  return (
    <>
      {isOn ? (
        <ReceiptBulkBar
          count={receipts.length}
          hidden={hidden}
          onAutoMatch={() => {
            autoMatch(receipts);
            end();
          }}
          onAction={act}
        />
      ) : null}
      <SubmissionSheet
        visible={submitting}
        receiptIds={receipts.map(({ id }) => id)}
        onClose={() => setSubmitting(false)}
        onSaved={end}
      />
    </>
  );
}
