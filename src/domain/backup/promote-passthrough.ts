import { BACKUP_LOCAL_SETTINGS, BACKUP_SETTINGS, isBackupCollection } from '../merging/backup-keys';
import { joinSnapshots } from '../merging/merge-snapshots';
import {
  isSettingChosen,
  joinStampedSettings,
  SETTING_STAMPS_KEY,
} from '../merging/setting-stamps';
import { BackupPassthroughSchema, type BackupPassthrough } from '../records/cloud-backup-settings';
import { changedEntries } from '../values/changed-entries';
import { listOf, objectOf, type Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import { splitTombstones, toBackupState } from './backup-state';
import {
  membersOf,
  passthroughOf,
  prunePassthrough,
  withPassthrough,
  type StateParser,
} from './passthrough';
import { keepReferencedPhotos, withPassthroughPhotos } from './passthrough-photos';

/** Parts a passthrough into what this version can read by now and what still has to wait. */
export function splitPassthrough(
  passthrough: BackupPassthrough,
  parse: StateParser,
): { state: Snapshot; passthrough: BackupPassthrough } {
  const laidOut = withPassthrough({}, passthrough);
  const parsed = parse(laidOut);
  const state = toBackupState(parsed.state);
  const unreadIn = (members: Snapshot) =>
    membersOf(
      members,
      Object.keys(members).filter((key) => state[key] === undefined),
    );
  // Lists that this version has no place for weren't laid out: they wait as they are.
  const unplaced = Object.keys(passthrough.records).filter((key) => laidOut[key] === undefined);
  const remaining = {
    ...passthrough,
    keys: unreadIn(passthrough.keys),
    stamps: unreadIn(passthrough.stamps),
    records: {
      ...passthroughOf(laidOut, parsed.issues).records,
      ...Object.fromEntries(unplaced.map((key) => [key, passthrough.records[key] ?? []])),
    },
  };
  return { state, passthrough: withPassthroughPhotos(remaining, passthrough.photos ?? []) };
}

/** The settings that this phone keeps once they are set, unless an edit stamp decides otherwise. */
const PROMOTABLE_SETTINGS: readonly string[] = [...BACKUP_SETTINGS, ...BACKUP_LOCAL_SETTINGS];

/**
 * What a merge of some collections must see, too: a share goes with its receipt and its shift, a
 * payment with its invoice, and a draft once it is used.
 */
const MERGED_BESIDE: { readonly [key: string]: readonly string[] | undefined } = {
  allocations: ['receipts', 'shifts'],
  deposits: ['assignments'],
  drafts: ['consumedDraftIds'],
};

/** Finds what of the passthrough goes into the state now, and what of it stays. */
export function promotePassthrough(
  state: Snapshot,
  carried: BackupPassthrough,
  parse: StateParser,
): { patch: Snapshot; passthrough: BackupPassthrough } {
  const pruned = prunePassthrough(carried, state);
  const { state: readable, passthrough: unread } = splitPassthrough(pruned, parse);
  const readableKeys = Object.keys(readable).filter(
    (key) => key !== SETTING_STAMPS_KEY && !isEmptyList(readable[key]),
  );
  // This runs while the app starts, mostly in vain: nothing then searches or merges the state.
  if (readableKeys.length === 0 && stableJson(unread) === stableJson(carried)) {
    return { patch: {}, passthrough: carried };
  }

  const beside = readableKeys.flatMap((key) => MERGED_BESIDE[key] ?? []);
  const current = membersOf(state, [...readableKeys, ...beside, SETTING_STAMPS_KEY]);
  const merged = joinSnapshots(current, readable);
  const joined = joinStampedSettings(current, readable);
  const staysHere = (key: string) =>
    PROMOTABLE_SETTINGS.includes(key) && joined[key] === undefined && isSettingChosen(key, state);

  const patch: Record<string, unknown> = {};
  for (const key of readableKeys) {
    const value = merged[key];
    if (staysHere(key) || value === undefined) continue;
    // Records that stay as they are stay the same objects, and there are thousands.
    const isChanged = isBackupCollection(key)
      ? !hasSameEntries(listOf(current[key]), listOf(value))
      : stableJson(value) !== stableJson(state[key]);
    if (isChanged) patch[key] = value;
  }
  const ownStamps = objectOf(state[SETTING_STAMPS_KEY]);
  const stamps = { ...ownStamps, ...objectOf(joined[SETTING_STAMPS_KEY]) };
  if (stableJson(stamps) !== stableJson(ownStamps)) patch[SETTING_STAMPS_KEY] = stamps;

  const heldBack = Object.keys(pruned.keys).filter(
    (key) =>
      readable[key] !== undefined &&
      staysHere(key) &&
      stableJson(state[key]) !== stableJson(readable[key]),
  );
  const remaining = {
    ...unread,
    keys: { ...unread.keys, ...membersOf(pruned.keys, heldBack) },
    stamps: { ...unread.stamps, ...membersOf(pruned.stamps, heldBack) },
  };
  const passthrough = keepReferencedPhotos(remaining, carried.photos, { ...state, ...patch });
  return { patch, passthrough };
}

/**
 * Moves what waits in the passthrough of a loaded state into the state, as far as this version can
 * read it. Gives the very same state when nothing moves.
 */
export function promoteStoredPassthrough<State extends Snapshot>(
  state: State,
  parse: StateParser,
): State {
  const cloudBackup = objectOf(state.cloudBackup);
  const stored = cloudBackup.passthrough;
  // Every phone that was once restored carries the places of its photos, and nothing else.
  if (isBare(stored) || !isPassthrough(stored)) return state;

  const promoted = promotePassthrough(toBackupState(state), stored, parse);
  const isPromoted = Object.keys(promoted.patch).length > 0;
  if (!isPromoted && stableJson(promoted.passthrough) === stableJson(stored)) return state;

  const patch = splitTombstones(promoted.patch);
  return {
    ...state,
    ...patch.state,
    deletedRecords: { ...objectOf(state.deletedRecords), ...patch.deletedRecords },
    cloudBackup: { ...cloudBackup, passthrough: promoted.passthrough },
  };
}

function isBare(passthrough: unknown): boolean {
  const { keys, records } = objectOf(passthrough);
  return [keys, records].every((members) => Object.keys(objectOf(members)).length === 0);
}

function isPassthrough(value: unknown): value is BackupPassthrough {
  return value !== undefined && BackupPassthroughSchema.safeParse(value).success;
}

function hasSameEntries(first: readonly unknown[], second: readonly unknown[]): boolean {
  const { added, removed } = changedEntries(first, second);
  return added.length === 0 && removed.length === 0;
}

function isEmptyList(value: unknown): boolean {
  return Array.isArray(value) && value.length === 0;
}
