/*
 * Offers a button for each available calendar provider, and a form for a schedule feed where feeds
 * are available. `useConnectCalendar` holds which provider is being connected. While one is, all
 * provider buttons are disabled and that one shows its progress.
 */
import { StyleSheet, View } from 'react-native';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import { Text } from '@/platform/text';
import type { CalendarProvider } from '@/services/calendars/calendar-provider';
import { availableProviders } from '@/services/calendars/calendar-providers';
import { icsFeedAvailable } from '@/services/calendars/feed-connection';
import { Button } from '@/ui/components/button';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { IcsFeedConnect } from '../calendar/sources/schedule-feed';
import { firstEventsNote, useConnectCalendar } from '../calendar/sources/use-connect-calendar';

/** The ways to connect a first calendar. */
export function ConnectCalendar() {
  const { connecting, connect } = useConnectCalendar();
  // Providers that are reached by a link get no button here, since pressing one could not supply
  // the link.
  const available = availableProviders().filter(({ id }) => CALENDAR_KINDS[id].access !== 'link');
  // The user's own calendars first, as in the first steps.
  const isSample = ({ id }: CalendarProvider) => CALENDAR_KINDS[id].isSample;
  // Both filters keep the given order within their group. Of a sample, A and B, this makes A, B
  // and the sample. Only the first button is primary, and a sample never is, so with nothing but
  // samples there is no primary button.
  const providers = [...available.filter((one) => !isSample(one)), ...available.filter(isSample)];
  return (
    <View style={styles.block}>
      <View style={styles.texts}>
        <Text style={type.body}>Calendar</Text>
        <Text style={type.small}>
          Read-only access. We only look for events that look like shifts, and you approve each one.
        </Text>
        <Text style={type.small}>{firstEventsNote()}</Text>
      </View>
      {providers.map(({ id, label }, index) => (
        <Button
          key={id}
          label={`Connect ${label}`}
          icon="calendar-outline"
          variant={index > 0 || CALENDAR_KINDS[id].isSample ? 'secondary' : 'primary'}
          size="md"
          loading={connecting === id}
          disabled={connecting !== null}
          onPress={() => void connect(id)}
        />
      ))}
      {icsFeedAvailable() ? <IcsFeedConnect submitVariant="secondary" /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: space.md, padding: space.lg },
  texts: { gap: 2 },
});
