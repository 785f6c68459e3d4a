import {
  BACKUP_COLLECTIONS,
  BACKUP_KEY_SETS,
  BACKUP_KEYS,
  isBackupCollection,
  SYNC_DELETIONS_KEY,
} from '../merging/backup-keys';
import { compareEdits, timeOf } from '../merging/edit-times';
import { unionOf } from '../merging/merge-records';
import { SETTING_STAMPS_KEY } from '../merging/setting-stamps';
import { isSyncDeleted, parseSyncDeletions } from '../merging/sync-deletions';
import type { BackupPassthrough, SyncDeletions } from '../records/cloud-backup-settings';
import type { PersistedStateIssue } from '../storage/quarantine';
import type { BackupCollection } from '../storage/stored-data';
import { isDeleted, isSnapshotRecord, listOf, objectOf, type Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import type { BackupPhoto } from './backup-photos';
import { keepReferencedPhotos, withPassthroughPhotos } from './passthrough-photos';

// The passthrough holds what a newer version of the app wrote and this one can't read. It goes
// along with every backup, so that a phone that is behind never costs another phone its data.

export const EMPTY_PASSTHROUGH: BackupPassthrough = { keys: {}, stamps: {}, records: {} };

/** Checks a stored state, and leaves out what doesn't fit. */
export type StateParser = (stored: unknown) => {
  readonly state: Snapshot;
  readonly issues: readonly PersistedStateIssue[];
};

export function isEmptyPassthrough({ keys, records, photos }: BackupPassthrough): boolean {
  const isEmpty = (members: object) => Object.keys(members).length === 0;
  return isEmpty(keys) && isEmpty(records) && !photos?.length;
}

/** What a backup holds, as far as this version can read it, and what it carries along. */
export function readBackupState(
  stored: Snapshot,
  parse: StateParser,
  photos?: readonly BackupPhoto[],
): ReturnType<StateParser> & { readonly passthrough: BackupPassthrough } {
  const { issues, state } = parse(stored);
  return { issues, state, passthrough: passthroughOf(stored, issues, photos) };
}

/** Whether an issue names an entry that a backup can carry along. */
export function isPassthroughRecordIssue({ key, index }: PersistedStateIssue): boolean {
  return index !== undefined && isListKey(key);
}

function isListKey(key: string): boolean {
  return isBackupCollection(key) || BACKUP_KEY_SETS.includes(key);
}

/** What of a state from elsewhere this version can't read. */
export function passthroughOf(
  stored: Snapshot,
  issues: readonly PersistedStateIssue[],
  photos?: readonly BackupPhoto[],
): BackupPassthrough {
  const unknownKeys = Object.keys(stored).filter(
    (key) => stored[key] !== undefined && !BACKUP_KEYS.includes(key) && key !== SYNC_DELETIONS_KEY,
  );
  const records: Record<string, unknown[]> = {};
  for (const issue of issues) {
    if (isPassthroughRecordIssue(issue)) (records[issue.key] ??= []).push(issue.value);
  }
  const passthrough = {
    keys: membersOf(stored, unknownKeys),
    stamps: membersOf(objectOf(stored[SETTING_STAMPS_KEY]), unknownKeys),
    records,
  };
  return keepReferencedPhotos(passthrough, photos);
}

/** The members of these names that an object holds. */
export function membersOf(members: Snapshot, names: readonly string[]): Record<string, unknown> {
  return Object.fromEntries(
    names.filter((name) => Object.hasOwn(members, name)).map((name) => [name, members[name]]),
  );
}

/** How many records this phone carries and can't show, so that its figures lack them. */
export function unreadRecordCount(passthrough: BackupPassthrough | undefined): number {
  const carried = Object.values(passthrough?.records ?? {}).flat();
  return carried.filter((entry) => !isSnapshotRecord(entry) || !isDeleted(entry)).length;
}

/** Completes a backup state by what the passthrough carries. What the state knows better stays. */
export function withPassthrough(state: Snapshot, passthrough?: BackupPassthrough): Snapshot {
  if (!passthrough) return state;
  const { keys, stamps, records } = passthrough;
  const missing = Object.keys(keys).filter((key) => state[key] === undefined);
  const completed: Record<string, unknown> = { ...state, ...membersOf(keys, missing) };
  const deletions = parseSyncDeletions(state[SYNC_DELETIONS_KEY]);
  for (const [key, carried] of Object.entries(records)) {
    if (carried.length === 0 || !isListKey(key)) continue;
    completed[key] = layOver(key, listOf(completed[key]), carried, deletions).entries;
  }

  const missingStamps = membersOf(stamps, missing);
  if (Object.keys(missingStamps).length > 0) {
    completed[SETTING_STAMPS_KEY] = { ...missingStamps, ...objectOf(state[SETTING_STAMPS_KEY]) };
  }
  return completed;
}

/** Joins what two backups carry, the later one second. */
export function joinPassthrough(
  earlier: BackupPassthrough,
  later: BackupPassthrough,
): BackupPassthrough {
  const stampOf = ({ stamps }: BackupPassthrough, key: string) =>
    timeOf(Object.hasOwn(stamps, key) ? stamps[key] : undefined);
  const isFromLater = (key: string) =>
    Object.hasOwn(later.keys, key) &&
    (!Object.hasOwn(earlier.keys, key) || stampOf(later, key) >= stampOf(earlier, key));
  const names = [...new Set([...Object.keys(earlier.keys), ...Object.keys(later.keys)])];
  const [taken, kept] = [names.filter(isFromLater), names.filter((key) => !isFromLater(key))];

  const records: Record<string, unknown[]> = {};
  for (const key of new Set([...Object.keys(earlier.records), ...Object.keys(later.records)])) {
    const joined = joinRecords(earlier.records[key] ?? [], later.records[key] ?? [], key);
    if (joined.length > 0) records[key] = [...joined];
  }
  const passthrough = {
    keys: { ...membersOf(earlier.keys, kept), ...membersOf(later.keys, taken) },
    stamps: { ...membersOf(earlier.stamps, kept), ...membersOf(later.stamps, taken) },
    records,
  };
  return withPassthroughPhotos(passthrough, [...(later.photos ?? []), ...(earlier.photos ?? [])]);
}

function joinRecords(
  earlier: readonly unknown[],
  later: readonly unknown[],
  key: string,
): readonly unknown[] {
  return isBackupCollection(key)
    ? resolveCollection(key, earlier, later, {}).entries
    : unionOf(earlier, later);
}

/**
 * The stored passthrough after another one came in, without what the state holds by now. All photos
 * stay: they may still be missing here.
 */
export function keepPassthrough(
  stored: BackupPassthrough | undefined,
  incoming: BackupPassthrough,
  state: Snapshot,
): BackupPassthrough {
  return prunePassthrough(joinPassthrough(stored ?? EMPTY_PASSTHROUGH, incoming), state);
}

/** Drops the carried entries that the state already holds, or knows in a later form. */
export function prunePassthrough(
  passthrough: BackupPassthrough,
  state: Snapshot,
): BackupPassthrough {
  const deletions = parseSyncDeletions(state[SYNC_DELETIONS_KEY]);
  const records: Record<string, unknown[]> = {};
  for (const [key, carried] of Object.entries(passthrough.records)) {
    const kept = isListKey(key)
      ? layOver(key, listOf(state[key]), carried, deletions).placed
      : carried;
    if (kept.length > 0) records[key] = kept;
  }
  return { ...passthrough, records };
}

type Laid = {
  /** The list with the carried entries in it. */
  entries: readonly unknown[];
  /** The carried entries that made a difference. */
  placed: unknown[];
};

function layOver(
  key: string,
  own: readonly unknown[],
  carried: readonly unknown[],
  deletions: SyncDeletions,
): Laid {
  if (isBackupCollection(key)) return resolveCollection(key, own, carried, deletions);
  const known = new Set(own.map(stableJson));
  const placed = carried.filter((entry) => !known.has(stableJson(entry)));
  return { entries: unionOf(own, carried), placed };
}

function resolveCollection(
  collection: BackupCollection,
  own: readonly unknown[],
  carried: readonly unknown[],
  deletions: SyncDeletions,
): Laid {
  const identityOf = (entry: unknown) =>
    isSnapshotRecord(entry) ? BACKUP_COLLECTIONS[collection].identity(entry) : undefined;
  const entries = [...own];
  const placed: unknown[] = [];
  const positions = new Map<string | undefined, number>();
  const known = new Set<string>();
  const remember = (entry: unknown, position: number) => {
    const identity = identityOf(entry);
    if (identity !== undefined) positions.set(identity, position);
    known.add(stableJson(entry));
  };

  // Only entries of the same identity can meet. The own list may hold many thousand others, and
  // this runs at every start for as long as something is carried.
  const sought = new Set(carried.map(identityOf));
  own.forEach((entry, position) => {
    if (sought.has(identityOf(entry))) remember(entry, position);
  });

  for (const entry of carried) {
    const isGone = isSnapshotRecord(entry) && isSyncDeleted(deletions, collection, entry);
    if (isGone || known.has(stableJson(entry))) continue;
    const position = positions.get(identityOf(entry)) ?? entries.length;
    const rival = entries[position];
    const isOutdated =
      isSnapshotRecord(entry) &&
      isSnapshotRecord(rival) &&
      compareEdits(rival, entry, BACKUP_COLLECTIONS[collection]) > 0;
    if (isOutdated) continue;
    entries[position] = entry;
    placed.push(entry);
    remember(entry, position);
  }
  return { entries, placed };
}
