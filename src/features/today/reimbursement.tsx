import { useRouter } from 'expo-router';
import type { CloseoutSummary } from '@/domain/assignments/close-out';
import { reimbursementRowInput, type LeftOpen } from '@/domain/assignments/reimbursement-row';
import { takesShifts } from '@/domain/assignments/taking-shifts';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { Id } from '@/domain/values/id';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { registerListRow } from '@/ui/components/list-row-types';
import {
  useAwaitingPayment,
  useCloseoutCandidates,
  useUnansweredWork,
  useUninvoicedCents,
  useUnsentCents,
} from '../assignments/use-assignments';
import { ReimbursementRow } from '../reimbursement/reimbursement-row';

/** The assignments to close out, then those whose money is on its way. */
export function Reimbursement() {
  const router = useRouter();
  const candidates = useCloseoutCandidates();
  const awaiting = useAwaitingPayment();
  const open = (id: Id) => router.push(pathTo('closeout', id));
  // Who never closes an assignment has 240 of them after ten years.
  const { shown, toggle } = useCapped([
    ...candidates.map((candidate) => (
      <CloseoutRow
        key={candidate.assignment.id}
        {...candidate}
        onPress={() => open(candidate.assignment.id)}
      />
    )),
    ...awaiting.map((assignment) => (
      <AwaitingRow
        key={assignment.id}
        assignment={assignment}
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

type CloseoutProps = CloseoutSummary & { onPress: () => void };

// Components of their own: the pay is worked out only for the rows that are shown.
const CloseoutRow = registerListRow(function CloseoutRow(props: CloseoutProps) {
  const { assignment, report, onPress } = props;
  return (
    <ReimbursementRow
      {...reimbursementRowInput(assignment.status, report)}
      title={assignment.title}
      reimbursableCents={report.totals.dueCents}
      leftOpen={useLeftOpen(assignment.id)}
      onPress={onPress}
    />
  );
});

type AwaitingProps = { assignment: Assignment; onPress: () => void };

const AwaitingRow = registerListRow(function AwaitingRow({ assignment, onPress }: AwaitingProps) {
  const { id, status, title } = assignment;
  const work = useLeftOpen(id);
  const unsentCents = useUnsentCents(id);
  return (
    <ReimbursementRow
      status={status}
      matchedCount={0}
      unmatchedCount={0}
      title={title}
      // Once it has ended, no more pay is awaited.
      leftOpen={takesShifts(assignment) ? { ...work, unsentCents } : { unsentCents }}
      onPress={onPress}
    />
  );
});

function useLeftOpen(assignmentId: Id): LeftOpen {
  return {
    uninvoicedCents: useUninvoicedCents(assignmentId),
    unconfirmedShifts: useUnansweredWork(assignmentId)?.unconfirmed,
  };
}
