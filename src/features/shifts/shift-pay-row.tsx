/*
 * Draws one list row for a pay estimate: the expected amount, a request for the hours, or a
 * request for a rate that opens the assignment when pressed.
 */
import { useRouter } from 'expo-router';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { ShiftPayEstimate } from '@/domain/shifts/shift-details';
import { ListRow } from '@/ui/components/list-row';

/**
 * A shift without an assignment has no row here, so the caller has to rule that case out first.
 */
type Props = { estimate: Exclude<ShiftPayEstimate, { kind: 'unassigned' }> };

/** What a shift should pay, or what is missing to tell. */
export function ShiftPayRow({ estimate }: Props) {
  const router = useRouter();
  if (estimate.kind === 'priced') {
    return (
      <ListRow
        icon="cash-outline"
        title="Expected pay"
        subtitle={estimate.basis}
        value={formatCents(estimate.cents)}
      />
    );
  }
  if (estimate.kind === 'no_hours') {
    return (
      <ListRow
        icon="time-outline"
        title="Add the hours"
        subtitle="Set when it starts and ends to see what this shift pays"
      />
    );
  }
  // Both other kinds have returned above, so what remains carries the id of the assignment to
  // open.
  return (
    <ListRow
      icon="cash-outline"
      title="Add a pay rate"
      subtitle="Set the assignment’s rate to see what this shift pays"
      onPress={() => router.push(pathTo('assignment', estimate.assignmentId))}
    />
  );
}
