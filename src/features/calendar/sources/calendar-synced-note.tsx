import { compareText } from '@/domain/text/compare-text';
import { Text } from '@/platform/text';
import { selectCalendarSources } from '@/store/selectors';
import { useStore } from '@/store/store';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';

/**
 * "Calendar synced 5m ago", for screens that show what comes from the calendars: all of them have
 * been read since then. Of one that never was, its own banner tells.
 */
export function CalendarSyncedNote() {
  useNow();
  const sources = useStore(selectCalendarSources);
  const [earliest] = sources.flatMap(({ lastSyncAt }) => lastSyncAt ?? []).sort(compareText);
  if (!earliest) return null;
  return <Text style={type.small}>{`Calendar synced ${relative(earliest)}`}</Text>;
}
