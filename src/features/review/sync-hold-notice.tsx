/*
 * Asks the user about calendars whose sync is on hold, one notice for each. A selector pairs every
 * hold that needs an answer with its title and text, and both the hook and the notices read that
 * list. Either answer is stored first, and then a new sync starts.
 */
import { StyleSheet, View } from 'react-native';
import {
  connectedSource,
  sourceConnectionsOf,
} from '@/domain/calendar/connection/source-connections';
import {
  holdsToAnswer,
  syncHoldText,
  syncHoldTitle,
} from '@/domain/calendar/review/held-calendars';
import type { CalendarMirror, MirrorRelease } from '@/domain/records/calendar-mirror';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { space } from '@/ui/theme/tokens';

type HeldCalendar = {
  readonly held: CalendarMirror;
  readonly title: string;
  readonly text: string;
};

const selectHeldCalendars = selector(
  ['calendar', 'calendarMirror', 'shifts'],
  ({ calendar, calendarMirror, shifts }): readonly HeldCalendar[] =>
    holdsToAnswer(calendarMirror, sourceConnectionsOf(calendar)).flatMap((held) => {
      const { calendarId, hold, provider } = held;
      const source = connectedSource(calendar, provider);
      // Searched only within the source of this provider, since another source may use the same
      // calendar id. It is undefined when the source or the calendar isn't found, and the title is
      // then made without a name.
      const name = source?.calendars.find(({ id }) => id === calendarId)?.name;
      const title = syncHoldTitle(provider, name);
      // A mirror without a hold has nothing to ask, and the empty array drops it.
      return hold ? [{ held, title, text: syncHoldText(hold, shifts) }] : [];
    }),
);

/** Whether a calendar waits for that answer, and may have more to offer. */
export function useIsSyncHeld(): boolean {
  return useStore(selectHeldCalendars).length > 0;
}

/** Asks whether so many events really vanished from a calendar, before any shift goes with them. */
export function SyncHoldNotice() {
  // The key joins provider and calendar id, as the id alone may not be unique.
  return useStore(selectHeldCalendars).map(({ held, title, text }) => (
    <View key={`${held.provider}:${held.calendarId}`} style={styles.notice}>
      <Callout tone="warn" title={title} body={text} />
      <ButtonRow>
        <Button
          label="Keep everything"
          variant="secondary"
          size="md"
          width="fill"
          onPress={() => release(held, 'keep')}
        />
        <Button
          label="Apply changes"
          size="md"
          width="fill"
          onPress={() => release(held, 'apply')}
        />
      </ButtonRow>
    </View>
  ));
}

/**
 * The answer has to be in the store before the sync starts, so that the new round can find it.
 * Nothing waits for that round: the buttons return at once.
 */
function release(held: CalendarMirror, answer: MirrorRelease): void {
  useStore.getState().releaseCalendarHold(held, answer);
  const failed = reportHandledAs('calendarSync', { level: 'warning', detail: { event: 'round' } });
  // The sync code is loaded only when an answer is given. One handler at the end of the chain
  // catches both a failed load and a failed sync.
  import('@/services/calendars/sync-calendar')
    .then(({ syncCalendar }) => syncCalendar())
    .catch(failed);
}

const styles = StyleSheet.create({ notice: { gap: space.sm } });
