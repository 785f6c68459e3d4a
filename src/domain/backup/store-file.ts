import { z } from 'zod';
import { mergeSnapshots, type SnapshotMergeSummary } from '../merging/merge-snapshots';
import { mergePersistedSnapshot, type MergeBase } from '../storage/merge-persisted-snapshot';
import { migratePersistedStore } from '../storage/migrations';
import type { PersistedStateIssue } from '../storage/quarantine';
import { err, ok, type Result } from '../values/result';
import type { Snapshot } from '../values/snapshot';
import type { Timestamp } from '../values/timestamp';
import { toBackupState } from './backup-state';
import { newIssues } from './quarantine-issues';

/** What the store writes, and its set-aside copies hold. Versions before the first wrote none. */
const StoreFileEnvelopeSchema = z.object({
  state: z.record(z.string(), z.unknown()),
  version: z.int().min(0).default(0),
});

/** The largest encrypted file that is read. Sealed data takes two characters for each byte. */
export const STORE_FILE_IMPORT_MAX_BYTES = 128 * 1024 * 1024;

/** What a file of the store holds for a merge, and what of it can't be read. */
export type StoreFileRead = {
  readonly state: Snapshot;
  readonly quarantined: readonly PersistedStateIssue[];
};

/** Nothing of the present data gets into what a file holds. */
const EMPTY: MergeBase = {
  deletedRecords: {},
  quarantinedRecords: [],
  receipts: [],
  allocations: [],
};

type StoreFileEnvelope = z.infer<typeof StoreFileEnvelopeSchema>;

export function parseStoreFile(
  text: string,
): Result<StoreFileEnvelope, 'not_json' | 'not_a_store'> {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return err('not_json');
  }
  const envelope = StoreFileEnvelopeSchema.safeParse(value).data;
  return envelope ? ok(envelope) : err('not_a_store');
}

/** The state of a store file in today's form, as a load would take it. */
export function loadedStoreFile(
  { state, version }: StoreFileEnvelope,
  now: Timestamp,
): MergeBase & Snapshot {
  return mergePersistedSnapshot(migratePersistedStore(state, version), EMPTY, now).state;
}

export function readStoreFile(file: StoreFileEnvelope, now: Timestamp): StoreFileRead {
  const state = loadedStoreFile(file, now);
  return { state: toBackupState(state), quarantined: state.quarantinedRecords };
}

/** What a merge of a store file would bring. */
export type StoreFileMergePlan = {
  readonly summary: SnapshotMergeSummary;
  /** The unreadable values that this phone doesn't hold yet. */
  readonly quarantined: readonly PersistedStateIssue[];
};

export function planStoreFileMerge(
  current: Snapshot & Pick<MergeBase, 'quarantinedRecords'>,
  { quarantined, state }: StoreFileRead,
): StoreFileMergePlan {
  return {
    summary: mergeSnapshots(toBackupState(current), state).summary,
    quarantined: newIssues(current.quarantinedRecords, quarantined, ''),
  };
}

/** The collections that a merge would change. */
export function mergeCounts({ collections }: SnapshotMergeSummary) {
  return Object.entries(collections)
    .map(([collection, { unchanged: _unchanged, ...counts }]) => ({ collection, ...counts }))
    .filter(({ added, keptBoth, removed, updated }) => added + updated + removed + keptBoth > 0);
}

/** Whether a merge would change any record or setting, or bring any value that can't be read. */
export function storeFileMergeChanges({ quarantined, summary }: StoreFileMergePlan): boolean {
  return quarantined.length + summary.settings.length + mergeCounts(summary).length > 0;
}
