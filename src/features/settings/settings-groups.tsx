/*
 * Provides five sections of settings, for work, money, the app, privacy and feedback, as
 * components that take no props. Values that are shown or switched here come from the store and go
 * back through its setters, apart from AI consent, which has its own save function. Rows that open
 * another screen navigate through the router when pressed. Some rows depend on a connected
 * calendar, others on the app's configuration.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { emailForwardingEnabled } from '@/services/config';
import { errorReportingConfigured } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';
import { AppearanceSetting } from '@/ui/components/appearance-setting';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { haptic } from '@/ui/feedback/haptic';
import { CalendarSources } from '../calendar/sources/calendar-sources';
import { SyncPauseSetting } from '../calendar/sources/sync-pause-setting';
import { AutoAddSetting } from '../review/auto-add';
import { saveAiConsent } from './ai-consent';
import { ConnectCalendar } from './connect-calendar';
import { EmailForwardingSetting } from './email-forwarding-setting';
import { HomeCurrencySetting } from './home-currency-setting';
import { ReimbursementDefaults } from './reimbursement-defaults';

export function WorkSettings() {
  const router = useRouter();
  // Reduces the calendar to a boolean, so other changes to it don't render this section again.
  // Without a provider the user is offered a connection; with one, the sources, the sync pause and
  // the automatic adding appear together.
  const isConnected = useStore(({ calendar }) => calendar.provider !== null);
  return (
    <Section title="Work">
      {isConnected ? <CalendarSources /> : <ConnectCalendar />}
      {isConnected ? <SyncPauseSetting /> : null}
      {isConnected ? <AutoAddSetting /> : null}
      <ReimbursementDefaults />
      <SectionRow
        label="Merchant rules"
        detail="Categories and types remembered per merchant"
        onPress={() => router.navigate(pathTo('merchant-rules'))}
      />
      <SectionRow
        label="Recurring costs"
        detail="Auto-add subscriptions and fees as drafts on their due date"
        onPress={() => router.navigate(pathTo('recurring-costs'))}
      />
    </Section>
  );
}

export function MoneySettings() {
  // The switch needs just this one of the tax options, and shows what the store holds without a
  // copy of its own.
  const { dotHoursOfService } = useStore((state) => state.taxOptions);
  const setTaxOptions = useStore((state) => state.setTaxOptions);
  return (
    <Section
      title="Money & taxes"
      footer="New receipts start in your home currency. Saved receipts keep theirs; reports convert other currencies at the rates on the tax summary."
    >
      <SectionRow
        label="DOT hours-of-service (80% meals)"
        detail="Only under DOT hours-of-service limits; everyone else deducts 50% of meals"
        toggle={{
          value: dotHoursOfService,
          // Passes the changed option alone, so the setter has to keep whatever else `taxOptions`
          // holds.
          onValueChange: (value) => setTaxOptions({ dotHoursOfService: value }),
        }}
      />
      <HomeCurrencySetting />
    </Section>
  );
}

/**
 * Email forwarding is listed only where the configuration enables it; the appearance and haptics
 * settings are there in any case.
 */
export function AppSettings() {
  const hapticsEnabled = useStore((state) => state.hapticsEnabled);
  const setHapticsEnabled = useStore((state) => state.setHapticsEnabled);
  return (
    <Section title="App" footer="A System theme follows your device's light or dark setting.">
      {emailForwardingEnabled ? <EmailForwardingSetting /> : null}
      <AppearanceSetting />
      <SectionRow
        label="Haptics"
        detail="A light tap when you select, save or link, and a stronger one before deleting"
        toggle={{
          value: hapticsEnabled,
          onValueChange(value) {
            // Stored before the tap below, so that the new choice is already in force when
            // `haptic` is called.
            setHapticsEnabled(value);
            // Switching on is answered with a sample of what was chosen; switching off stays
            // silent.
            if (value) haptic('selection');
          },
        }}
      />
    </Section>
  );
}

export function PrivacySettings() {
  const router = useRouter();
  // The row for this choice exists only where error reporting is configured. Elsewhere the stored
  // value can't be changed from this section, but it isn't reset either.
  const crashReportsEnabled = useStore((state) => state.crashReportsEnabled);
  const setCrashReportsEnabled = useStore((state) => state.setCrashReportsEnabled);
  // The switch follows the store, not the tap: it shows a new value once `saveAiConsent` has
  // brought it there. The server holds the consent too, so a plain setter would leave the two
  // apart.
  const aiConsent = useStore((state) => state.aiConsent);
  return (
    <Section
      title="Privacy & data"
      footer="When AI is on, receipt photos and email text go from our server to a third-party AI provider; otherwise only our own parser reads them. Your data is encrypted on this device."
    >
      <SectionRow
        label="Use AI to read receipts"
        toggle={{ value: aiConsent, onValueChange: saveAiConsent }}
      />
      {errorReportingConfigured ? (
        <SectionRow
          label="Send crash reports"
          detail="When Velno hits an error, send the error and phone model to our own error monitor. Never your records."
          toggle={{ value: crashReportsEnabled, onValueChange: setCrashReportsEnabled }}
        />
      ) : null}
      <SectionRow
        label="Import statement"
        detail="Find charges missing a receipt and deposits that pay invoices"
        onPress={() => router.navigate(pathTo('transactions'))}
      />
    </Section>
  );
}

/**
 * Needs the router for its single row, which navigates on press, and reads nothing from the store.
 */
export function FeedbackSettings() {
  const router = useRouter();
  return (
    <Section title="Feedback">
      <SectionRow
        label="Send feedback"
        detail="Tell us what works, what doesn't, and what's missing"
        onPress={() => router.navigate(pathTo('feedback'))}
      />
    </Section>
  );
}
