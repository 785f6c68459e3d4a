/*
 * Asks before a calendar source is removed, removes it, and shows a dialog if that fails. Two ways
 * lead to the same removal: a hook that also tracks whether it is running, and a plain function
 * that asks about the sample calendar. Both hand their texts on to the removal, so the title of a
 * failure fits the question that was asked.
 */
import { CALENDAR_KINDS, providerLabel } from '@/domain/calendar/providers/calendar-kinds';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { messageOf } from '@/domain/values/message-of';
import { leaveCalendarSource } from '@/services/calendars/leave-calendar';
import { removeSampleCalendar, sampleAmongOwn } from '@/services/calendars/leave-sample';
import { reportHandled } from '@/services/error-reports/reporter';
import { showDialog, showDialogLater } from '@/ui/feedback/dialog';
import { useBusyAction } from '@/ui/feedback/use-busy-action';

type Texts = {
  readonly title: string;
  readonly message: string;
  readonly failure: string;
};

/** What the user reads before one of several sources is removed. */
export function removalTexts({ accountLabel, provider }: CalendarSourceConnection): Texts {
  // An empty account label counts as missing, and the provider's label is tried next. With
  // neither, the title is "Remove Calendar?".
  return {
    title: `Remove ${accountLabel || (providerLabel(provider) ?? 'Calendar')}?`,
    message: CALENDAR_KINDS[provider].isSample
      ? 'The sample shifts go too. What you added yourself stays.'
      : 'Shifts you already added stay in Velno. New events from this source aren’t picked up until you add it again.',
    failure: 'Could not remove the calendar',
  };
}

/** Asks whether to leave a source, and does. */
export function useRemoveSource(provider: CalendarProviderId, texts: Texts) {
  const { busy, run } = useBusyAction();
  // The busy state covers the removal alone: it starts with the button in the dialog, not when the
  // question opens.
  const remove = () => run('remove', () => removeSource(provider, texts));
  return {
    isRemoving: busy !== null,
    askToRemove: () => showDialog(texts.title, texts.message, buttonsFor(remove)),
  };
}

/**
 * Asks whether the sample goes, now that a calendar of the user's own stands beside it. Only who
 * made use of its shifts still has it then.
 */
export function askAboutSample(): void {
  const sample = sampleAmongOwn();
  if (!sample) return;
  const texts = removalTexts(sample);
  // There is no component here to show progress, so the removal runs without the busy action that
  // the hook uses.
  const remove = () => removeSource(sample.provider, texts);
  showDialogLater(texts.title, texts.message, buttonsFor(remove));
}

/**
 * The promise can be left unawaited because removeSource handles a failed removal itself. The
 * const assertion keeps the styles as literal types, not plain strings.
 */
const buttonsFor = (remove: () => Promise<unknown>) =>
  [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Remove', style: 'destructive', onPress: () => void remove() },
  ] as const;

/**
 * Resolves after a failure too, so a caller can't tell from the promise whether the source is
 * gone.
 */
async function removeSource(provider: CalendarProviderId, { failure }: Texts): Promise<void> {
  try {
    // Awaited inside the try for both branches; without that, a rejected removal would slip past
    // the catch below.
    await (CALENDAR_KINDS[provider].isSample
      ? removeSampleCalendar()
      : leaveCalendarSource(provider));
  } catch (error) {
    const detail = { event: 'connect', operation: 'removeSource' };
    reportHandled(error, { area: 'calendarSync', detail });
    showDialog(failure, messageOf(error));
  }
}
