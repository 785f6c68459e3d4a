import { DAY_MS } from '../dates/durations';
import type { SyncDeletions } from '../records/cloud-backup-settings';
import type { BackupCollection } from '../storage/stored-data';
import {
  isDeleted,
  liveRecordsOf,
  objectOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import {
  BACKUP_COLLECTIONS,
  SYNC_DELETIONS_KEY,
  TOMBSTONED_BACKUP_COLLECTIONS,
} from './backup-keys';
import { copiedId } from './conflict-copies';
import { compareEdits, recordEditTime, timeOf } from './edit-times';
import { pruneDeletedRecords, type DeletedRecords } from './tombstones';

// Tombstones go after a while. The ledger of deletions keeps their times for a year, so that a
// phone or a file that still has a record can't bring it back.

/** Phones that were away for longer may bring back what others have deleted. */
export const SYNC_DELETIONS_RETENTION_DAYS = 365;

/** The valid part of the deletions that a backup or the settings hold. */
export function parseSyncDeletions(value: unknown): SyncDeletions {
  return ledgerOf((collection) => Object.entries(objectOf(objectOf(value)[collection])));
}

/** The ledger that the phone keeps. */
export function storedSyncDeletions(state: { readonly cloudBackup?: unknown }): SyncDeletions {
  return parseSyncDeletions(objectOf(state.cloudBackup)[SYNC_DELETIONS_KEY]);
}

/** Of each record, the latest deletion in any of the ledgers. */
export function joinSyncDeletions(...ledgers: readonly SyncDeletions[]): SyncDeletions {
  return ledgerOf((collection) =>
    ledgers.flatMap((ledger) => Object.entries(ledger[collection] ?? {})),
  );
}

/** When the records of which there are tombstones in a backup state were deleted. */
export function deletionsOfTombstones(snapshot: Snapshot): SyncDeletions {
  return ledgerOf((collection) =>
    recordsOf(snapshot, collection)
      .filter(isDeleted)
      .map((record) => [
        BACKUP_COLLECTIONS[collection].identity(record),
        timestampOf(recordEditTime(record)),
      ]),
  );
}

/** All that a backup state knows to be deleted, and that is not there again. */
export function syncDeletionsOf(snapshot: Snapshot): SyncDeletions {
  const known = joinSyncDeletions(
    parseSyncDeletions(snapshot[SYNC_DELETIONS_KEY]),
    deletionsOfTombstones(snapshot),
  );
  return ledgerOf((collection) => {
    const entries = Object.entries(known[collection] ?? {});
    if (entries.length === 0) return entries;
    const { identity } = BACKUP_COLLECTIONS[collection];
    const live = new Set(liveRecordsOf(snapshot, collection).map(identity));
    return entries.filter(([id]) => !live.has(id));
  });
}

/** A merged state with its ledger, which also goes into the next backup. */
export function withSyncDeletions(merged: Snapshot, deletions: SyncDeletions): Snapshot {
  const ledger = syncDeletionsOf({ ...merged, [SYNC_DELETIONS_KEY]: deletions });
  return Object.keys(ledger).length === 0 ? merged : { ...merged, [SYNC_DELETIONS_KEY]: ledger };
}

/** The ledger without what was deleted too long ago. */
export function pruneSyncDeletions(
  deletions: SyncDeletions,
  now: Timestamp,
  retentionDays: number = SYNC_DELETIONS_RETENTION_DAYS,
): SyncDeletions {
  const cutOff = timeOf(now) - retentionDays * DAY_MS;
  return ledgerOf((collection) =>
    Object.entries(deletions[collection] ?? {}).filter(([, at]) => timeOf(at) >= cutOff),
  );
}

type WithDeletions = { readonly deletedRecords: DeletedRecords; readonly cloudBackup?: object };

/**
 * Drops the tombstones that have served their time, and leaves what they say in the stored ledger.
 * Gives the very same state when there is none.
 */
export function withRetiredTombstones<State extends WithDeletions>(
  state: State,
  now: Timestamp,
): State {
  const deletedRecords = pruneDeletedRecords(state.deletedRecords, now);
  if (deletedRecords === state.deletedRecords) return state;
  const known = joinSyncDeletions(
    storedSyncDeletions(state),
    deletionsOfTombstones(state.deletedRecords),
  );
  const cloudBackup = { ...state.cloudBackup, syncDeletions: pruneSyncDeletions(known, now) };
  return { ...state, deletedRecords, cloudBackup };
}

/** Whether a phone has missed deletions that no ledger holds any more. */
export function isBeyondSyncHorizon(
  lastSyncAt: Timestamp | null | undefined,
  now: Timestamp,
  retentionDays: number = SYNC_DELETIONS_RETENTION_DAYS,
): boolean {
  const awayMs = timeOf(now) - timeOf(lastSyncAt);
  return Number.isFinite(awayMs) && awayMs > retentionDays * DAY_MS;
}

/** Whether a live record was deleted on some phone after its last edit. */
export function isSyncDeleted(
  deletions: SyncDeletions,
  collection: BackupCollection,
  record: SnapshotRecord,
): boolean {
  const entries = deletions[collection];
  if (!entries || isDeleted(record)) return false;
  const rule = BACKUP_COLLECTIONS[collection];
  const identity = rule.identity(record);
  if (identity === undefined) return false;
  // A conflict copy goes with the record that it was copied from.
  return [identity, copiedId(identity)].some((id) => {
    const deletedAt = Object.hasOwn(entries, id) ? entries[id] : undefined;
    const deletion = { deletedAt, userEditedAt: deletedAt };
    return deletedAt !== undefined && compareEdits(deletion, record, rule) > 0;
  });
}

/** The ledger of these deletions; entries that say nothing are left out. */
function ledgerOf(
  entriesOf: (collection: BackupCollection) => readonly (readonly [unknown, unknown])[],
): SyncDeletions {
  const ledger: SyncDeletions = {};
  for (const collection of TOMBSTONED_BACKUP_COLLECTIONS) {
    const latest = new Map<string, Timestamp>();
    for (const [identity, deletedAt] of entriesOf(collection)) {
      if (typeof identity !== 'string' || typeof deletedAt !== 'string') continue;
      if (timeOf(deletedAt) > timeOf(latest.get(identity))) latest.set(identity, deletedAt);
    }
    // Identities are texts of the user, such as "__proto__", which only this puts in as they are.
    if (latest.size > 0) ledger[collection] = Object.fromEntries(latest);
  }
  return ledger;
}

function timestampOf(time: number): Timestamp | undefined {
  return Number.isFinite(time) ? toTimestamp(new Date(time)) : undefined;
}
