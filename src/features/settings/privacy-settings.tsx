/*
 * Renders the section for privacy and data: switches for the app lock, AI reading and crash
 * reports, then rows for import, export, backup and deletion. The switches built here take their
 * values from the store, and the link rows only open other screens. Which rows appear depends on
 * the phone's unlock method, the lock setting and whether error reporting is configured.
 */
import { pathTo } from '@/domain/paths';
import { errorReportingConfigured } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { AppLockSetting, AppLockTimeoutSetting } from '../app-lock/app-lock-settings';
import { useUnlockMethod } from '../app-lock/unlock-method';
import { CloudBackupRow } from '../backup/cloud-backup-row';
import { ExportDataRow } from '../data-export/export-data-row';
import { SetAsideDataRows } from '../set-aside/set-aside-rows';
import { saveAiConsent } from './ai-consent';

export function PrivacySettings() {
  // The stored choice remains as it is where error reporting isn't configured; only its row is
  // left out.
  const crashReportsEnabled = useStore((state) => state.crashReportsEnabled);
  const setCrashReportsEnabled = useStore((state) => state.setCrashReportsEnabled);
  // Read from the store but changed through `saveAiConsent` instead of a plain setter, because the
  // server keeps the consent with the account as well.
  const aiConsent = useStore((state) => state.aiConsent);
  const appLockEnabled = useStore((state) => state.appLockEnabled);
  // Without an unlock method both lock rows are left out, even if `appLockEnabled` is still true.
  // The row for the timeout needs the method and the enabled lock.
  const unlockMethod = useUnlockMethod();
  return (
    <Section
      title="Privacy & data"
      footer="When AI is on, receipt photos and email text go from our server to a third-party AI provider; otherwise only our own parser reads them. Your data is encrypted on this device."
    >
      {unlockMethod ? <AppLockSetting method={unlockMethod} /> : null}
      {unlockMethod && appLockEnabled ? <AppLockTimeoutSetting /> : null}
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
        href={pathTo('transactions')}
      />
      <ExportDataRow />
      <SectionRow
        label="Import from file"
        detail="Merge an export into this device, after a preview"
        href={pathTo('import-data')}
      />
      <CloudBackupRow />
      <SetAsideDataRows />
      <SectionRow
        label="Delete my data"
        detail="Backups, recruiter profile, waitlist, forwarded emails, photos, or everything"
        tone="destructive"
        href={pathTo('delete-data')}
      />
    </Section>
  );
}
