/*
 * Lists the upcoming shifts it is given, and fills an empty list with the one hint that fits:
 * connect a calendar, accept a possible shift, or add one by hand. Below either, it points out an
 * assignment's days without shifts if they start before the last shift shown. The hints lead to
 * the review page or to the page of a new shift, which `AddShifts` opens with the assignment and
 * start day filled in.
 */
import { useRouter } from 'expo-router';
import {
  blocksWithoutShifts,
  nextWithoutShifts,
  type DaysWithoutShifts,
} from '@/domain/assignments/days-without-shifts';
import { laterDay } from '@/domain/dates/calendar-days';
import { pathTo, toParam } from '@/domain/paths';
import { shiftOwningDay } from '@/domain/shifts/shift-days';
import { plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { useToday } from '@/ui/now';
import { useConnectCalendar } from '../calendar/sources/use-connect-calendar';
import type { UpcomingShifts as Upcoming } from '../calendar/use-calendar-entries';
import { useReviewCounts } from '../review/use-review-queue';
import { ShiftRow } from '../shifts/shift-row';

/** The next shifts, or how to get some. */
export function UpcomingShifts({ hero, upcoming }: Upcoming) {
  const router = useRouter();
  const hasCalendar = useStore(({ calendar }) => calendar.provider !== null);
  const last = upcoming.at(-1);
  // The day before which forgotten days are looked for: that of the last shift in the list, or the
  // hero's first day when the list is empty. This counts on the list being in order of time. With
  // neither, `ForgottenDays` isn't drawn.
  const lastDay = last ? shiftOwningDay(last) : hero?.entry.from;
  // The order of the checks matters: without a calendar the offer to connect one wins, even if the
  // hero is a suggestion.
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
      {lastDay ? <ForgottenDays before={lastDay} /> : null}
    </Card>
  );
}

const addShift = pathTo('shift', 'new');

function OnlyPossibleShifts() {
  const router = useRouter();
  // From two on, the button carries the number; with one or none it does without.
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

/**
 * The parts of the state that both selectors are built on. `today` isn't among them, so it is
 * passed in with each call.
 */
const WITHOUT_SHIFTS = ['assignmentSuggestions', 'assignments', 'hospitals', 'shifts'] as const;
const selectBlocksWithoutShifts = selector(WITHOUT_SHIFTS, blocksWithoutShifts);
const selectNextWithoutShifts = selector(WITHOUT_SHIFTS, nextWithoutShifts);

function NoShifts() {
  const today = useToday();
  const days = useStore((state) => selectNextWithoutShifts(state, today));
  return <AddShifts title="No upcoming shifts" days={days} />;
}

/** A booked week that the next shifts pass over, as nobody has entered its own. */
function ForgottenDays({ before }: { before: DateKey }) {
  const today = useToday();
  // Just the first block is looked at. There may be none, hence the check of `days` below.
  const [days] = useStore((state) => selectBlocksWithoutShifts(state, today));
  // A block that starts on the day of `before` itself is left out: if that is the 10th, one from
  // the 9th is shown and one from the 10th isn't.
  return days && days.startDate < before ? (
    <AddShifts title="Days without shifts" days={days} />
  ) : null;
}

function AddShifts({ title, days }: { title: string; days: DaysWithoutShifts | undefined }) {
  const router = useRouter();
  const today = useToday();
  // The start never lies in the past: for a block from the 3rd, seen on the 5th, the 5th is passed
  // on. Without a block this is undefined, and the page opens without parameters.
  const params = days && {
    assignmentId: toParam(days.assignmentId),
    startDate: laterDay(days.startDate, today),
  };
  return (
    <EmptyState
      size="inline"
      icon="calendar-outline"
      title={title}
      message={
        days
          ? `“${days.title}” has no shifts yet. Add them, and their pay and receipts count.`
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

function NoCalendar() {
  const router = useRouter();
  const { connecting, connectAny } = useConnectCalendar();
  // While a connection is being made, the first button shows it and the second is disabled, so
  // that nobody leaves for the shift page halfway.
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
