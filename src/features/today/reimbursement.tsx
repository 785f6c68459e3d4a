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
  useOverWithOpenPay,
  usePayLeftOpen,
  useUnsentCents,
  useUnsentInvoice,
} from '../assignments/use-assignments';
import { ReimbursementRow } from '../reimbursement/reimbursement-row';
import { useWorkNow } from '../reports/use-work-now';

/**
 * The assignments to close out, then those whose money is on its way. First of all come those with pay to
 * ask for: among many that wait for nothing but a tap, it would be forgotten.
 */
export function Reimbursement() {
  const router = useRouter();
  const now = useWorkNow(useStore(({ shifts }) => shifts));
  const candidates = useCloseoutCandidates();
  const awaiting = useAwaitingPayment();
  const unpaid = useOverWithOpenPay(now);
  // What was sent late of a closed one has a status of its own.
  const sent = lastById([...unpaid.filter(({ status }) => status === 'closed'), ...awaiting]);
  const places = new Map(unpaid.map(({ id }, place) => [id, place]));
  const placeOf = ({ assignment }: { assignment: Assignment }) =>
    places.get(assignment.id) ?? unpaid.length;
  const rows = [
    ...candidates.map((assignment) => ({ assignment, Row: CloseoutRow })),
    ...sent.map((assignment) => ({ assignment, Row: SentRow })),
  ].sort((a, b) => placeOf(a) - placeOf(b));
  // Who never closes an assignment has 240 of them after ten years.
  const { shown, toggle } = useCapped(
    rows.map(({ assignment, Row }) => (
      <Row
        key={assignment.id}
        assignment={assignment}
        now={now}
        onPress={() => router.push(pathTo('closeout', assignment.id))}
      />
    )),
  );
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
    lacksRate: pay.lacksRate,
    hasUnsentInvoice: useUnsentInvoice(assignmentId) !== undefined,
  };
}
