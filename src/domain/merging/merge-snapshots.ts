import { z } from 'zod';
import { restoredAvailabilityProfile } from '../availability/restored-availability';
import { migrateCalendarAutoAdd } from '../calendar/auto-add';
import { withoutStoredEventDescriptions } from '../records/stored-event';
import { isDeleted, recordsOf, type Snapshot, type SnapshotRecord } from '../values/snapshot';
import {
  BACKUP_COLLECTION_KEYS,
  BACKUP_COLLECTIONS,
  BACKUP_LOCAL_SETTINGS,
  BACKUP_SETTINGS,
} from './backup-keys';
import { changedSettings, type MergedSetting } from './changed-settings';
import { recordEditTime } from './edit-times';
import { fromElsewhere, restoredFromElsewhere, sampleShiftsOf } from './from-elsewhere';
import {
  CollectionMergeSummarySchema,
  RESTORED_MARK,
  without,
  type CollectionMergeSummary,
  type TieRule,
} from './merge-collection';
import { mergeRecords } from './merge-records';
import type { RecordIdentity } from './merge-rule';
import { withOneShiftEach } from './one-shift-each';
import { BACKUP_PROFILE_KEY, profileOf } from './profile-stamp';
import { withoutReplacedHospitals } from './replaced-hospitals';
import { saysSame } from './same-content';
import {
  firstValueTest,
  joinedSetting,
  joinStampedSettings,
  withDevicePart,
} from './setting-stamps';
import { withSyncDeletions } from './sync-deletions';

// The door for backups, files and set-aside copies; `sync-merge` is that for another phone. Both go
// by one rule: of each part of a record, the version edited last stays.
//
// While the app is used, the store's one `set` notes what a merge has to know:
// - `edit-order` makes an edit later than what it changes, `part-noting` tells which parts it leaves
//   alone (`record-parts`), and `tombstones` keeps what is left of a removed record;
// - `setting-stamps` and `setting-parts` do the same for settings.
//
// A merge then takes these steps:
// - `from-elsewhere` leaves out what means something on the other phone only, `replaced-hospitals`
//   finds hospitals that were entered twice, and `one-shift-each` jobs that came in twice; what named
//   the one that goes names the other by `moved-references`;
// - `merge-records` goes through the collections: `merge-collection` joins one, by its row in
//   `merge-rules`, and the `joined-…` files keep what must not be lost of the older version;
// - `merge-assigned-shifts`, `merge-shares` and `merge-deposits` see to what several lists say together;
// - `sync-deletions` tells all phones what is gone.
//
// Its words: a snapshot is the state as plain data, whichever version wrote it. An edit is what the
// user did (`userEditedAt`), an update any change (`updatedAt`). What a sync keeps of two edits of one
// moment is a conflict copy.

/** What a merge brings, as the user sees it before agreeing to it. */
export const SnapshotMergeSummarySchema = z.object({
  collections: z.record(z.string(), CollectionMergeSummarySchema),
  /** What was found in the sample calendar there, and has no use here. */
  sampleShiftsLeft: z.int(),
  /** The settings that change. */
  settings: z.array(z.custom<MergedSetting>()),
  settingsFrom: z.enum(['local', 'remote']),
  totals: CollectionMergeSummarySchema,
});
export type SnapshotMergeSummary = z.infer<typeof SnapshotMergeSummarySchema>;

/** What was here stays, and what was edited at the same time elsewhere is kept beside it, once. */
const RESTORE_TIES: TieRule = {
  favoursIncoming: () => false,
  isRepeated: (identity, content, merged) =>
    identity.includes(RESTORED_MARK) && merged.holds(identity, content),
  copyId: (identity, content, merged) =>
    merged.holds(identity, content) ? undefined : merged.freeCopyId(identity),
};

/**
 * Merges a backup, a file or a set-aside copy into the data of this phone, and tells what that
 * brings.
 */
export function mergeSnapshots(
  currentSnapshot: Snapshot,
  incomingSnapshot: Snapshot,
): { state: Snapshot; summary: SnapshotMergeSummary } {
  const incoming = normalized(incomingSnapshot);
  const current = withoutReplacedHospitals(normalized(currentSnapshot), incoming);
  const { own, isIncomingNewer, keptBoth, state } = joined(current, incoming);
  const collections: Record<string, CollectionMergeSummary> = {};
  for (const key of BACKUP_COLLECTION_KEYS) {
    const [before, after] = [recordsOf(own, key), recordsOf(state, key)];
    const rule = BACKUP_COLLECTIONS[key];
    const unseen = key === 'shifts' ? ['createdAt', 'updatedAt', ...(rule.joined ?? [])] : [];
    collections[key] = summaryOf(before, after, rule.identity, unseen, keptBoth.get(key) ?? 0);
  }
  return {
    state,
    summary: {
      collections,
      sampleShiftsLeft: sampleShiftsLeft(incoming, state),
      settings: changedSettings(current, state),
      settingsFrom: isIncomingNewer ? 'remote' : 'local',
      totals: totalOf(collections),
    },
  };
}

/**
 * Joins two snapshots without losing an edit or a deletion of either. Gives only what backups hold,
 * so that applying it leaves the rest of the state alone.
 */
export function joinSnapshots(current: Snapshot, incoming: Snapshot): Snapshot {
  return joined(normalized(current), normalized(incoming)).state;
}

function joined(current: Snapshot, incoming: Snapshot) {
  const [own, arriving] = withOneShiftEach(
    current,
    fromElsewhere(incoming, restoredFromElsewhere(current, incoming)),
  );
  const { deletions, keptBoth, state: records } = mergeRecords(own, arriving, RESTORE_TIES);
  const isIncomingNewer = snapshotEditTime(incoming) > snapshotEditTime(current);
  const state: Record<string, unknown> = {
    ...records,
    ...mergedSettings(current, incoming, isIncomingNewer),
    ...joinStampedSettings(current, incoming),
  };
  const profile = mergedProfile(current, incoming);
  if (profile !== undefined) state[BACKUP_PROFILE_KEY] = profile;
  return { own, isIncomingNewer, keptBoth, state: withSyncDeletions(state, deletions) };
}

function sampleShiftsLeft(incoming: Snapshot, merged: Snapshot): number {
  const found = sampleShiftsOf(incoming);
  if (found.length === 0) return 0;
  const standing = new Set(recordsOf(merged, 'shifts').map(({ id }) => id));
  return found.filter(({ id }) => !standing.has(id)).length;
}

/**
 * What the user will see of it: what is deleted on both sides is no news, nor is by which of its events
 * a shift is known.
 */
function summaryOf(
  recordsBefore: readonly SnapshotRecord[],
  recordsAfter: readonly SnapshotRecord[],
  identity: RecordIdentity,
  unseen: readonly string[],
  keptBoth: number,
): CollectionMergeSummary {
  const before = recordsBefore.filter((record) => !isDeleted(record));
  const after = recordsAfter.filter((record) => !isDeleted(record));
  const staying = new Set(after);
  const replaced = before.filter((record) => !staying.has(record));
  if (replaced.length === 0 && after.length === before.length) {
    return { added: 0, updated: 0, removed: 0, keptBoth, unchanged: before.length };
  }
  const keyOf = (record: SnapshotRecord) => identity(record) ?? record;
  const known = new Set(before.map(keyOf));
  const standing = new Map(after.map((record) => [keyOf(record), record]));
  const looksAlike = (record: SnapshotRecord) => {
    const next = standing.get(keyOf(record));
    return next !== undefined && saysSame(without(record, unseen), without(next, unseen));
  };
  const changed = unseen.length > 0 ? replaced.filter((one) => !looksAlike(one)) : replaced;
  const unchanged = before.length - changed.length;
  const removed = changed.filter((record) => !standing.has(keyOf(record))).length;
  const added = after.filter((record) => !known.has(keyOf(record))).length - keptBoth;
  return { added, updated: changed.length - removed, removed, keptBoth, unchanged };
}

/** The last edit of any record, in milliseconds; -Infinity without any. */
export function snapshotEditTime(snapshot: Snapshot): number {
  let latest = Number.NEGATIVE_INFINITY;
  for (const key of BACKUP_COLLECTION_KEYS) {
    for (const record of recordsOf(snapshot, key)) {
      latest = Math.max(latest, recordEditTime(record));
    }
  }
  return latest;
}

function normalized(snapshot: Snapshot): Snapshot {
  return withoutStoredEventDescriptions(migrateCalendarAutoAdd(snapshot));
}

/** The settings as they are without edit stamps, which have the last word. */
function mergedSettings(current: Snapshot, incoming: Snapshot, isIncomingNewer: boolean): Snapshot {
  const settings: Record<string, unknown> = {};
  for (const key of [...BACKUP_SETTINGS, ...BACKUP_LOCAL_SETTINGS]) {
    const isIncomingFirst = isIncomingNewer && !BACKUP_LOCAL_SETTINGS.includes(key);
    const sides = isIncomingFirst ? [incoming, current] : [current, incoming];
    const [first, second] = sides.map((side) => side[key]);
    const isFirstValue = firstValueTest(key);
    const [chosen, other] = [first, second].filter((value) => !isFirstValue(value));
    const value = joinedSetting(key, chosen, other) ?? first ?? second;
    if (value !== undefined) settings[key] = withDevicePart(key, value, current[key]);
  }
  return settings;
}

function mergedProfile(current: Snapshot, incoming: Snapshot): unknown {
  const own = profileOf(current);
  const arriving = profileOf(incoming);
  const isNewer =
    arriving?.editedAt !== undefined &&
    (own?.editedAt === undefined || Date.parse(arriving.editedAt) > Date.parse(own.editedAt));
  return isNewer ? restoredAvailabilityProfile(own, arriving) : current[BACKUP_PROFILE_KEY];
}

function totalOf(collections: Record<string, CollectionMergeSummary>): CollectionMergeSummary {
  const totals = { added: 0, updated: 0, removed: 0, keptBoth: 0, unchanged: 0 };
  for (const summary of Object.values(collections)) {
    totals.added += summary.added;
    totals.updated += summary.updated;
    totals.removed += summary.removed;
    totals.keptBoth += summary.keptBoth;
    totals.unchanged += summary.unchanged;
  }
  return totals;
}
