import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';

/** "Calendar synced 5m ago", for screens that show what comes from the calendar. */
export function CalendarSyncedNote() {
  useNow();
  const lastSyncAt = useStore(({ calendar }) => calendar.lastSyncAt);
  if (!lastSyncAt) return null;
  return <Text style={type.small}>{`Calendar synced ${relative(lastSyncAt)}`}</Text>;
}
