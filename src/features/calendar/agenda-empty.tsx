import { router } from 'expo-router';
import { pathTo } from '@/domain/paths';
import type { CalendarFilter } from '@/domain/shifts/calendar-entries';
import { EmptyState } from '@/ui/components/empty-state';
import { FILTER_LABELS } from './entry-looks';

type Props = {
  filter: CalendarFilter;
  onShowAll: () => void;
};

/** What stands below the grid when the day, or the month, has nothing to list. */
export function AgendaEmpty({ filter, onShowAll }: Props) {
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
  return (
    <EmptyState
      icon="calendar-clear-outline"
      title="No shifts on this day"
      message="Add one yourself, or pick another day."
      action={{
        label: 'Add shift',
        icon: 'add',
        onPress: () => router.push(pathTo('shift', 'new')),
      }}
    />
  );
}
