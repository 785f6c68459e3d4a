/*
 * Turns whatever was stored into a full state: it strips, parses and migrates the stored value,
 * spreads it over the current state, then repairs the result. Issues from the general parser and
 * the drive parser are joined and also added to the quarantine list inside the state. The repairs
 * come last because they work on the merged state.
 */
import { promoteStoredPassthrough } from '../backup/promote-passthrough';
import { migrateCalendarAutoAdd } from '../calendar/auto-add';
import { parseStoredDriveState } from '../drives/stored-drives';
import { withRetiredTombstones } from '../merging/sync-deletions';
import type { DeletedRecords } from '../merging/tombstones';
import { healAllocations } from '../receipts/matching/rescale-allocations';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import { withoutStoredEventDescriptions } from '../records/stored-event';
import type { Timestamp } from '../values/timestamp';
import { parsePersistedState } from './persisted-state';
import { appendQuarantinedRecords, type PersistedStateIssue } from './quarantine';

/** What a state must hold for a stored one to be laid over it. */
export type MergeBase = {
  deletedRecords: DeletedRecords;
  quarantinedRecords: PersistedStateIssue[];
  receipts: Receipt[];
  allocations: Allocation[];
};

/**
 * Lays a stored state over the current one, key by key. Whatever of it can't be read goes into
 * quarantine and costs nothing else.
 */
export function mergePersistedSnapshot<State extends MergeBase>(
  stored: unknown,
  current: State,
  now: Timestamp,
): { state: State; issues: PersistedStateIssue[] } {
  if (stored === undefined || stored === null) return { state: current, issues: [] };

  // The current state goes along as the known one, so settings equal to it skip their schema.
  const parsed = parsePersistedState(withoutStoredEventDescriptions(stored), current);
  const drives = parseStoredDriveState(parsed.state);
  const issues = [...parsed.issues, ...drives.issues];

  const loaded = { ...current, ...migrateCalendarAutoAdd(drives.state) };
  // Only a list that came with the snapshot is continued; otherwise the quarantine starts empty,
  // whatever the current state holds.
  const quarantined = drives.state.quarantinedRecords ? loaded.quarantinedRecords : [];
  const quarantinedRecords = appendQuarantinedRecords(quarantined, issues);
  const merged = promoteStoredPassthrough(
    withRetiredTombstones({ ...loaded, quarantinedRecords }, now),
    parsePersistedState,
  );
  // Receipts and allocations are replaced independently of each other, and bad ones have been left
  // out, so shares can be mended only against the final lists.
  const allocations = healAllocations(merged.receipts, merged.allocations);
  return { state: { ...merged, allocations }, issues };
}
