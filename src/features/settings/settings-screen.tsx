import { pathTo } from '@/domain/paths';
import { signOut } from '@/services/session/session';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { AccountHeader } from './account-header';
import { AdvancedSettings } from './advanced-settings';
import { AppSettings } from './app-settings';
import { FeedbackSettings } from './feedback-settings';
import { MoneySettings } from './money-settings';
import { PrivacySettings } from './privacy-settings';
import { WorkSettings } from './work-settings';

/** Every change here takes effect and is saved at once. */
export function SettingsScreen() {
  const { run } = useBusyAction();
  return (
    <Screen>
      <AccountHeader />
      <WorkSettings />
      <MoneySettings />
      <AppSettings />
      <PrivacySettings />
      <FeedbackSettings />
      <AdvancedSettings />
      <Section>
        <SectionRow label="Sign out" tone="action" onPress={() => void run('signOut', signOut)} />
      </Section>
      <Section footer="Removes every shift, receipt and photo on this device and on the server, after you type a confirmation.">
        <SectionRow label="Delete account" tone="destructive" href={pathTo('delete-data')} />
      </Section>
    </Screen>
  );
}
