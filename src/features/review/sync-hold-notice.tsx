import { StyleSheet, View } from 'react-native';
import {
  connectedSource,
  sourceConnectionsOf,
} from '@/domain/calendar/connection/source-connections';
import { holdsToAnswer, syncHoldTitle } from '@/domain/calendar/review/held-calendars';
import type { CalendarMirror, MirrorRelease } from '@/domain/records/calendar-mirror';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { space } from '@/ui/theme/tokens';

type HeldCalendar = { readonly held: CalendarMirror; readonly name: string | undefined };

const selectHeldCalendars = selector(
  ['calendar', 'calendarMirror'],
  ({ calendar, calendarMirror }): readonly HeldCalendar[] =>
    holdsToAnswer(calendarMirror, sourceConnectionsOf(calendar)).map((held) => {
      const source = connectedSource(calendar, held.provider);
      return { held, name: source?.calendars.find(({ id }) => id === held.calendarId)?.name };
    }),
);

/** Asks whether so many events really vanished from a calendar, before any shift goes with them. */
export function SyncHoldNotice() {
  return useStore(selectHeldCalendars).map(({ held, name }) => (
    <View key={`${held.provider}:${held.calendarId}`} style={styles.notice}>
      <Callout
        tone="warn"
        title={syncHoldTitle(held.provider, name)}
        body="We didn't change anything. If you removed those events, apply the changes: their shifts go to review, nothing is deleted."
      />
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

function release(held: CalendarMirror, answer: MirrorRelease): void {
  useStore.getState().releaseCalendarHold(held, answer);
  const failed = reportHandledAs('calendarSync', { level: 'warning', detail: { event: 'round' } });
  import('@/services/calendars/sync-calendar')
    .then(({ syncCalendar }) => syncCalendar())
    .catch(failed);
}

const styles = StyleSheet.create({ notice: { gap: space.sm } });
