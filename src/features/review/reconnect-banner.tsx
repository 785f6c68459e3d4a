import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import {
  sourceConnectionsOf,
  sourceNeedingReconnect,
} from '@/domain/calendar/connection/source-connections';
import { providerLabel } from '@/services/calendars/calendar-settings';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Callout } from '@/ui/components/callout';
import { reconnectCopy } from '../calendar/reconnect-copy';
import { useConnectCalendar } from '../calendar/use-connect-calendar';

const selectLostSource = selector(['calendar'], ({ calendar }) =>
  sourceNeedingReconnect(sourceConnectionsOf(calendar)),
);

/** Tells of the first calendar that the app can no longer read, and connects it again. */
export function ReconnectBanner() {
  const source = useStore(selectLostSource);
  const { connecting, reconnectSource } = useConnectCalendar();
  if (!source) return null;
  const { provider } = source;
  const label = providerLabel(provider) ?? 'your calendar';
  const { body, hint } = reconnectCopy(provider);
  const isBlocked = connectionStateOf(source) === 'consent_blocked';
  return (
    <Callout
      tone="warn"
      icon="refresh-circle"
      title={`Reconnect ${label}`}
      body={connecting ? 'Reconnecting…' : body(isBlocked)}
      accessibilityHint={hint(label)}
      onPress={connecting ? undefined : () => void reconnectSource(provider)}
    />
  );
}
