import { useRouter } from 'expo-router';
import type { LeftOpen } from '@/domain/assignments/reimbursement-row';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { Id } from '@/domain/values/id';
import { lastById } from '@/domain/values/merge-by-id';
import type { Timestamp } from '@/domain/values/timestamp';
import { useStore } from '@/store/store';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { registerListRow } from '@/ui/components/list-row-types';
import {
  useAwaitingPayment,
  useCloseoutCandidates,
  useCloseoutStanding,
  useClosedWithOpenPay,
  usePayLeftOpen,
  useUnsentCents,
  useUnsentInvoice,
} from '../assignments/use-assignments';
import { ReimbursementRow } from '../reimbursement/reimbursement-row';
import { useWorkNow } from '../reports/use-work-now';

/** The assignments to close out, those with forgotten pay, then those whose money is on its way. */
export function Reimbursement() {
  const router = useRouter();
  const now = useWorkNow(useStore(({ shifts }) => shifts));
  const candidates = useCloseoutCandidates();
  const awaiting = useAwaitingPayment();
  // What was sent late of a closed one has a status of its own.
  const sent = lastById([...useClosedWithOpenPay(now), ...awaiting]);
  const open = (id: Id) => router.push(pathTo('closeout', id));
  // Who never closes an assignment has 240 of them after ten years.
  const { shown, toggle } = useCapped([
    ...candidates.map((assignment) => (
      <CloseoutRow
        key={assignment.id}
        assignment={assignment}
        now={now}
        onPress={() => open(assignment.id)}
      />
    )),
    ...sent.map((assignment) => (
      <SentRow
        key={assignment.id}
        assignment={assignment}
        now={now}
        onPress={() => open(assignment.id)}
      />
    )),
  ]);
  if (shown.length === 0) return null;
  return (
    <Card title="Reimbursement" mode="list">
      {shown}
      {toggle}
    </Card>
  );
}

type RowProps = { assignment: Assignment; now: Timestamp; onPress: () => void };

// Components of their own: receipts and pay are summed up only for the rows that are shown.
const CloseoutRow = registerListRow(function CloseoutRow(props: RowProps) {
  const { assignment, now, onPress } = props;
  const { dueCents, ...input } = useCloseoutStanding(assignment);
  return (
    <ReimbursementRow
      {...input}
      title={assignment.title}
      reimbursableCents={dueCents}
      leftOpen={useLeftOpen(assignment.id, now)}
      onPress={onPress}
    />
  );
});

const SentRow = registerListRow(function SentRow(props: RowProps) {
  const { assignment, now, onPress } = props;
  const { id, status, title } = assignment;
  return (
    <ReimbursementRow
      status={status}
      matchedCount={0}
      unmatchedCount={0}
      title={title}
      leftOpen={{ ...useLeftOpen(id, now), unsentCents: useUnsentCents(id) }}
      onPress={onPress}
    />
  );
});

function useLeftOpen(assignmentId: Id, now: Timestamp): LeftOpen {
  const pay = usePayLeftOpen(assignmentId, now);
  return {
    uninvoicedCents: pay.openCents,
    unconfirmedShifts: pay.unconfirmedShifts + pay.unacceptedShifts,
    hasUnsentInvoice: useUnsentInvoice(assignmentId) !== undefined,
  };
}
