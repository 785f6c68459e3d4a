import type { BackupSetting } from '../storage/stored-data';
import { isSnapshotRecord, type Snapshot } from '../values/snapshot';
import { BACKUP_LOCAL_SETTINGS, BACKUP_SETTINGS } from './backup-keys';
import { BACKUP_PROFILE_KEY, profileOf, sharedPartOf } from './profile-stamp';
import { contentText } from './same-content';
import { firstValueTest, syncedPartOf } from './setting-stamps';

/** What a merge may take of settings, by key. */
export type MergedSetting = BackupSetting | typeof BACKUP_PROFILE_KEY;

const MERGED_SETTINGS: readonly MergedSetting[] = [
  ...BACKUP_SETTINGS,
  ...BACKUP_LOCAL_SETTINGS,
  BACKUP_PROFILE_KEY,
];

/** The settings in which the user would see a difference. */
export function changedSettings(before: Snapshot, after: Snapshot): MergedSetting[] {
  return MERGED_SETTINGS.filter((key) => !saysSameSetting(key, before, after));
}

export function saysSameSetting(key: MergedSetting, one: Snapshot, other: Snapshot): boolean {
  return one[key] === other[key] || shownText(key, one) === shownText(key, other);
}

function shownText(key: MergedSetting, snapshot: Snapshot): string | undefined {
  const profile = key === BACKUP_PROFILE_KEY ? profileOf(snapshot) : undefined;
  const value = profile ? sharedPartOf(profile) : syncedPartOf(key, snapshot[key]);
  return firstValueTest(key)(value) ? undefined : contentText(shownPart(value));
}

/** What tells of a merge alone, and fields that hold nothing any more: merges add them. */
const UNSEEN = ['editedAt', 'removedIds', 'setAt'];

function shownPart(value: unknown): unknown {
  if (!isSnapshotRecord(value)) return value;
  const members = Object.entries(value)
    .filter(([name]) => !UNSEEN.includes(name))
    .map(([name, member]) => [name, shownPart(member)] as const)
    .filter(([, member]) => !isNothing(member));
  return Object.fromEntries(members);
}

function isNothing(value: unknown): boolean {
  if (Array.isArray(value)) return value.length === 0;
  if (isSnapshotRecord(value)) return Object.keys(value).length === 0;
  return value === undefined;
}
