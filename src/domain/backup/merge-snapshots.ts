import { z } from 'zod';
import { restoredAvailabilityProfile } from '../availability/restored-availability';
import { migrateCalendarAutoAdd } from '../calendar/auto-add';
import { withoutStoredEventDescriptions } from '../records/stored-event';
import { listOf, recordsOf, type Snapshot, type SnapshotRecord } from '../storage/snapshot';
import {
  BACKUP_COLLECTION_KEYS,
  BACKUP_COLLECTIONS,
  BACKUP_KEY_SETS,
  BACKUP_LOCAL_SETTINGS,
  BACKUP_SETTINGS,
} from './backup-keys';
import { recordEditTime } from './edit-times';
import {
  CollectionMergeSummarySchema,
  mergeCollection,
  type CollectionMergeSummary,
} from './merge-collection';
import { BACKUP_PROFILE_KEY, profileOf } from './profile-stamp';
import { joinStampedSettings, withDevicePart } from './setting-stamps';
import { stableJson } from './stable-json';

/** What a merge brings, as the user sees it before agreeing to it. */
export const SnapshotMergeSummarySchema = z.object({
  collections: z.record(z.string(), CollectionMergeSummarySchema),
  settingsFrom: z.enum(['local', 'remote']),
  totals: CollectionMergeSummarySchema,
});
export type SnapshotMergeSummary = z.infer<typeof SnapshotMergeSummarySchema>;

/**
 * Merges a snapshot from elsewhere into that of this phone, without losing an edit or a deletion of
 * either. Gives only what backups hold, so that applying it leaves the rest of the state alone.
 */
export function mergeSnapshots(
  currentSnapshot: Snapshot,
  incomingSnapshot: Snapshot,
): { state: Snapshot; summary: SnapshotMergeSummary } {
  const current = normalized(currentSnapshot);
  const incoming = normalized(incomingSnapshot);
  const state: Record<string, unknown> = {};

  const collections: Record<string, CollectionMergeSummary> = {};
  for (const key of BACKUP_COLLECTION_KEYS) {
    const merged = mergeCollection(
      recordsOf(current, key),
      recordsOf(incoming, key),
      BACKUP_COLLECTIONS[key],
      key === 'shifts' ? movedWithAssignments(current, incoming, state) : undefined,
    );
    state[key] = merged.records;
    collections[key] = merged.summary;
  }
  for (const key of BACKUP_KEY_SETS) state[key] = unionOf(current[key], incoming[key]);

  const incomingIsNewer = snapshotEditTime(incoming) > snapshotEditTime(current);
  const stamped = joinStampedSettings(current, incoming);
  Object.assign(state, mergedSettings(current, incoming, incomingIsNewer), stamped);

  const profile = mergedProfile(current, incoming);
  if (profile !== undefined) state[BACKUP_PROFILE_KEY] = profile;

  const settingsFrom = incomingIsNewer ? 'remote' : 'local';
  return { state, summary: { collections, settingsFrom, totals: totalOf(collections) } };
}

/** The entries of both lists, those of the first in front, without repeats from the second. */
export function unionOf(first: unknown, second: unknown): readonly unknown[] {
  const entries = listOf(first);
  const known = new Set(entries.map(stableJson));
  return [...entries, ...listOf(second).filter((entry) => !known.has(stableJson(entry)))];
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

/**
 * An assignment that moves to another hospital takes its shifts along, without an edit of theirs.
 * So a shift that was where its assignment was, on the side that it comes from, stays with it.
 */
function movedWithAssignments(
  current: Snapshot,
  incoming: Snapshot,
  merged: Snapshot,
): (shift: SnapshotRecord) => SnapshotRecord {
  const ownShifts = new Set(recordsOf(current, 'shifts'));
  const own = hospitalsOfAssignments(current);
  const arriving = hospitalsOfAssignments(incoming);
  const now = hospitalsOfAssignments(merged);
  return (shift) => {
    const { assignmentId, hospitalId } = shift;
    const before = ownShifts.has(shift) ? own : arriving;
    const next = now.get(assignmentId);
    const follows = next !== undefined && before.get(assignmentId) === hospitalId;
    return follows && next !== hospitalId ? { ...shift, hospitalId: next } : shift;
  };
}

function hospitalsOfAssignments(snapshot: Snapshot): Map<unknown, unknown> {
  return new Map(recordsOf(snapshot, 'assignments').map(({ id, hospitalId }) => [id, hospitalId]));
}

function normalized(snapshot: Snapshot): Snapshot {
  return withoutStoredEventDescriptions(migrateCalendarAutoAdd(snapshot));
}

/** The settings as they are without edit stamps, which have the last word. */
function mergedSettings(current: Snapshot, incoming: Snapshot, incomingIsNewer: boolean): Snapshot {
  const [first, second] = incomingIsNewer ? [incoming, current] : [current, incoming];
  const settings: Record<string, unknown> = {};
  for (const key of BACKUP_SETTINGS) {
    const value = first[key] ?? second[key];
    if (value !== undefined) settings[key] = withDevicePart(key, value, current[key]);
  }
  for (const [key, unset] of BACKUP_LOCAL_SETTINGS) {
    const own = current[key];
    const isUnset = own === undefined || own === null || stableJson(own) === stableJson(unset);
    const value = isUnset ? (incoming[key] ?? own) : own;
    if (value !== undefined) settings[key] = value;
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
  const totals = { added: 0, updated: 0, keptBoth: 0, unchanged: 0 };
  for (const summary of Object.values(collections)) {
    totals.added += summary.added;
    totals.updated += summary.updated;
    totals.keptBoth += summary.keptBoth;
    totals.unchanged += summary.unchanged;
  }
  return totals;
}
