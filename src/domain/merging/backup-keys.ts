import {
  STORED_DATA,
  STORED_KEYS,
  TOMBSTONE_COLLECTIONS,
  type BackupCollection,
  type BackupSetting,
} from '../storage/stored-data';
import type { SnapshotRecord } from '../values/snapshot';
import type { Timestamp } from '../values/timestamp';
import type { MergeRule, RecordIdentity } from './merge-rule';
import { bothStay } from './merge-rules';
import { BACKUP_PROFILE_KEY } from './profile-stamp';
import { AMOUNT, lastEditOf, NAME, NOTES, PAY, REST, TERMS } from './record-parts';
import { SETTING_STAMPS_KEY } from './setting-stamps';

export const BACKUP_COLLECTION_KEYS: readonly BackupCollection[] = STORED_KEYS.filter(
  (key): key is BackupCollection => {
    const { backup } = STORED_DATA[key];
    return typeof backup === 'object' && 'identity' in backup;
  },
);

/** The collections of a backup with their merge rules, in the order in which it holds them. */
export const BACKUP_COLLECTIONS = Object.fromEntries(
  BACKUP_COLLECTION_KEYS.map((key) => [key, STORED_DATA[key].backup]),
) as Readonly<Record<BackupCollection, MergeRule>>;

export function isBackupCollection(key: string): key is BackupCollection {
  return Object.hasOwn(BACKUP_COLLECTIONS, key);
}

export function ruleOf(collection: string): MergeRule {
  return isBackupCollection(collection) ? BACKUP_COLLECTIONS[collection] : bothStay;
}

/**
 * When the user last edited what a record itself says. An offer's answer, an assignment's status or a
 * receipt's claim are apart from that.
 */
export function restEditedAt(collection: string, record: SnapshotRecord): Timestamp | undefined {
  const rule = ruleOf(collection);
  const parts = [AMOUNT, NAME, NOTES, PAY, TERMS].filter((part) => rule.parts?.fields[part]);
  return lastEditOf(record, [REST, ...parts], rule);
}

export function recordIdentity(collection: string): RecordIdentity {
  return ruleOf(collection).identity;
}

/** The collections whose tombstones travel among their records. */
export const TOMBSTONED_BACKUP_COLLECTIONS: readonly BackupCollection[] =
  TOMBSTONE_COLLECTIONS.filter(isBackupCollection);

/** Lists of ids and keys that only ever grow: a merge joins them. */
export const BACKUP_KEY_SETS: readonly string[] = STORED_KEYS.filter(
  (key) => STORED_DATA[key].backup === 'union',
);

export const BACKUP_SETTINGS = STORED_KEYS.filter(
  (key): key is BackupSetting => STORED_DATA[key].backup === 'last edited',
);

/** Settings that a merge leaves as they are here once they are set. */
export const BACKUP_LOCAL_SETTINGS = STORED_KEYS.filter(
  (key): key is BackupSetting => STORED_DATA[key].backup === 'this phone first',
);

/** Where a backup carries the deletions that phones tell each other of. */
export const SYNC_DELETIONS_KEY = 'syncDeletions';

/** Everything of the stored state that goes into a backup. */
export const BACKUP_KEYS: readonly string[] = [
  ...BACKUP_COLLECTION_KEYS,
  ...BACKUP_KEY_SETS,
  ...BACKUP_SETTINGS,
  ...BACKUP_LOCAL_SETTINGS,
  BACKUP_PROFILE_KEY,
  SETTING_STAMPS_KEY,
];
