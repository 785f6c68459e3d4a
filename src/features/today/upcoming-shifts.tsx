import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { nearestFirst } from '@/domain/assignments/assignment-shifts';
import { pathTo, toParam } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { useToday } from '@/ui/now';
import { useActiveAssignments } from '../assignments/use-assignments';
import { useConnectCalendar } from '../calendar/sources/use-connect-calendar';
import type { UpcomingShifts as Upcoming } from '../calendar/use-calendar-entries';
import { useReviewCounts } from '../review/use-review-queue';
import { ShiftRow } from '../shifts/shift-row';
import { useActiveShifts } from '../shifts/use-shifts';

/** The next shifts, or how to get some. */
export function UpcomingShifts({ hero, upcoming }: Upcoming) {
  const router = useRouter();
  const hasCalendar = useStore(({ calendar }) => calendar.provider !== null);
  return (
    <Card
      title="Upcoming shifts"
      mode="list"
      action={{ label: 'All shifts', onPress: () => router.navigate(pathTo('shifts')) }}
    >
      {upcoming.map((shift) => (
        <ShiftRow
          key={shift.id}
          shift={shift}
          onPress={() => router.push(pathTo('shift', shift.id))}
        />
      ))}
      {upcoming.length > 0 ? null : !hasCalendar ? (
        <NoCalendar />
      ) : hero?.kind === 'suggestion' ? (
        <OnlyPossibleShifts />
      ) : (
        <NoShifts />
      )}
    </Card>
  );
}

const addShift = pathTo('shift', 'new');

function OnlyPossibleShifts() {
  const router = useRouter();
  const { shifts } = useReviewCounts();
  return (
    <EmptyState
      size="inline"
      icon="calendar-outline"
      title="No confirmed shifts yet"
      message="Accept the possible shift from your calendar to see it here."
      action={{
        label: shifts > 1 ? `Review ${plural(shifts, 'possible shift')}` : 'Review possible shift',
        onPress: () => router.push(pathTo('review')),
      }}
    />
  );
}

function NoShifts() {
  const router = useRouter();
  const today = useToday();
  const empty = useEmptyAssignment(today);
  const params = empty && {
    assignmentId: toParam(empty.id),
    startDate: empty.startDate > today ? empty.startDate : today,
  };
  return (
    <EmptyState
      size="inline"
      icon="calendar-outline"
      title="No upcoming shifts"
      message={
        empty
          ? `“${empty.title}” has no shifts yet. Add them, and their pay and receipts count.`
          : 'Add your next shift to match receipts to it as you go.'
      }
      action={{
        label: 'Add shift',
        icon: 'add',
        onPress: () => router.push({ pathname: addShift, params }),
      }}
    />
  );
}

/** An assignment that is under way or ahead, and to which no shift belongs: the nearest one. */
function useEmptyAssignment(today: DateKey): Assignment | undefined {
  const active = useActiveAssignments();
  const shifts = useActiveShifts();
  return useMemo(() => {
    const worked = new Set(shifts.map(({ assignmentId }) => assignmentId));
    const empty = active.filter(({ id, endDate }) => endDate >= today && !worked.has(id));
    return nearestFirst(empty, today)[0];
  }, [active, shifts, today]);
}

function NoCalendar() {
  const router = useRouter();
  const { connecting, connectAny } = useConnectCalendar();
  const isConnecting = connecting !== null;
  return (
    <EmptyState
      size="inline"
      icon="calendar-outline"
      title="Find your shifts automatically"
      message="Connect the calendar you keep shifts in. It’s read-only, and nothing becomes a shift until you accept it."
      action={{
        label: 'Connect calendar',
        loading: isConnecting,
        onPress: () => void connectAny(),
      }}
      secondaryAction={{
        label: 'Add a shift myself',
        disabled: isConnecting,
        onPress: () => router.push(addShift),
      }}
    />
  );
}
