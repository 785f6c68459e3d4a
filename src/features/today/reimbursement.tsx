import { useRouter } from 'expo-router';
import { reimbursementRowInput } from '@/domain/assignments/reimbursement-row';
import { pathTo } from '@/domain/paths';
import type { Id } from '@/domain/values/id';
import { Card } from '@/ui/components/card';
import { useAwaitingPayment, useCloseoutCandidates } from '../assignments/use-assignments';
import { ReimbursementRow } from '../reimbursement/reimbursement-row';
import { useCapped } from '@/ui/components/capped-list';

/** The assignments to close out, then those whose money is on its way. */
export function Reimbursement() {
  const router = useRouter();
  const candidates = useCloseoutCandidates();
  const awaiting = useAwaitingPayment();
  const open = (id: Id) => router.push(pathTo('closeout', id));
  // Who never closes an assignment has 240 of them after ten years.
  const { shown, toggle } = useCapped([
    ...candidates.map(({ assignment, report }) => (
      <ReimbursementRow
        key={assignment.id}
        {...reimbursementRowInput(assignment.status, report)}
        title={assignment.title}
        reimbursableCents={report.totals.dueCents}
        onPress={() => open(assignment.id)}
      />
    )),
    ...awaiting.map(({ id, title, status }) => (
      <ReimbursementRow
        key={id}
        status={status}
        matchedCount={0}
        unmatchedCount={0}
        title={title}
        onPress={() => open(id)}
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
