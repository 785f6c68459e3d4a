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
import { AllocationSchema } from '../records/allocation';
import { AssignmentSchema } from '../records/assignment';
import { AssignmentSuggestionSchema } from '../records/assignment-suggestion';
import { CandidateShiftSchema } from '../records/candidate-shift';
import { CardTransactionSchema } from '../records/card-transaction';
import { StoredDraftSchema } from '../records/draft';
import { HospitalSchema } from '../records/hospital';
import { IgnorePatternSchema } from '../records/ignore-pattern';
import { MerchantRuleCandidateSchema, MerchantRuleSchema } from '../records/merchant-rule';
import { ReceiptSchema } from '../records/receipt';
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
import { TimestampSchema } from '../values/timestamp';
import { PersistedStateIssueSchema } from './quarantine';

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
