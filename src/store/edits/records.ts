import { trackRemovals, withKeptCopies } from '@/domain/merging/tombstones';
import type { Tracked } from '@/domain/records/tracked';
import type { TombstoneCollection } from '@/domain/storage/stored-data';
import { prefixedId, type Id } from '@/domain/values/id';
import { recordsOf } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { crypto } from '@/platform/crypto';
import type { StoreState } from '../state';

/** A new id. The prefix only tells a reader what kind of record it names. */
export function createId(prefix?: string): Id {
  return prefixedId(prefix, crypto.randomUuid());
}

/**
 * An id that follows from what a new record is about: two phones that both make it have one after they
 * sync. Nothing where that id stands already or was deleted, since what is made alike on purpose, or
 * anew, takes nothing over.
 */
export function idInCommon(
  state: StoreState,
  collection: TombstoneCollection,
  id: Id,
): Id | undefined {
  const known = [state, state.deletedRecords].flatMap((lists) =>
    recordsOf({ ...lists }, collection),
  );
  const deleted = state.cloudBackup.syncDeletions?.[collection] ?? {};
  return known.some((record) => record.id === id) || Object.hasOwn(deleted, id) ? undefined : id;
}

/** What the domain's rules need to make records: one moment for all of them, and new ids. */
export function minting(): { now: Timestamp; createId: (prefix?: string) => Id } {
  return { now: nowIso(), createId };
}

/** A record as a screen saves it: without the fields that a save fills in, new without an id. */
export type RecordInput<Stored extends Tracked> = Omit<Stored, keyof Tracked> & { id?: Id };

/**
 * The record to store when the user saves one; `prefix` is that of a new one's id. Fields that the
 * input doesn't name stay as stored; a field that it names without a value is cleared, which forms
 * rely on.
 */
export function stamp<Input extends { id?: Id }>(
  input: Input,
  stored?: Tracked & Partial<Input>,
  prefix?: string,
): Input & Tracked {
  const now = nowIso();
  return {
    ...stored,
    ...input,
    id: input.id ?? createId(prefix),
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
    userEditedAt: now,
  };
}

/** A record that was stored before, with the user's edit of this moment. */
export function edited<Stored extends Tracked>(record: Stored, now: Timestamp): Stored {
  return { ...record, updatedAt: now, userEditedAt: now };
}

/** Puts a record in the place of the one with its id, or at the end. */
export function upsert<Stored extends { id: Id }>(records: Stored[], record: Stored): Stored[] {
  return records.some(({ id }) => id === record.id)
    ? records.map((other) => (other.id === record.id ? record : other))
    : [...records, record];
}

/** The records, with these in the places of those that have their ids. */
export function withReplaced<Stored extends { id: Id }>(
  records: Stored[],
  replacing: readonly Stored[],
): Stored[] {
  if (replacing.length === 0) return records;
  const byId = new Map(replacing.map((record) => [record.id, record]));
  return records.map((record) => byId.get(record.id) ?? record);
}

export function without<Stored extends { id: Id }>(records: readonly Stored[], id: Id): Stored[] {
  return records.filter((record) => record.id !== id);
}

/** Adds to a change a tombstone for every record that it removes. */
export function withRemovals<Change extends Partial<StoreState>>(
  state: StoreState,
  change: Change,
  removedAt: Timestamp = nowIso(),
): Change & Pick<StoreState, 'deletedRecords'> {
  const deletedRecords = trackRemovals(state.deletedRecords, state, change, removedAt);
  return { ...withKeptCopies(state.deletedRecords, deletedRecords, change), deletedRecords };
}
