import { z } from 'zod';
import { AppLockTimeoutSchema } from '../app-lock/app-lock-timeout';
import { AvailabilityProfileSchema } from '../availability/availability-profile';
import { CloudBackupSettingsSchema } from '../backup/cloud-backup-settings';
import { SettingStampsSchema } from '../backup/setting-stamps';
import { BillingIdentitySchema } from '../billing/billing-identity';
import { DepositSchema } from '../billing/deposits';
import { EmailTemplateSchema } from '../billing/email-template';
import { InvoiceContactSchema } from '../billing/invoice-contacts';
import { PayerBillingProfileSchema } from '../billing/payer-profiles';
import { CalendarConnectionSchema } from '../calendar/connection/connection-records';
import { CalendarMirrorSchema } from '../calendar/reconcile/mirror-records';
import { PastShiftNoticeSchema } from '../calendar/reconcile/past-shift-notice';
import {
  DetectionLearningSchema,
  EventAvailabilityRulesSchema,
  ExtractionRuleSchema,
} from '../calendar/records';
import { CalendarViewPrefsSchema } from '../calendar/view-prefs';
import { CmeActivitySchema } from '../cme/cme-activity';
import { CredentialSchema } from '../credentials/credential';
import { CurrencyCodeSchema } from '../money/currencies';
import { InboxItemSchema } from '../notifications/inbox';
import { NotificationPreferencesSchema } from '../notifications/notification-preferences';
import { OfferSchema } from '../offers/offer';
import { AssignmentSchema } from '../records/assignment';
import { AssignmentSuggestionSchema, CandidateShiftSchema } from '../records/candidate-shift';
import { CardTransactionSchema } from '../records/card-transaction';
import { StoredDraftSchema } from '../records/draft';
import { HospitalSchema } from '../records/hospital';
import { IgnorePatternSchema } from '../records/ignore-pattern';
import { MerchantRuleCandidateSchema, MerchantRuleSchema } from '../records/merchant-rule';
import { AllocationSchema, ReceiptSchema } from '../records/receipt';
import { ReimbursementRulesSchema } from '../records/receipt-category';
import { ShiftSchema } from '../records/shift';
import { CalendarAutoAddSettingsSchema, ShiftFilterRulesSchema } from '../records/shift-filter';
import { TaxHomeSchema, TaxSummaryOptionsSchema } from '../records/tax-settings';
import { TripSchema } from '../records/trip';
import { RecurringSeriesSchema } from '../recurring/recurring-series';
import { SampleSeedSchema } from '../sample-data/sample-seed';
import { RecentSearchSchema } from '../search/recent-searches';
import { DeviceRegistrationResponseSchema } from '../server/device-registration';
import { SessionSchema } from '../session/session';
import { taxHomeRecordSchema } from '../tax-home/tax-home-record';
import { retirementInputsSchema } from '../tax/retirement';
import { ThemePreferenceSchema } from '../theme/color-scheme';
import { TravelBufferHoursSchema, TimeOffSchema } from '../time-off/time-off';
import { TimesheetSchema } from '../timesheets/timesheet';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import {
  checkedList,
  faultOf,
  PersistedStateIssueSchema,
  type PersistedStateIssue,
} from './checked-values';
import { isSnapshotRecord } from './snapshot';
import { TOMBSTONE_COLLECTIONS } from './tombstone-collections';

/** The version of the stored form that this app writes. */
export const PERSISTED_STORE_VERSION = 4;

/** Stored lists, by what each element must be. */
export const PERSISTED_COLLECTION_SCHEMAS = {
  hospitals: HospitalSchema,
  assignments: AssignmentSchema,
  shifts: ShiftSchema,
  candidates: CandidateShiftSchema,
  assignmentSuggestions: AssignmentSuggestionSchema,
  ignorePatterns: IgnorePatternSchema,
  extractionRules: ExtractionRuleSchema,
  receipts: ReceiptSchema,
  allocations: AllocationSchema,
  drafts: StoredDraftSchema,
  merchantRules: MerchantRuleSchema,
  merchantRuleCandidates: MerchantRuleCandidateSchema,
  trips: TripSchema,
  transactions: CardTransactionSchema,
  consumedDraftIds: IdSchema,
  changedShiftIds: IdSchema,
  calendarMirror: CalendarMirrorSchema,
  pastShiftNotices: PastShiftNoticeSchema,
  closeoutNoticeIds: IdSchema,
  overdueNoticeIds: IdSchema,
  cmeActivities: CmeActivitySchema,
  timesheets: TimesheetSchema,
  timesheetNoticeKeys: z.string(),
  quarantinedRecords: PersistedStateIssueSchema,
  credentials: CredentialSchema,
  deposits: DepositSchema,
  dismissedDeductionIds: IdSchema,
  recurringSeries: RecurringSeriesSchema,
  forwardingAddresses: z.string(),
  invoiceContacts: InvoiceContactSchema,
  offers: OfferSchema,
  payerProfiles: PayerBillingProfileSchema,
  pendingForwardingAddresses: z.string(),
  retirementReminderKeys: z.string(),
  timeOff: TimeOffSchema,
  trustedSenders: z.string(),
  notificationInbox: InboxItemSchema,
  notificationSuppressedKeys: z.string(),
  recentSearches: RecentSearchSchema,
};

/** Stored values that are sound or unsound as a whole. */
export const PERSISTED_SETTING_SCHEMAS = {
  filterRules: ShiftFilterRulesSchema,
  globalRules: ReimbursementRulesSchema,
  taxOptions: TaxSummaryOptionsSchema,
  taxHome: TaxHomeSchema,
  cloudBackup: CloudBackupSettingsSchema,
  account: DeviceRegistrationResponseSchema.nullable(),
  agendaView: CalendarViewPrefsSchema.shape.agendaView,
  aiConsent: z.boolean(),
  appLockTimeout: AppLockTimeoutSchema,
  availabilityProfile: AvailabilityProfileSchema,
  availabilityRules: EventAvailabilityRulesSchema,
  billingIdentity: BillingIdentitySchema.nullable(),
  calendar: CalendarConnectionSchema,
  calendarAutoAdd: CalendarAutoAddSettingsSchema,
  crashReportsEnabled: z.boolean(),
  detectionLearning: DetectionLearningSchema,
  feedbackDraft: z.string(),
  hapticsEnabled: z.boolean(),
  homeCurrency: CurrencyCodeSchema,
  intakeSummaryEmails: z.boolean(),
  lastAgingNoticeAt: z.string().nullable(),
  onboarded: z.boolean(),
  reminderTemplate: EmailTemplateSchema,
  retirementInputs: retirementInputsSchema,
  sampleSeed: SampleSeedSchema.nullable(),
  session: SessionSchema.nullable(),
  showIgnoredEntries: CalendarViewPrefsSchema.shape.showIgnoredEntries,
  taxHomeRecord: taxHomeRecordSchema,
  themePreference: ThemePreferenceSchema,
  timesheetNudgesEnabled: z.boolean(),
  travelBufferHours: TravelBufferHoursSchema,
  notificationPreferences: NotificationPreferencesSchema,
  notificationsSince: TimestampSchema,
  settingStamps: SettingStampsSchema,
};

/** The stored keys whose values have a schema. */
export const PERSISTED_KEYS: readonly string[] = [
  ...Object.keys(PERSISTED_COLLECTION_SCHEMAS),
  ...Object.keys(PERSISTED_SETTING_SCHEMAS),
];

export const MAX_QUARANTINED_RECORDS = 200;

/** Adds what could not be read; beyond the limit the oldest go. */
export function appendQuarantinedRecords(
  existing: readonly PersistedStateIssue[],
  added: readonly PersistedStateIssue[],
): PersistedStateIssue[] {
  return [...existing, ...added].slice(-MAX_QUARANTINED_RECORDS);
}

/** What of a stored state is sound, exactly as it was stored, and what isn't. */
export type ParsedState = {
  state: { [key: string]: unknown };
  issues: PersistedStateIssue[];
};

const TombstoneSchema = storedObject({ deletedAt: TimestampSchema });

/** A parser like `parsePersistedState`, with other schemas for some collections. */
export function persistedStateParser(
  overrides: { readonly [collection: string]: z.ZodType } = {},
): (stored: unknown) => ParsedState {
  const collections = new Map<string, z.ZodType>(
    Object.entries({ ...PERSISTED_COLLECTION_SCHEMAS, ...overrides }),
  );
  const settings = new Map<string, z.ZodType>(Object.entries(PERSISTED_SETTING_SCHEMAS));

  function parseTombstones(stored: unknown, issues: PersistedStateIssue[]): unknown {
    if (!isSnapshotRecord(stored)) {
      issues.push({ key: 'deletedRecords', message: 'Expected an object', value: stored });
      return undefined;
    }
    const deletedRecords = { ...stored };
    for (const [name, value] of Object.entries(stored)) {
      const schema = isTombstoneCollection(name) && collections.get(name);
      if (!schema) continue;
      const key = `deletedRecords.${name}`;
      const tombstones = checkedList(key, value, [schema, TombstoneSchema], issues);
      if (tombstones) deletedRecords[name] = tombstones;
      else delete deletedRecords[name];
    }
    return deletedRecords;
  }

  function parseValue(key: string, value: unknown, issues: PersistedStateIssue[]): unknown {
    const elementSchema = collections.get(key);
    if (elementSchema) return checkedList(key, value, [elementSchema], issues);
    if (key === 'deletedRecords') return parseTombstones(value, issues);

    const settingSchema = settings.get(key);
    const message = settingSchema && faultOf(settingSchema, value);
    if (message === undefined) return value;
    issues.push({ key, message, value });
    return undefined;
  }

  return (stored) => {
    if (!isSnapshotRecord(stored)) {
      const message = 'Persisted state is not an object';
      return { state: {}, issues: [{ key: '', message, value: stored }] };
    }
    const state: ParsedState['state'] = {};
    const issues: PersistedStateIssue[] = [];
    for (const [key, value] of Object.entries(stored)) {
      const sound = parseValue(key, value, issues);
      if (sound !== undefined) state[key] = sound;
    }
    return { state, issues };
  };
}

/** Checks a stored state record by record, so that one bad record costs no other. */
export const parsePersistedState = persistedStateParser();

function isTombstoneCollection(name: string): boolean {
  return TOMBSTONE_COLLECTIONS.some((collection) => collection === name);
}
