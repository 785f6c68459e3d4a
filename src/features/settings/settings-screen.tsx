/*
 * Puts the settings screen together from its sections in a fixed order, with signing out and
 * account deletion last. The sections get no props and no callbacks from here, so each has to find
 * its own data.
 */
import { pathTo } from '@/domain/paths';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { AccountHeader } from './account-header';
import { AdvancedSettings } from './advanced-settings';
import { AppSettings } from './app-settings';
import { FeedbackSettings } from './feedback-settings';
import { MoneySettings } from './money-settings';
import { PrivacySettings } from './privacy-settings';
import { SignOutRow } from './sign-out-row';
import { WorkSettings } from './work-settings';

/** Every change here takes effect and is saved at once. */
export function SettingsScreen() {
  // The deletion row removes nothing itself: it opens the same `delete-data` path as the row in
  // the privacy section. A section of its own keeps the warning in the footer with this row alone.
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
        <SignOutRow />
      </Section>
      <Section footer="Removes every shift, receipt and photo on this device and on the server, after you type a confirmation.">
        <SectionRow label="Delete account" tone="destructive" href={pathTo('delete-data')} />
      </Section>
    </Screen>
  );
}
