/*
 * Lists the app-wide settings: alerts, notification settings, email forwarding where the
 * configuration enables it, appearance and haptics. The haptics switch writes to the store. The
 * alerts switch holds no value of its own: it mirrors the system's permission, and pressing it
 * only asks for that permission or opens the system settings.
 */
import { pathTo } from '@/domain/paths';
import { systemSettings } from '@/platform/system-settings';
import { emailForwardingEnabled } from '@/services/config';
import { useStore } from '@/store/store';
import { AppearanceSetting } from '@/ui/components/appearance-setting';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { haptic } from '@/ui/feedback/haptic';
import { ALLOW_IN_BROWSER } from '../notifications/allow-alerts';
import { useNotificationPermission } from '../notifications/use-notification-permission';
import { EmailForwardingSetting } from './email-forwarding-setting';

export function AppSettings() {
  const hapticsEnabled = useStore((state) => state.hapticsEnabled);
  const setHapticsEnabled = useStore((state) => state.setHapticsEnabled);
  return (
    <Section title="App" footer="A System theme follows your device's light or dark setting.">
      <AlertsSetting />
      <SectionRow
        label="Notification settings"
        detail="Choose what alerts you, and set quiet hours"
        href={pathTo('notification-settings')}
      />
      {emailForwardingEnabled ? <EmailForwardingSetting /> : null}
      <AppearanceSetting />
      <SectionRow
        label="Haptics"
        detail="A light tap when you select, save or link, and a stronger one before deleting"
        toggle={{
          value: hapticsEnabled,
          onValueChange(value) {
            setHapticsEnabled(value);
            // Turning haptics on gives a sample at once, after the setting is stored. Turning them
            // off gives none.
            if (value) haptic('selection');
          },
        }}
      />
    </Section>
  );
}

const ALERTS =
  'New shifts from your calendar, receipts left unmatched and assignments ready to close out';
const OFF_IN_SYSTEM = 'Notifications are off in system settings.';
/**
 * Worked out once, when the module loads. Where the app can't open system settings, the text also
 * says how to allow alerts in the browser.
 */
const BLOCKED = systemSettings.canOpen ? OFF_IN_SYSTEM : `${OFF_IN_SYSTEM} ${ALLOW_IN_BROWSER}`;

/** The system decides: an app can only ask it, and lead to its settings. */
function AlertsSetting() {
  const { status, enable, openSystemSettings } = useNotificationPermission();
  // The switch works only where a press can lead somewhere: the status must be known, and either
  // the system can still be asked or its settings can be opened. With "blocked" and no settings to
  // open it is disabled, and the detail text has to explain why.
  const isOn = status === 'on';
  return (
    <SectionRow
      label="Shift and receipt alerts"
      detail={status === 'blocked' ? BLOCKED : ALERTS}
      toggle={{
        value: isOn,
        disabled: status === undefined || !(status === 'ask' || systemSettings.canOpen),
        accessibilityHint:
          isOn && systemSettings.canOpen ? 'Opens system settings to turn alerts off' : undefined,
        // An app can't withdraw its own permission, so turning off leads to the system settings.
        // The switch moves only when the status that the hook reports has changed.
        onValueChange: (value) => void (value ? enable() : openSystemSettings()),
      }}
    />
  );
}
