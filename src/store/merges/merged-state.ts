import { splitTombstones, toBackupState } from '@/domain/backup/backup-state';
import { quarantineBackupIssues } from '@/domain/backup/quarantine-issues';
import { suggestionsBeside } from '@/domain/calendar/review/assignment-suggestions';
import { SYNC_DELETIONS_KEY } from '@/domain/merging/backup-keys';
import { forThisDevice } from '@/domain/merging/joined-profile';
import { movedReferences } from '@/domain/merging/moved-references';
import {
  parseSyncDeletions,
  pruneSyncDeletions,
  storedSyncDeletions,
  withRetiredTombstones,
} from '@/domain/merging/sync-deletions';
import type { DeletedRecords } from '@/domain/merging/tombstones';
import { healAllocations } from '@/domain/receipts/matching/rescale-allocations';
import type { SyncDeletions } from '@/domain/records/cloud-backup-settings';
import type { Shift } from '@/domain/records/shift';
import { isCalledOff } from '@/domain/shifts/confirmation';
import type { IssueOrigin, PersistedStateIssue } from '@/domain/storage/quarantine';
import { changedEntries } from '@/domain/values/changed-entries';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { listOf, type Snapshot } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import { calendarsAfter } from '../edits/calendars-after';
import { withFullListing } from '../edits/detection-rules';
import type { StoreState } from '../state';
import { receiptsAfterMerge } from './merged-receipts';

/** Makes a merged backup state of this phone's. */
export type Merge = (own: Snapshot) => Snapshot;

/** What could not be read of the data that is merged in. */
export type IncomingIssues = {
  readonly issues: readonly PersistedStateIssue[];
  readonly origin?: IssueOrigin;
};

/**
 * What a merge changes in the state. It writes no times of its own: a tombstone or an edit dated
 * now would win over what the user did on other phones.
 */
export function mergedState(
  state: StoreState,
  merge: Merge,
  { issues, origin }: IncomingIssues,
  now: Timestamp,
): Partial<StoreState> {
  const before: Snapshot = { ...state };
  const own = toBackupState(before);
  const merged = forThisDevice(own, merge(own));
  const { [SYNC_DELETIONS_KEY]: ledger, ...values } = merged;
  const { state: records, deletedRecords } = splitTombstones(values);
  const changed = Object.entries(records).filter(
    ([key, value]) => Array.isArray(value) || !isSame(before[key], value),
  );
  // All that came in was checked against the schemas of the state.
  const change = Object.fromEntries(changed) as Partial<StoreState>;
  const after = withNewShiftIds(state, { ...state, ...change });
  const allocations = healAllocations(after.receipts, after.allocations);
  return {
    ...withFullListing(state, change),
    ...calendarsAfter(state, after, now),
    ...withDeletions(state, deletedRecords, parseSyncDeletions(ledger), now),
    assignmentSuggestions: suggestionsBeside(after.assignments, state.assignmentSuggestions),
    changedShiftIds: openChangesAfter(state, after, now),
    driveConfirmations: after.driveConfirmations,
    pastShiftNotices: after.pastShiftNotices,
    allocations,
    receipts: receiptsAfterMerge(state, { ...after, allocations }),
    quarantinedRecords: quarantineBackupIssues(state.quarantinedRecords, issues, origin),
  };
}

/** What is only on this phone and names a shift that goes by another id since the merge. */
const ONLY_HERE = ['changedShiftIds', 'driveConfirmations', 'pastShiftNotices'] as const;

function withNewShiftIds(before: StoreState, after: StoreState): StoreState {
  const newIds = new Map(
    changedEntries(before.shifts, after.shifts).added.flatMap(
      ({ deletedAt, id, otherIds = [], sameJobAs }) => [
        ...otherIds.map((other) => [other, id] as const),
        ...(deletedAt && sameJobAs ? [[id, sameJobAs] as const] : []),
      ],
    ),
  );
  const standing = new Set(after.shifts.flatMap(({ deletedAt, id }) => (deletedAt ? [] : id)));
  for (const id of newIds.keys()) if (standing.has(id)) newIds.delete(id);
  return { ...after, ...movedReferences({ ...after }, newIds, ONLY_HERE) };
}

/**
 * The shifts whose changes wait for the user. One that another phone saw called off would stand here
 * as the next shift, and no calendar run ever ask; one that was removed or kept there is settled. Where
 * a shift was typed with other hours than its event has there, the phone that had it typed asks.
 */
function openChangesAfter(
  before: StoreState,
  { shifts, changedShiftIds }: StoreState,
  now: Timestamp,
): Id[] {
  const isCancelled = (shift: Shift) => !shift.deletedAt && isCalledOff(shift);
  const open = new Set(changedShiftIds);
  for (const shift of changedEntries(before.shifts, shifts).added) {
    const known = findById(before.shifts, shift.id);
    const isSettled =
      (shift.deletedAt && !known?.deletedAt) ||
      (shift.keptAt && !known?.keptAt) ||
      (known?.sourceConflicts && !shift.sourceConflicts);
    if (isSettled) open.delete(shift.id);
    const { id, otherIds = [], sourceConflicts } = shift;
    const wasTyped = () =>
      [id, ...otherIds].some((one) => findById(before.shifts, one)?.source === 'manual');
    if (sourceConflicts && shift.source !== 'manual' && wasTyped()) open.add(id);
    const isAhead = Date.parse(shift.end) > Date.parse(now);
    if (isAhead && isCancelled(shift) && !(known && isCancelled(known))) open.add(shift.id);
  }
  return isSame([...open], changedShiftIds) ? changedShiftIds : [...open];
}

/** The tombstones after a merge, and the ledger of what was deleted earlier. */
function withDeletions(
  { cloudBackup, deletedRecords }: StoreState,
  merged: DeletedRecords,
  ledger: SyncDeletions,
  now: Timestamp,
): Pick<StoreState, 'cloudBackup' | 'deletedRecords'> {
  const lists = Object.entries(merged).filter(
    ([key, list]) => listOf(list).length > 0 || deletedRecords[key] !== undefined,
  );
  const tombstones = { ...deletedRecords, ...(Object.fromEntries(lists) as typeof deletedRecords) };
  const syncDeletions = pruneSyncDeletions(ledger, now);
  const isKnown = isSame(storedSyncDeletions({ cloudBackup }), syncDeletions);
  return withRetiredTombstones(
    {
      deletedRecords: isSame(tombstones, deletedRecords) ? deletedRecords : tombstones,
      cloudBackup: isKnown ? cloudBackup : { ...cloudBackup, syncDeletions },
    },
    now,
  );
}
