/*
 * Shows a switch that pauses or resumes the reading of calendars. It keeps no state of its own:
 * its value comes from the stored connections, and a flip goes straight to setCalendarSyncPaused.
 */
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { setCalendarSyncPaused } from '@/services/calendars/calendar-settings';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';

/** Whether any source is paused: the switch then resumes them all. */
export function useCalendarSyncPaused(): boolean {
  // One paused source among several is enough for true, and without sources the result is false.
  // The list is reduced to a boolean inside the selector, so a newly built array never counts as a
  // change.
  return useStore(({ calendar }) =>
    sourceConnectionsOf(calendar).some((source) => connectionStateOf(source) === 'paused'),
  );
}

export function SyncPauseSetting() {
  const isPaused = useCalendarSyncPaused();
  return (
    <SectionRow
      label="Pause calendar sync"
      detail={
        isPaused
          ? 'Paused. New calendar events aren’t picked up until you turn this off.'
          : 'Stops reading your calendar for now. Shifts and suggestions you already have stay.'
      }
      toggle={{ value: isPaused, onValueChange: setCalendarSyncPaused }}
    />
  );
}
