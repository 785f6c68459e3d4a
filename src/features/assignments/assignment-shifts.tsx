/*
 * Shows an assignment's shifts as a card whose title sums them up and whose rows open the single
 * shifts. The parent hands in the shifts and the amount spent; the list is cut to a capped part
 * with a control to toggle it. The id of the assignment travels as a parameter to the report
 * screen and to the form for a new shift.
 */
import { useRouter } from 'expo-router';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { Shift } from '@/domain/records/shift';
import { takesPlace } from '@/domain/shifts/confirmation';
import { plural } from '@/domain/text/phrases';
import type { Cents } from '@/domain/values/cents';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { openScreen } from '@/ui/navigation/open-screen';
import { ShiftRow } from '../shifts/shift-row';

type Props = { assignment: Assignment; shifts: readonly Shift[]; spentCents: Cents };

/** The shifts of an assignment, with what was spent for them. */
export function AssignmentShifts({ assignment, shifts, spentCents }: Props) {
  const router = useRouter();
  const { shown, toggle } = useCapped(shifts);
  // The number leaves out shifts that takesPlace rejects, while the rows and the empty state go by
  // the whole list. With three shifts of which one is rejected, the title counts 2 and three rows
  // can be shown.
  const count = plural(shifts.filter(takesPlace).length, 'shift');
  return (
    <Card
      title={`${count} · ${formatCents(spentCents)} spent`}
      mode="list"
      action={{
        label: 'Report',
        onPress: () =>
          openScreen({
            pathname: pathTo('reports'),
            params: { assignmentId: assignment.id },
          }),
      }}
    >
      {shown.map((shift) => (
        <ShiftRow
          key={shift.id}
          shift={shift}
          onPress={() => router.push(pathTo('shift', shift.id))}
        />
      ))}
      {toggle}
      {shifts.length === 0 ? (
        <EmptyState
          size="inline"
          icon="calendar-clear-outline"
          title="No shifts in this assignment yet"
          message="Add one, and its receipts roll up here."
          action={{
            label: 'Add shift',
            icon: 'add',
            // The new shift is given the assignment's first day as its start date, not today.
            onPress: () =>
              router.push({
                pathname: pathTo('shift', 'new'),
                params: { assignmentId: assignment.id, startDate: assignment.startDate },
              }),
          }}
        />
      ) : null}
    </Card>
  );
}
