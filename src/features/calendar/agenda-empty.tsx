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

/** What stands below the grid when the day, or the month, has nothing to list. */
export function AgendaEmpty({ filter, onShowAll }: Props) {
  const isConnected = useStore(({ calendar }) => calendar.provider !== null);
  if (filter !== 'all') {
    return (
      <EmptyState
        icon="funnel-outline"
        title={`Nothing ${FILTER_LABELS[filter].toLowerCase()} on this day`}
        message="Show all to see every shift on this day."
        action={{ label: 'Show all', onPress: onShowAll }}
      />
    );
  }
  return isConnected ? <FreeDay /> : <NoCalendar />;
}

function useAddShift() {
  const router = useRouter();
  return { label: 'Add shift', onPress: () => router.push(pathTo('shift', 'new')) };
}

function FreeDay() {
  return (
    <EmptyState
      icon="calendar-clear-outline"
      title="No shifts on this day"
      message="Add one yourself, or pick another day."
      action={{ ...useAddShift(), icon: 'add' }}
    />
  );
}

function NoCalendar() {
  const { connecting, connectAny } = useConnectCalendar();
  const isBusy = connecting !== null;
  return (
    <EmptyState
      icon="calendar-outline"
      title="No shifts on this day"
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
