import { signOut } from '@/services/session';
import { Screen, Section, SectionRow } from '@/ui/components';
import { useBusyAction } from '@/ui/feedback';
import { AdvancedSettings } from './advanced-settings';
import { AppSettings, MoneySettings, PrivacySettings, WorkSettings } from './settings-groups';

/** Every change here takes effect and is saved at once. */
export function SettingsScreen() {
  const { run } = useBusyAction();
  return (
    <Screen>
      <WorkSettings />
      <MoneySettings />
      <AppSettings />
      <PrivacySettings />
      <AdvancedSettings />
      <Section>
        <SectionRow label="Sign out" tone="action" onPress={() => void run('signOut', signOut)} />
      </Section>
    </Screen>
  );
}
