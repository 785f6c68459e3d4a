import { DEFAULT_REMINDER_TEMPLATE } from '../records/email-template';
import type { SnapshotRecord } from '../storage/snapshot';
import { TOMBSTONE_COLLECTIONS } from '../storage/tombstone-collections';
import { BACKUP_PROFILE_KEY } from './profile-stamp';
import {
  extractionRuleIdentity,
  idIdentity,
  merchantRuleIdentity,
  payerIdentity,
  type RecordIdentity,
} from './record-identity';
import { SETTING_STAMPS_KEY } from './setting-stamps';

/** How the records of a collection are matched, and what happens when two were edited at once. */
export type MergeRule = {
  readonly identity: RecordIdentity;
  /** Both are the user's own work, so neither may go. */
  readonly keepBothOnTie: boolean;
  /** Takes into the version that stays what must not be lost of the other one. */
  readonly combine?: (staying: SnapshotRecord, other: SnapshotRecord) => SnapshotRecord;
};

const bothStay: MergeRule = { identity: idIdentity, keepBothOnTie: true };
const currentStays: MergeRule = { identity: idIdentity, keepBothOnTie: false };

/** The collections of a backup, in the order in which it holds them. */
export const BACKUP_COLLECTIONS = {
  hospitals: bothStay,
  assignments: bothStay,
  shifts: bothStay,
  receipts: bothStay,
  trips: bothStay,
  timeOff: bothStay,
  credentials: bothStay,
  cmeActivities: bothStay,
  timesheets: bothStay,
  offers: bothStay,
  transactions: currentStays,
  deposits: currentStays,
  invoiceContacts: currentStays,
  payerProfiles: {
    ...currentStays,
    identity: payerIdentity,
    combine: withHigherInvoiceNumber,
  },
  allocations: currentStays,
  drafts: currentStays,
  candidates: currentStays,
  ignorePatterns: currentStays,
  extractionRules: { ...currentStays, identity: extractionRuleIdentity },
  merchantRules: { ...currentStays, identity: merchantRuleIdentity },
  merchantRuleCandidates: { ...currentStays, identity: merchantRuleIdentity },
  recurringSeries: currentStays,
} satisfies { readonly [collection: string]: MergeRule };
export type BackupCollection = keyof typeof BACKUP_COLLECTIONS;

/**
 * An invoice number must never be given out twice. Numbering an invoice is no edit of the payer, so
 * the version edited last may well have the older counter.
 */
function withHigherInvoiceNumber(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const next = invoiceNumber(other);
  return invoiceNumber(staying) >= next ? staying : { ...staying, nextInvoiceNumber: next };
}

function invoiceNumber({ nextInvoiceNumber }: SnapshotRecord): number {
  return typeof nextInvoiceNumber === 'number' && Number.isInteger(nextInvoiceNumber)
    ? nextInvoiceNumber
    : 1;
}

export function isBackupCollection(key: string): key is BackupCollection {
  return Object.hasOwn(BACKUP_COLLECTIONS, key);
}

export const BACKUP_COLLECTION_KEYS: readonly BackupCollection[] =
  Object.keys(BACKUP_COLLECTIONS).filter(isBackupCollection);

const TOMBSTONED: ReadonlySet<string> = new Set(TOMBSTONE_COLLECTIONS);

/** The collections whose tombstones travel among their records. */
export const TOMBSTONED_BACKUP_COLLECTIONS: readonly BackupCollection[] =
  BACKUP_COLLECTION_KEYS.filter((collection) => TOMBSTONED.has(collection));

/** Lists of ids and keys that only ever grow: a merge joins them. */
export const BACKUP_KEY_SETS: readonly string[] = [
  'consumedDraftIds',
  'closeoutNoticeIds',
  'overdueNoticeIds',
  'retirementReminderKeys',
  'dismissedDeductionIds',
  'timesheetNoticeKeys',
];

export const BACKUP_SETTINGS: readonly string[] = [
  'filterRules',
  'calendarAutoAdd',
  'globalRules',
  'taxOptions',
  'taxHome',
  'taxHomeRecord',
  'retirementInputs',
  'travelBufferHours',
  'detectionLearning',
];

/** Settings that a merge leaves as they are here, unless they still have this first value. */
export const BACKUP_LOCAL_SETTINGS: ReadonlyMap<string, unknown> = new Map<string, unknown>([
  ['billingIdentity', null],
  ['reminderTemplate', DEFAULT_REMINDER_TEMPLATE],
]);

/** Where a backup carries the deletions that phones tell each other of. */
export const SYNC_DELETIONS_KEY = 'syncDeletions';

/** Everything of the stored state that goes into a backup. */
export const BACKUP_KEYS: readonly string[] = [
  ...BACKUP_COLLECTION_KEYS,
  ...BACKUP_KEY_SETS,
  ...BACKUP_SETTINGS,
  ...BACKUP_LOCAL_SETTINGS.keys(),
  BACKUP_PROFILE_KEY,
  SETTING_STAMPS_KEY,
];
