/*
 * Shows a switch that pauses or resumes calendar reading, with its value taken from the calendar
 * record in the store and each flip passed to setCalendarSyncPaused.
 */
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import { setCalendarSyncPaused } from '@/services/calendars/calendar-settings';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';

/** Of the primary source; the others are paused and resumed with it. */
export function useCalendarSyncPaused(): boolean {
  // The calendar record itself is passed as the connection, so a pause found only on another
  // source would not turn the switch on.
  return useStore(({ calendar }) => connectionStateOf(calendar) === 'paused');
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
