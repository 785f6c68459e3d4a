/*
 * Derives from the stored records the notification events that they give reason for.
 * `storedEvents` works out the day, then runs one builder per category with the same state and
 * moment and joins the results into one flat list. A builder takes from the state the records it
 * needs and, for some categories, the list of what was told before. Nothing is written back here,
 * so noting what was told is up to the caller.
 */
import { untilLastShift } from '../../assignments/close-out';
import type { WorkRecords } from '../../billing/assignment-work';
import type { OverdueRecords } from '../../billing/overdue-step';
import { timestampToDateKey } from '../../dates/local-dates';
import type { RuleOwners } from '../../receipts/matching/shiftless-costs';
import type { Allocation } from '../../records/allocation';
import type { CloudBackupSettings } from '../../records/cloud-backup-settings';
import type { CmeActivity } from '../../records/cme-activity';
import type { Credential } from '../../records/credential';
import type { StoredDraft } from '../../records/draft';
import type { Offer } from '../../records/offer';
import type { Receipt } from '../../records/receipt';
import type { RecurringSeries } from '../../records/recurring-series';
import type { DateKey } from '../../values/date-key';
import type { Id } from '../../values/id';
import type { Timestamp } from '../../values/timestamp';
import type { NotificationCategory } from '../notification-categories';
import type { NotificationEvent } from '../notification-event';
import type { EffectivePreferences } from '../notification-settings';
import type { AlertingPhone } from '../reminder-alert';
import { credentialEvents, retirementEvents, taxEstimateEvents } from './deadline-events';
import {
  agingReceiptEvents,
  closeoutEvents,
  overdueInvoiceEvents,
  recurringDraftEvents,
  timesheetEvents,
} from './money-events';
import { backupFailedEvents, offerEvents } from './news-events';
import { shiftCompletedEvents, shiftStartingEvents } from './shift-events';
import type { ToldList } from './told-lists';

/** What is stored that the user may have to hear of, and what they were told already. */
export type NotifiedState = WorkRecords &
  OverdueRecords &
  RuleOwners & {
    readonly changedShiftIds: readonly Id[];
    readonly receipts: readonly Receipt[];
    readonly allocations: readonly Allocation[];
    readonly credentials: readonly Credential[];
    readonly cmeActivities: readonly CmeActivity[];
    readonly offers: readonly Offer[];
    readonly drafts: readonly StoredDraft[];
    readonly recurringSeries: readonly RecurringSeries[];
    readonly cloudBackup: CloudBackupSettings;
    /**
     * Offers created and shifts ended up to this moment are passed over, so that old records don't
     * all raise events at once.
     */
    readonly notificationsSince: Timestamp;
    readonly lastAgingNoticeAt: Timestamp | null;
  } & { readonly [List in ToldList]: readonly string[] };

/**
 * What the builders need besides the records. It is passed in, not read from the clock or the
 * settings, so the same state and moment lead to the same calls.
 */
type Moment = {
  readonly now: Timestamp;
  /**
   * Made from `now` in `storedEvents`, which is why callers leave it out.
   */
  readonly today: DateKey;
  readonly preferences: EffectivePreferences;
  readonly phone: AlertingPhone;
  /** After so many days a receipt should belong to a shift. */
  readonly agingReceiptDays: number;
};

/**
 * One shape for all builders lets `storedEvents` call them without knowing the category; each
 * entry picks its own arguments.
 */
type Builder = (state: NotifiedState, moment: Moment) => NotificationEvent[];

/** What tells of each category. Null for what isn't stored: `news-events` tells it. */
const BUILDERS: Readonly<Record<NotificationCategory, Builder | null>> = {
  receipt_unmatched: (state, { now, agingReceiptDays }) =>
    agingReceiptEvents(state, now, agingReceiptDays),
  // `untilLastShift` is called once with the shifts, and the function it returns is applied to
  // each assignment. The events are built from those results, not from the assignments as stored.
  closeout_ready: (state, { today }) => {
    const assignments = state.assignments.map(untilLastShift(state.shifts));
    return closeoutEvents(assignments, state.closeoutNoticeIds, today);
  },
  // The list of notices given before goes in with the records, as it does for closeouts,
  // timesheets and retirement deadlines.
  invoice_overdue: (state, { today }) => overdueInvoiceEvents(state, state.overdueNoticeIds, today),
  timesheet_due: (state, { now }) => timesheetEvents(state, now, state.timesheetNoticeKeys),
  credential_expiring: (state, { today }) =>
    credentialEvents(state.credentials, state.cmeActivities, today),
  // Comes with its licence.
  cme_due: null,
  retirement_deadline: (state, { today }) => retirementEvents(today, state.retirementReminderKeys),
  tax_estimate_due: (_state, { today }) => taxEstimateEvents(today),
  shift_completed: (state, { now }) => shiftCompletedEvents(state, now, state.notificationsSince),
  // Covers shifts that start within the next 14 days, so it returns reminders whose `notBefore`
  // may still lie ahead. The lead and the quiet hours also shape the words, as these depend on
  // when the alert will fire.
  shift_starting: (state, { now, preferences: { shiftStartingLead, quietHours }, phone }) =>
    shiftStartingEvents(state, now, shiftStartingLead, quietHours, phone),
  offer_received: (state) => offerEvents(state.offers, state.notificationsSince),
  recurring_receipt_due: (state) => recurringDraftEvents(state.drafts, state.recurringSeries),
  backup_failed: (state) => backupFailedEvents(state.cloudBackup),
  shift_discovered: null,
  receipt_forwarded: null,
  sync_problem: null,
  // Nothing tells of these yet.
  recruiter_message: null,
};

/** Everything that what is stored gives reason to tell, now or later. */
export function storedEvents(
  state: NotifiedState,
  moment: Omit<Moment, 'today'>,
): NotificationEvent[] {
  // Taking the day from the same `now` keeps builders that compare days in step with those that
  // compare moments.
  const today = timestampToDateKey(moment.now);
  // A category whose builder is null yields undefined, which becomes an empty list and vanishes in
  // the flattening. The result follows the order of the entries in `BUILDERS`, not the time of the
  // events: unmatched receipts come before closeouts, for instance.
  return Object.values(BUILDERS).flatMap((build) => build?.(state, { ...moment, today }) ?? []);
}
