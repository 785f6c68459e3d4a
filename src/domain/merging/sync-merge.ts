import { UNSTAMPED_JOINS } from '../storage/stored-data';
import { hashText } from '../values/hash-text';
import type { Snapshot } from '../values/snapshot';
import { BACKUP_COLLECTION_KEYS, BACKUP_KEY_SETS } from './backup-keys';
import { SYNC_CONFLICT_MARK } from './conflict-copies';
import { fromElsewhere } from './from-elsewhere';
import { joinProfiles } from './joined-profile';
import { without, type TieRule } from './merge-collection';
import { mergeRecords } from './merge-records';
import { withOneShiftEach } from './one-shift-each';
import { BACKUP_PROFILE_KEY } from './profile-stamp';
import { contentText } from './same-content';
import { joinedSetting, joinStampedSettings } from './setting-stamps';
import { withSyncDeletions } from './sync-deletions';

/** The id of a copy that a sync makes, which follows from what the copy says. */
function syncConflictId(identity: string, content: string): string {
  return identity + SYNC_CONFLICT_MARK + hashText(content);
}

/**
 * Contents decide what times don't, so that all phones settle it alike. The other version is kept
 * under an id that follows from what it says: whichever phone makes the copy, there is one.
 */
const SYNC_TIES: TieRule = {
  favoursIncoming(incoming, known, rule) {
    const arriving = contentText(without(incoming, rule.joined));
    const own = contentText(without(known, rule.joined));
    return arriving === own ? contentText(incoming) > contentText(known) : arriving > own;
  },
  copyId: syncConflictId,
};

/**
 * Merges what two phones hold, so that both end with the same. The first is this phone, or what was
 * merged so far. Settings that don't tell when they were edited are left out: each phone keeps its
 * own.
 */
export function syncMergeSnapshots(current: Snapshot, incoming: Snapshot): Snapshot {
  const [own, arriving] = withOneShiftEach(current, fromElsewhere(incoming));
  const { deletions, state } = mergeRecords(own, arriving, SYNC_TIES);
  const merged: Record<string, unknown> = {};
  for (const key of [...BACKUP_COLLECTION_KEYS, ...BACKUP_KEY_SETS]) {
    if (current[key] !== undefined || incoming[key] !== undefined) merged[key] = state[key];
  }
  for (const key of UNSTAMPED_JOINS) {
    const value = joinedSetting(key, current[key], incoming[key]);
    if (value !== undefined) merged[key] = value;
  }
  const profile = joinProfiles(current, incoming);
  if (profile) merged[BACKUP_PROFILE_KEY] = profile;
  return withSyncDeletions({ ...merged, ...joinStampedSettings(current, incoming) }, deletions);
}
