/*
 * Picks the message for an empty agenda and the button that helps most. A filter is looked at
 * first, then whether a calendar is connected, so the user is offered all shifts, a new shift or a
 * calendar connection. The wording follows the agenda view in the store.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import type { CalendarFilter } from '@/domain/shifts/calendar-entries';
import { useStore } from '@/store/store';
import { EmptyState } from '@/ui/components/empty-state';
import { FILTER_LABELS } from './entry-looks';
import { useConnectCalendar } from './use-connect-calendar';

type Props = {
  filter: CalendarFilter;
  onShowAll: () => void;
};

const WHEN = { day: 'on this day', month: 'this month' } as const;

/** What stands below the grid when the day, or the month, has nothing to list. */
export function AgendaEmpty({ filter, onShowAll }: Props) {
  const isConnected = useStore(({ calendar }) => calendar.provider !== null);
  // Every view but the month counts as a day, so a week view also reads "on this day".
  const unit = useStore(({ agendaView }) => (agendaView === 'month' ? 'month' : 'day'));
  const when = WHEN[unit];
  // Comes before the check of the calendar, as the filter alone may be what hides the shifts,
  // connected or not.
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
  return isConnected ? <Free title={title} unit={unit} /> : <NoCalendar title={title} />;
}

/**
 * Calls a hook itself, so it has to run on each render of its caller and not within a press
 * handler.
 */
function useAddShift() {
  const router = useRouter();
  return { label: 'Add shift', onPress: () => router.push(pathTo('shift', 'new')) };
}

function Free({ title, unit }: { title: string; unit: string }) {
  return (
    <EmptyState
      icon="calendar-clear-outline"
      title={title}
      message={`Add one yourself, or pick another ${unit}.`}
      action={{ ...useAddShift(), icon: 'add' }}
    />
  );
}

function NoCalendar({ title }: { title: string }) {
  const { connecting, connectAny } = useConnectCalendar();
  // Any connection under way blocks the button, whichever provider it is for.
  const isBusy = connecting !== null;
  return (
    <EmptyState
      icon="calendar-outline"
      title={title}
      message="Connect your calendar to find shifts automatically."
      action={{
        label: 'Connect calendar',
        icon: 'link-outline',
        onPress: connectAny,
        loading: isBusy,
        disabled: isBusy,
      }}
      secondaryAction={useAddShift()}
    />
  );
}
