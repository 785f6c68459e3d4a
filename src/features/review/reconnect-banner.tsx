/*
 * Shows at most one warning about the connected calendars. A source that needs a new connection
 * comes first, and a tap on its callout starts that connection. Only when there is none does a
 * source that has gone silent get its own notice, which leads to the settings instead.
 */
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import {
  silentSource,
  sourceNeedingReconnect,
} from '@/domain/calendar/connection/source-connections';
import { providerLabel } from '@/domain/calendar/providers/calendar-kinds';
import { pathTo } from '@/domain/paths';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import { selectCalendarSources } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Callout } from '@/ui/components/callout';
import { openScreen } from '@/ui/navigation/open-screen';
import { useNow } from '@/ui/now';
import { reconnectCopy } from '../calendar/sources/reconnect-copy';
import { useConnectCalendar } from '../calendar/sources/use-connect-calendar';

/** Tells of the first calendar that the app can no longer read, and connects it again. */
export function ReconnectBanner() {
  const sources = useStore(selectCalendarSources);
  const now = useNow();
  // While a connection is under way, the callout changes its text and loses its press handler, so
  // a second tap can't start another attempt.
  const { connecting, reconnectSource } = useConnectCalendar();
  const source = sourceNeedingReconnect(sources);
  if (!source) {
    // Silence is judged against the current time, so this notice can appear without any change in
    // the store.
    const silent = silentSource(sources, now.getTime());
    return silent ? <SilentNotice source={silent} /> : null;
  }
  const { provider } = source;
  const { body, hint } = reconnectCopy(provider);
  // Blocked consent only changes the wording of the body; the tap does the same in both cases.
  const isBlocked = connectionStateOf(source) === 'consent_blocked';
  return (
    <Callout
      tone="warn"
      icon="refresh-circle"
      title={`Reconnect ${labelOf(source)}`}
      body={connecting ? 'Reconnecting…' : body(isBlocked)}
      accessibilityHint={hint(labelOf(source))}
      onPress={connecting ? undefined : () => void reconnectSource(provider)}
    />
  );
}

/** The app goes on trying, but the link may be out of date, or the calendar gone. */
function SilentNotice({ source }: { source: CalendarSourceConnection }) {
  return (
    <Callout
      tone="warn"
      title={`No news from ${labelOf(source)}`}
      body={[source.lastError ?? '', 'Until it answers, new shifts aren’t picked up.']}
      accessibilityHint="Opens the calendar settings"
      onPress={() => openScreen(pathTo('settings'))}
    />
  );
}

/**
 * Defined below the components that use it, which works because they call it only when they
 * render, after the module has loaded. The fallback has to read well after "Reconnect" and "No
 * news from".
 */
const labelOf = ({ provider }: CalendarSourceConnection) =>
  providerLabel(provider) ?? 'your calendar';
