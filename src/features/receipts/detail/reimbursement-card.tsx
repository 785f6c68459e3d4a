/*
 * Shows how the repayment of a receipt stands and lets the user change it. The status picks the
 * view: nothing, a way to restore a dismissed receipt, or the claim with its buttons. The claim's
 * notes are worked out from the current allocations, while its direct changes go to the store by
 * receipt id. Marking as submitted takes a detour through a sheet; reimbursing and resetting write
 * at once.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import {
  allocatedCents,
  allocationsFor,
  isPaidBackWhole,
  receiptShares,
} from '@/domain/receipts/matching/allocations';
import { submissionMethodLabel } from '@/domain/receipts/reimbursement/submission-methods';
import type { Allocation } from '@/domain/records/allocation';
import type { Receipt, ReceiptStatus, ReimbursementState } from '@/domain/records/receipt';
import { joinAnd } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { settleUndo } from '@/ui/feedback/undo';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { SubmissionSheet } from '../../reimbursement/submission-sheet';
import { useMatchContext } from '../use-receipts';

type Props = { receipt: Receipt; status: ReceiptStatus };

/** How far the money of a receipt is on its way back. */
export function ReimbursementCard({ receipt, status }: Props) {
  // Calls no hooks itself. They sit in the components below, so the branch can change with the
  // status without upsetting the order of hooks.
  if (status === 'unmatched' || status === 'needs_no_shift') return null;
  return status === 'dismissed' ? <Dismissed receipt={receipt} /> : <Claim receipt={receipt} />;
}

function Dismissed({ receipt }: { receipt: Receipt }) {
  const restore = () => {
    // Comes before the write, so an undo still on offer from an earlier action is dealt with
    // before the receipt changes again.
    settleUndo();
    useStore.getState().setDismissed([receipt.id], false);
  };
  return (
    <Card title="Dismissed" mode="content">
      <Text style={type.small}>Not for any assignment, so it isn’t counted as unmatched.</Text>
      <Button label="Restore to unmatched" variant="secondary" size="md" onPress={restore} />
    </Card>
  );
}

function Claim({ receipt }: { receipt: Receipt }) {
  const { id, reimbursement, submittedOn } = receipt;
  const today = useToday();
  const [isSending, setIsSending] = useState(false);
  // Used for "reimbursed" and "none". The submitted state isn't set here, as the button for it
  // opens the sheet instead.
  const set = (state: ReimbursementState) => {
    settleUndo();
    useStore.getState().setReimbursement([id], state);
  };
  // Two fields steer the buttons. `submittedOn` decides the sent line and the label "Edit
  // submission", and `reimbursement` decides which button is highlighted. So a paid receipt that
  // keeps its date shows both "Edit submission" and a primary "Reimbursed". Spreading
  // `submittedOn` over the receipt hands `sentText` the narrowed, present date.
  return (
    <Card title="Reimbursement" mode="content">
      {submittedOn ? (
        <Text style={type.body}>{sentText({ ...receipt, submittedOn }, today)}</Text>
      ) : null}
      <SharedBy receipt={receipt} />
      <ButtonRow>
        <Button
          label={submittedOn ? 'Edit submission' : 'Submitted'}
          variant={reimbursement === 'submitted' ? 'primary' : 'secondary'}
          size="md"
          width="fill"
          onPress={() => setIsSending(true)}
        />
        <Button
          label="Reimbursed"
          variant={reimbursement === 'reimbursed' ? 'primary' : 'secondary'}
          size="md"
          width="fill"
          haptic="success"
          onPress={() => set('reimbursed')}
        />
      </ButtonRow>
      <StillDeducted receipt={receipt} />
      {reimbursement === 'none' ? null : (
        <View style={styles.reset}>
          <Button
            label="Reset to not submitted"
            variant="ghost"
            size="sm"
            onPress={() => set('none')}
          />
        </View>
      )}
      <SubmissionSheet
        visible={isSending}
        receiptIds={[id]}
        receipt={receipt}
        onClose={() => setIsSending(false)}
      />
    </Card>
  );
}

/** The buttons speak for the whole receipt, also for what another payer has paid already. */
function SharedBy({ receipt }: { receipt: Receipt }) {
  const { id, amountCents, classification, currency } = receipt;
  const { allocations, shifts, ...records } = useMatchContext();
  // A shift whose hospital can't be found adds no name, since `flatMap` drops the empty array.
  const names = allocationsFor(id, allocations).flatMap(
    ({ shiftId }) => hospitalOfShift(findById(shifts, shiftId), records)?.name ?? [],
  );
  const restCents = amountCents - allocatedCents(id, allocations);
  // The set merges shifts at hospitals of the same name. Take 10000 cents with 6000 and 2500 on
  // two shifts of one hospital: the parts are that one name and the remaining 1500, so the note
  // appears. The rest counts just for a reimbursable receipt, and not when it is zero or below.
  const parts = [
    ...new Set(names),
    ...(classification === 'reimbursable' && restCents > 0
      ? [`the ${formatCents(restCents, currency)} that no shift holds`]
      : []),
  ];
  // With a single part there is nobody else for the buttons to speak for, so no note is needed.
  return parts.length > 1 ? (
    <Text style={type.small}>What you choose here counts for {joinAnd(parts)}.</Text>
  ) : null;
}

/** A payer may have said no at first. Only the user knows what the money came for. */
function StillDeducted({ receipt }: { receipt: Receipt }) {
  const { allocations } = useMatchContext();
  const note =
    receipt.classification === 'tax_deductible' ? deductedNote(receipt, allocations) : undefined;
  return note ? <Text style={type.small}>{note}</Text> : null;
}

/**
 * The whole repayment is tested first, so its note wins over the one about parts. No note means
 * that there is nothing to explain.
 */
function deductedNote(receipt: Receipt, allocations: readonly Allocation[]): string | undefined {
  if (isPaidBackWhole(receipt, allocations)) {
    return 'Still deducted, as what an invoice brings is income. If this cost itself was paid back, choose “Reimbursable”.';
  }
  // Needs at least two shares with one still submitted. One reimbursed and one submitted share
  // bring the note; two that were never sent don't.
  const parts = receiptShares(receipt, allocations);
  return parts.length > 1 && parts.some(({ reimbursement }) => reimbursement === 'submitted')
    ? 'What no payer has paid back is deducted. If one still pays its part, choose “Reimbursable” until you have marked that paid.'
    : undefined;
}

/** "Sent via Portal on Mar 5" */
function sentText(
  { submittedVia, submittedOn }: Pick<Receipt, 'submittedVia'> & { submittedOn: DateKey },
  today: DateKey,
): string {
  // Without a method this part drops out, leaving "Sent on Mar 5".
  const via = submittedVia ? ` via ${submissionMethodLabel(submittedVia)}` : '';
  return `Sent${via} on ${formatDateBeside(submittedOn, today)}`;
}

const styles = StyleSheet.create({ reset: { alignItems: 'center' } });
