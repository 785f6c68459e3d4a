import { z } from 'zod';
import { SettingStampsSchema } from '../backup/setting-stamps';
import { CurrencyCodeSchema } from '../money/currencies';
import { AllocationSchema } from '../records/allocation';
import { AppLockTimeoutSchema } from '../records/app-lock-timeout';
import { AssignmentSchema } from '../records/assignment';
import { AssignmentSuggestionSchema } from '../records/assignment-suggestion';
import { AvailabilityProfileSchema } from '../records/availability-profile';
import { BillingIdentitySchema } from '../records/billing-identity';
import { CalendarConnectionSchema } from '../records/calendar-connection';
import { CalendarMirrorSchema } from '../records/calendar-mirror';
import { CalendarViewPrefsSchema } from '../records/calendar-view';
import { CandidateShiftSchema } from '../records/candidate-shift';
import { CardTransactionSchema } from '../records/card-transaction';
import { CloudBackupSettingsSchema } from '../records/cloud-backup-settings';
import { CmeActivitySchema } from '../records/cme-activity';
import { CredentialSchema } from '../records/credential';
import { DepositSchema } from '../records/deposit';
import { DetectionLearningSchema } from '../records/detection-learning';
import { StoredDraftSchema } from '../records/draft';
import { EmailTemplateSchema } from '../records/email-template';
import { ExtractionRuleSchema } from '../records/extraction-rule';
import { HospitalSchema } from '../records/hospital';
import { IgnorePatternSchema } from '../records/ignore-pattern';
import { InboxItemSchema } from '../records/inbox-item';
import { InvoiceContactSchema } from '../records/invoice-contact';
import { MerchantRuleCandidateSchema, MerchantRuleSchema } from '../records/merchant-rule';
import { NotificationPreferencesSchema } from '../records/notification-preferences';
import { OfferSchema } from '../records/offer';
import { PastShiftNoticeSchema } from '../records/past-shift-notice';
import { PayerBillingProfileSchema } from '../records/payer-profile';
import { ReceiptSchema } from '../records/receipt';
import { ReimbursementRulesSchema } from '../records/receipt-category';
import { RecentSearchSchema } from '../records/recent-search';
import { RecurringSeriesSchema } from '../records/recurring-series';
import { retirementInputsSchema } from '../records/retirement-inputs';
import { SampleSeedSchema } from '../records/sample-seed';
import { SessionSchema } from '../records/session';
import { ShiftSchema } from '../records/shift';
import {
  CalendarAutoAddSettingsSchema,
  EventAvailabilityRulesSchema,
  ShiftFilterRulesSchema,
} from '../records/shift-filter';
import { taxHomeRecordSchema } from '../records/tax-home-record';
import { TaxHomeSchema, TaxSummaryOptionsSchema } from '../records/tax-settings';
import { TimeOffSchema, TravelBufferHoursSchema } from '../records/time-off';
import { TimesheetSchema } from '../records/timesheet';
import { TripSchema } from '../records/trip';
import { DeviceRegistrationResponseSchema } from '../server/device-registration';
import { ThemePreferenceSchema } from '../theme/color-scheme';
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
