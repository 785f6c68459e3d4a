/*
 * Renders the section for work: calendar, reimbursement defaults, links to further screens,
 * timesheet reminders, credentials and, where hiring is enabled, offers. Whether a calendar
 * provider is set decides between the offer to connect and the rows that manage the connection.
 * The reminder switch is the one control here that also starts work beyond the store, a refresh of
 * the notifications.
 */
import { pathTo } from '@/domain/paths';
import { hiringEnabled } from '@/services/config';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { refreshNotifications } from '@/services/notifications/delivery';
import { useStore } from '@/store/store';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { GetOffersRow } from '../availability/get-offers-row';
import { CalendarSources } from '../calendar/sources/calendar-sources';
import { SyncPauseSetting } from '../calendar/sources/sync-pause-setting';
import { CredentialsSettingRow } from '../credentials/credentials-setting-row';
import { AutoAddSetting } from '../review/auto-add';
import { ConnectCalendar } from './connect-calendar';
import { ReimbursementDefaults } from './reimbursement-defaults';

export function WorkSettings() {
  // A boolean, not the calendar itself, so that other changes to the calendar don't render the
  // whole section again.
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
        href={pathTo('merchant-rules')}
      />
      <SectionRow
        label="Recurring costs"
        detail="Auto-add subscriptions and fees as drafts on their due date"
        href={pathTo('recurring-costs')}
      />
      <SectionRow
        label="Billing details"
        detail="Your invoice header and each payer's billing email and numbering"
        href={pathTo('billing', 'details')}
      />
      <TimesheetReminders />
      <CredentialsSettingRow />
      {hiringEnabled ? <GetOffersRow /> : null}
    </Section>
  );
}

/**
 * Reads its own flag, so a flip of the switch renders this row and not the section around it.
 */
function TimesheetReminders() {
  const isOn = useStore((state) => state.timesheetNudgesEnabled);
  const change = (value: boolean) => {
    // Must come before the refresh, which takes no arguments and so can't be told the new value.
    useStore.getState().setTimesheetNudgesEnabled(value);
    const detail = { operation: 'refreshNotifications' };
    // Not awaited: the switch has already changed, and a refresh that fails is reported without
    // turning it back.
    refreshNotifications().catch(reportHandledAs('notifications', { detail }));
  };
  return (
    <SectionRow
      label="Timesheet reminders"
      detail="Weekly, once a week's shifts end, for assignments that use timesheets"
      toggle={{ value: isOn, onValueChange: change }}
    />
  );
}
