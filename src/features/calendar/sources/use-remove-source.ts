import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { messageOf } from '@/domain/values/message-of';
import { leaveCalendarSource } from '@/services/calendars/leave-calendar';
import { reportHandled } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { useBusyAction } from '@/ui/feedback/use-busy-action';

type Texts = {
  readonly title: string;
  readonly message: string;
  readonly failure: string;
};

/** Asks whether to leave a source, and does. */
export function useRemoveSource(provider: CalendarProviderId, texts: Texts) {
  const { busy, run } = useBusyAction();

  async function remove(): Promise<void> {
    try {
      await leaveCalendarSource(provider);
      if (CALENDAR_KINDS[provider].isSample) useStore.getState().removeSampleFindings();
    } catch (error) {
      const detail = { event: 'connect', operation: 'removeSource' };
      reportHandled(error, { area: 'calendarSync', detail });
      showDialog(texts.failure, messageOf(error));
    }
  }

  return {
    isRemoving: busy !== null,
    askToRemove: () =>
      showDialog(texts.title, texts.message, [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Remove', style: 'destructive', onPress: () => void run('remove', remove) },
      ]),
  };
}
