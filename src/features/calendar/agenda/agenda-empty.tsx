/*
 * Picks the message for an empty agenda and the action that fits it. An active filter wins over
 * everything, and otherwise a connected calendar decides between adding a shift and connecting one
 * first. The chosen day is passed down to both of the latter, so that a new shift starts out from
 * it.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import type { CalendarFilter } from '@/domain/shifts/calendar-entries';
import type { DateKey } from '@/domain/values/date-key';
import { useStore } from '@/store/store';
import { EmptyState } from '@/ui/components/empty-state';
import { FILTER_LABELS } from '../entry-looks';
import { useConnectCalendar } from '../sources/use-connect-calendar';

type Props = {
  /** The day that is chosen. */
  day: DateKey;
  filter: CalendarFilter;
  onShowAll: () => void;
};

const WHEN = { day: 'on this day', month: 'this month' } as const;

/** What stands below the grid when the day, or the month, has nothing to list. */
export function AgendaEmpty({ day, filter, onShowAll }: Props) {
  const isConnected = useStore(({ calendar }) => calendar.provider !== null);
  // A week view is treated as a day here: only 'month' gives "this month".
  const unit = useStore(({ agendaView }) => (agendaView === 'month' ? 'month' : 'day'));
  const when = WHEN[unit];
  // With a filter on, shifts of other kinds may still exist, so "No shifts" could be untrue. This
  // has to be settled before the calendar is looked at.
  if (filter !== 'all') {
    return (
      <EmptyState
        icon="funnel-outline"
        title={`Nothing ${FILTER_LABELS[filter].toLowerCase()} ${when}`}
        message={`Show all to see every shift ${when}.`}
        action={{ label: 'Show all', onPress: onShowAll }}
      />
    );
  }
  const title = `No shifts ${when}`;
  return isConnected ? (
    <Free title={title} unit={unit} day={day} />
  ) : (
    <NoCalendar title={title} day={day} />
  );
}

/**
 * Uses the router hook, so callers run it while rendering and spread or pass on the action it
 * returns.
 */
function useAddShift(startDate: DateKey) {
  const router = useRouter();
  return {
    label: 'Add shift',
    // The date travels as a route parameter. In the month view it is still the single chosen day,
    // not the first of the month.
    onPress: () => router.push({ pathname: pathTo('shift', 'new'), params: { startDate } }),
  };
}

function Free({ title, unit, day }: { title: string; unit: string; day: DateKey }) {
  return (
    <EmptyState
      icon="calendar-clear-outline"
      title={title}
      message={`Add one yourself, or pick another ${unit}.`}
      action={{ ...useAddShift(day), icon: 'add' }}
    />
  );
}

function NoCalendar({ title, day }: { title: string; day: DateKey }) {
  const { connecting, connectAny } = useConnectCalendar();
  // True for a connection to any provider, so a second one can't be started from here meanwhile.
  const isBusy = connecting !== null;
  return (
    <EmptyState
      icon="calendar-outline"
      title={title}
      message="Connect your calendar to find shifts automatically."
      action={{
        label: 'Connect calendar',
        icon: 'link-outline',
        // Called without the press event, and its result is discarded.
        onPress: () => void connectAny(),
        loading: isBusy,
        disabled: isBusy,
      }}
      secondaryAction={useAddShift(day)}
    />
  );
}
