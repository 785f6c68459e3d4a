import { z } from 'zod';
import { DEFAULT_FILTER_RULES, FORMER_FILTER_RULES } from '../calendar/default-filter-rules';
import { joinedLearning, joinedTaxHomeRecords } from '../merging/joined-settings';
import type { MergeRule } from '../merging/merge-rule';
import {
  bothStay,
  mergeAssignments,
  mergeCandidates,
  mergeCredentials,
  mergeDeposits,
  mergeDrafts,
  mergeExtractionRules,
  mergeHospitals,
  mergeMerchantRules,
  mergeOffers,
  mergePayerProfiles,
  mergeReceipts,
  mergeShifts,
  mergeStatementLines,
  mergeTimesheets,
  oneStays,
} from '../merging/merge-rules';
import type { PartsOf, SettingParts } from '../merging/setting-parts';
import { CurrencyCodeSchema, DEFAULT_HOME_CURRENCY } from '../money/currencies';
import { GLOBAL_DEFAULT_RULES } from '../receipts/classification';
import { AllocationSchema } from '../records/allocation';
import { AppLockTimeoutSchema } from '../records/app-lock-timeout';
import { AssignmentSchema } from '../records/assignment';
import { AssignmentSuggestionSchema } from '../records/assignment-suggestion';
import { AvailabilityProfileSchema } from '../records/availability-profile';
import { BillingIdentitySchema, type BillingIdentity } from '../records/billing-identity';
import { CalendarConnectionSchema } from '../records/calendar-connection';
import { CalendarMirrorSchema } from '../records/calendar-mirror';
import { CalendarViewPrefsSchema } from '../records/calendar-view';
import { CandidateShiftSchema } from '../records/candidate-shift';
import { CardTransactionSchema } from '../records/card-transaction';
import { CloudBackupSettingsSchema } from '../records/cloud-backup-settings';
import { CmeActivitySchema } from '../records/cme-activity';
import { CredentialSchema } from '../records/credential';
import { DepositSchema } from '../records/deposit';
import { DetectionLearningSchema, EMPTY_DETECTION_LEARNING } from '../records/detection-learning';
import { StoredDraftSchema } from '../records/draft';
import {
  DetectedDriveSchema,
  DriveConfirmationSchema,
  DrivePlaceSchema,
  RouteRuleChoiceSchema,
} from '../records/drive';
import { DEFAULT_REMINDER_TEMPLATE, EmailTemplateSchema } from '../records/email-template';
import { ExtractionRuleSchema } from '../records/extraction-rule';
import { HeldAlertSchema } from '../records/held-alert';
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
import { retirementInputsSchema, type RetirementInputs } from '../records/retirement-inputs';
import { SampleSeedSchema } from '../records/sample-seed';
import { SessionSchema } from '../records/session';
import { SettingStampsSchema } from '../records/setting-stamps';
import { ShiftSchema } from '../records/shift';
import {
  CalendarAutoAddSettingsSchema,
  DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  EventAvailabilityRulesSchema,
  ShiftFilterRulesSchema,
} from '../records/shift-filter';
import {
  EMPTY_TAX_HOME_RECORD,
  taxHomeRecordSchema,
  type TaxHomeRecord,
} from '../records/tax-home-record';
import {
  DEFAULT_TAX_OPTIONS,
  TaxHomeSchema,
  TaxSummaryOptionsSchema,
  type TaxSummaryOptions,
} from '../records/tax-settings';
import {
  DEFAULT_TRAVEL_BUFFER_HOURS,
  TimeOffSchema,
  TravelBufferHoursSchema,
} from '../records/time-off';
import { TimesheetSchema } from '../records/timesheet';
import { TripSchema } from '../records/trip';
import { DeviceRegistrationResponseSchema } from '../server/device-registration';
import { ThemePreferenceSchema } from '../theme/color-scheme';
import { IdSchema } from '../values/id';
import { once } from '../values/once';
import { TimestampSchema } from '../values/timestamp';
import { PersistedStateIssueSchema } from './quarantine';

/** Made when it is first needed: all of them together take a good part of the app's start. */
type SchemaOf = () => z.ZodType;

/** A list, checked element by element: one that can't be read costs no other. */
type StoredList = {
  readonly each: SchemaOf;
  /** A merge goes by the rule; "union" joins the entries of both sides. */
  readonly backup: MergeRule | 'union' | 'none';
  /** Removed records leave a tombstone, or a merge with an older copy would bring them back. */
  readonly tombstones?: true;
  /** It leaves the phone in no way, also not in a data export. */
  readonly secret?: true;
};

/** A value that is sound or unsound as a whole; without a schema it is taken as it was stored. */
type StoredSetting = {
  readonly whole: SchemaOf | 'unchecked';
  /** Each edit is stamped, and between two stamped values the later one wins. */
  readonly stamped?: true;
  /** What is set apart from each other: of two phones' values, each part is as it was set last. */
  readonly parts?: SettingParts;
  /** Takes into the value that stays what else must not be lost of the other one. */
  readonly combine?: (staying: unknown, other: unknown) => unknown;
} & (
  | {
      /** A merge takes the value of the side that was edited last, or keeps this phone's. */
      readonly backup: 'last edited' | 'this phone first';
      /** What phones begin with, now or in earlier versions: unstamped, it counts as no value. */
      readonly firstValues: readonly unknown[];
    }
  /** "own rule" is one of `mergeSnapshots`. */
  | { readonly backup: 'own rule' | 'none' }
);

/**
 * Everything that the app stores: a row for each key of the store's state, in the order in which
 * they are written and in which a merge lists them. Loading, saving, backups, merges and exports
 * all go by these rows, so a new key needs its row and nothing else.
 */
// prettier-ignore
export const STORED_DATA = {
  // The user's records.
  hospitals: { each: () => HospitalSchema, backup: mergeHospitals, tombstones: true },
  assignments: { each: () => AssignmentSchema, backup: mergeAssignments, tombstones: true },
  // Deleted shifts stay in their list.
  shifts: { each: () => ShiftSchema, backup: mergeShifts },
  receipts: { each: () => ReceiptSchema, backup: mergeReceipts, tombstones: true },
  trips: { each: () => TripSchema, backup: bothStay, tombstones: true },
  timeOff: { each: () => TimeOffSchema, backup: bothStay, tombstones: true },
  credentials: { each: () => CredentialSchema, backup: mergeCredentials, tombstones: true },
  cmeActivities: { each: () => CmeActivitySchema, backup: bothStay, tombstones: true },
  timesheets: { each: () => TimesheetSchema, backup: mergeTimesheets, tombstones: true },
  offers: { each: () => OfferSchema, backup: mergeOffers, tombstones: true },
  transactions: { each: () => CardTransactionSchema, backup: mergeStatementLines, tombstones: true },
  deposits: { each: () => DepositSchema, backup: mergeDeposits, tombstones: true },
  invoiceContacts: { each: () => InvoiceContactSchema, backup: oneStays, tombstones: true },
  payerProfiles: { each: () => PayerBillingProfileSchema, backup: mergePayerProfiles, tombstones: true },
  allocations: { each: () => AllocationSchema, backup: oneStays, tombstones: true },
  drafts: { each: () => StoredDraftSchema, backup: mergeDrafts, tombstones: true },
  candidates: { each: () => CandidateShiftSchema, backup: mergeCandidates, tombstones: true },
  ignorePatterns: { each: () => IgnorePatternSchema, backup: oneStays, tombstones: true },
  extractionRules: { each: () => ExtractionRuleSchema, backup: mergeExtractionRules },
  merchantRules: { each: () => MerchantRuleSchema, backup: mergeMerchantRules, tombstones: true },
  merchantRuleCandidates: {
    each: () => MerchantRuleCandidateSchema,
    backup: mergeMerchantRules,
    tombstones: true,
  },
  recurringSeries: { each: () => RecurringSeriesSchema, backup: oneStays },

  // What was done or shown once, by id or key.
  consumedDraftIds: { each: () => IdSchema, backup: 'union' },
  closeoutNoticeIds: { each: () => IdSchema, backup: 'union' },
  overdueNoticeIds: { each: () => IdSchema, backup: 'union' },
  retirementReminderKeys: { each: () => z.string(), backup: 'union' },
  dismissedDeductionIds: { each: () => IdSchema, backup: 'union' },
  timesheetNoticeKeys: { each: () => z.string(), backup: 'union' },

  // Settings that phones share.
  filterRules: {
    whole: () => ShiftFilterRulesSchema,
    backup: 'last edited',
    firstValues: [DEFAULT_FILTER_RULES, FORMER_FILTER_RULES],
    stamped: true,
  },
  calendarAutoAdd: {
    whole: () => CalendarAutoAddSettingsSchema,
    backup: 'last edited',
    firstValues: [DEFAULT_CALENDAR_AUTO_ADD_SETTINGS],
  },
  globalRules: {
    whole: () => ReimbursementRulesSchema,
    backup: 'last edited',
    firstValues: [GLOBAL_DEFAULT_RULES],
    stamped: true,
  },
  taxOptions: {
    whole: () => TaxSummaryOptionsSchema,
    backup: 'last edited',
    firstValues: [DEFAULT_TAX_OPTIONS],
    stamped: true,
    parts: [
      'mealMethod',
      'mealMethodByYear.*',
      'dotHoursOfService',
      'usdRates.*',
      'usdRatesByYear.*.*',
      'adjustments.*.*',
    ] satisfies PartsOf<TaxSummaryOptions>,
  },
  taxHome: {
    whole: () => TaxHomeSchema,
    backup: 'last edited',
    firstValues: [{}],
    stamped: true,
  },
  taxHomeRecord: {
    whole: () => taxHomeRecordSchema,
    backup: 'last edited',
    firstValues: [EMPTY_TAX_HOME_RECORD],
    stamped: true,
    parts: ['answers.*', 'evidence.*.onFile'] satisfies PartsOf<TaxHomeRecord>,
    combine: joinedTaxHomeRecords,
  },
  retirementInputs: {
    whole: () => retirementInputsSchema,
    backup: 'last edited',
    firstValues: [{}],
    stamped: true,
    parts: [
      'birthYear',
      'figuresByYear.*.*',
      'netProfitOverrides.*',
    ] satisfies PartsOf<RetirementInputs>,
  },
  travelBufferHours: {
    whole: () => TravelBufferHoursSchema,
    backup: 'last edited',
    firstValues: [DEFAULT_TRAVEL_BUFFER_HOURS],
    stamped: true,
  },
  detectionLearning: {
    whole: () => DetectionLearningSchema,
    backup: 'last edited',
    firstValues: [EMPTY_DETECTION_LEARNING],
    combine: joinedLearning,
  },
  billingIdentity: {
    whole: () => BillingIdentitySchema.nullable(),
    backup: 'this phone first',
    firstValues: [null],
    stamped: true,
    parts: [
      'email',
      'phone',
      'address',
      'npi',
      'taxId',
      'paymentInstructions',
    ] satisfies PartsOf<BillingIdentity>,
  },
  reminderTemplate: {
    whole: () => EmailTemplateSchema,
    backup: 'this phone first',
    firstValues: [DEFAULT_REMINDER_TEMPLATE],
    stamped: true,
  },
  homeCurrency: {
    whole: () => CurrencyCodeSchema,
    backup: 'this phone first',
    firstValues: [DEFAULT_HOME_CURRENCY],
  },
  availabilityProfile: { whole: () => AvailabilityProfileSchema, backup: 'own rule' },
  settingStamps: { whole: () => SettingStampsSchema, backup: 'own rule' },

  // What concerns this phone and its accounts.
  session: { whole: () => SessionSchema.nullable(), backup: 'none' },
  account: { whole: () => DeviceRegistrationResponseSchema.nullable(), backup: 'none' },
  onboarded: { whole: () => z.boolean(), backup: 'none' },
  cloudBackup: { whole: () => CloudBackupSettingsSchema, backup: 'none' },
  deletedPhotoKeys: { each: () => z.string(), backup: 'none' },
  calendar: { whole: () => CalendarConnectionSchema, backup: 'none' },
  availabilityRules: { whole: () => EventAvailabilityRulesSchema, backup: 'none' },
  calendarMirror: { each: () => CalendarMirrorSchema, backup: 'none' },
  assignmentSuggestions: { each: () => AssignmentSuggestionSchema, backup: 'none' },
  changedShiftIds: { each: () => IdSchema, backup: 'none' },
  pastShiftNotices: { each: () => PastShiftNoticeSchema, backup: 'none' },
  agendaView: { whole: () => CalendarViewPrefsSchema.shape.agendaView, backup: 'none' },
  showIgnoredEntries: { whole: () => CalendarViewPrefsSchema.shape.showIgnoredEntries, backup: 'none' },
  trustedSenders: { each: () => z.string(), backup: 'none' },
  forwardingAddresses: { each: () => z.string(), backup: 'none' },
  pendingForwardingAddresses: { each: () => z.string(), backup: 'none' },
  aiConsent: { whole: () => z.boolean(), backup: 'none' },
  intakeSummaryEmails: { whole: () => z.boolean(), backup: 'none' },
  appLockEnabled: { whole: 'unchecked', backup: 'none' },
  appLockTimeout: { whole: () => AppLockTimeoutSchema, backup: 'none' },
  hapticsEnabled: { whole: () => z.boolean(), backup: 'none' },
  crashReportsEnabled: { whole: () => z.boolean(), backup: 'none' },
  themePreference: { whole: () => ThemePreferenceSchema, backup: 'none' },
  lastAgingNoticeAt: { whole: () => z.string().nullable(), backup: 'none' },
  timesheetNudgesEnabled: { whole: () => z.boolean(), backup: 'none' },
  notificationInbox: { each: () => InboxItemSchema, backup: 'none' },
  notificationPreferences: { whole: () => NotificationPreferencesSchema, backup: 'none' },
  notificationsSince: { whole: () => TimestampSchema, backup: 'none' },
  notificationSuppressedKeys: { each: () => z.string(), backup: 'none' },
  alertsOnPhone: { each: () => HeldAlertSchema, backup: 'none' },
  seenHints: { whole: 'unchecked', backup: 'none' },
  recentSearches: { each: () => RecentSearchSchema, backup: 'none' },
  feedbackDraft: { whole: () => z.string(), backup: 'none' },
  sampleSeed: { whole: () => SampleSeedSchema.nullable(), backup: 'none' },

  // Where the user drove.
  drives: { each: () => DetectedDriveSchema, backup: 'none', secret: true },
  driveConfirmations: { each: () => DriveConfirmationSchema, backup: 'none', secret: true },
  drivePlaces: { each: () => DrivePlaceSchema, backup: 'none', secret: true },
  driveRouteChoices: { each: () => RouteRuleChoiceSchema, backup: 'none', secret: true },

  // Tombstones, by collection. Loading checks each with its collection's schema, and a backup
  // carries them among the collection's records.
  deletedRecords: { whole: 'unchecked', backup: 'none' },
  quarantinedRecords: { each: () => PersistedStateIssueSchema, backup: 'none' },
} satisfies { readonly [key: string]: StoredList | StoredSetting };

type StoredData = typeof STORED_DATA;
export type StoredKey = keyof StoredData;

/** The state as its schemas take it. What the store holds must fit, or the next start loses it. */
export type StoredState = {
  [Key in StoredKey]: StoredData[Key] extends { each: () => infer Schema extends z.ZodType }
    ? z.input<Schema>[]
    : StoredData[Key] extends { whole: () => infer Schema extends z.ZodType }
      ? z.input<Schema>
      : unknown;
};

/** The keys whose rows have such fields. */
type KeyOf<Fields> = {
  [Key in StoredKey]: StoredData[Key] extends Fields ? Key : never;
}[StoredKey];

export type TombstoneCollection = KeyOf<{ tombstones: true }>;
export type StampedSetting = KeyOf<{ stamped: true }>;
export type BackupCollection = KeyOf<{ backup: MergeRule }>;
export type BackupSetting = KeyOf<{ firstValues: readonly unknown[] }>;

export const STORED_KEYS: readonly StoredKey[] = Object.keys(STORED_DATA).filter(
  (key): key is StoredKey => Object.hasOwn(STORED_DATA, key),
);

export const TOMBSTONE_COLLECTIONS = STORED_KEYS.filter(
  (key): key is TombstoneCollection => 'tombstones' in STORED_DATA[key],
);

export const STAMPED_SETTINGS = STORED_KEYS.filter(
  (key): key is StampedSetting => 'stamped' in STORED_DATA[key],
);

const rows: readonly (readonly [StoredKey, StoredList | StoredSetting])[] = STORED_KEYS.map(
  (key) => [key, STORED_DATA[key]],
);

/** The parts of settings that have any. */
export const SETTING_PARTS = new Map<string, SettingParts>(
  rows.flatMap(([key, row]) => ('parts' in row && row.parts ? [[key, row.parts]] : [])),
);

/** The values with which phones begin, of each setting that a merge may take. */
export const FIRST_VALUES = new Map<string, readonly unknown[]>(
  rows.flatMap(([key, row]) =>
    'firstValues' in row && row.firstValues ? [[key, row.firstValues]] : [],
  ),
);

/** The settings of which a merge joins two values, by how it does that. */
export const COMBINED_SETTINGS = new Map<string, NonNullable<StoredSetting['combine']>>(
  rows.flatMap(([key, row]) => ('combine' in row && row.combine ? [[key, row.combine]] : [])),
);

/** Those of them that need no stamp for that, because the values themselves tell. */
export const UNSTAMPED_JOINS: readonly string[] = [...COMBINED_SETTINGS.keys()].filter(
  (key) => !STAMPED_SETTINGS.some((stamped) => stamped === key),
);

type Schemas = Readonly<Record<string, SchemaOf>>;

function listSchemas(isSecret: boolean): Schemas {
  const schemas = rows.flatMap(([key, row]) =>
    'each' in row && (row.secret ?? false) === isSecret ? [[key, once(row.each)]] : [],
  );
  return Object.fromEntries(schemas);
}

/** Stored lists, by what each element must be. */
export const PERSISTED_COLLECTION_SCHEMAS = listSchemas(false);

/** Those that leave the phone in no way. */
export const DRIVE_STATE_SCHEMAS = listSchemas(true);

/** Stored values that are sound or unsound as a whole. */
export const PERSISTED_SETTING_SCHEMAS: Schemas = Object.fromEntries(
  rows.flatMap(([key, row]) =>
    'whole' in row && row.whole !== 'unchecked' ? [[key, once(row.whole)]] : [],
  ),
);

/** The stored keys whose values have a schema, and which may leave the phone. */
export const PERSISTED_KEYS: readonly string[] = [
  ...Object.keys(PERSISTED_COLLECTION_SCHEMAS),
  ...Object.keys(PERSISTED_SETTING_SCHEMAS),
];
