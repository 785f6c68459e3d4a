import { z } from 'zod';
import type { SnapshotRecord } from '../storage/snapshot';
import { appendTo } from '../values/append-to';
import { compareEdits, compareUpdates } from './edit-times';
import type { MergeRule, RecordIdentity } from './merge-rules';
import { stableJson } from './stable-json';

/** What a merge did to the records of one collection. */
export const CollectionMergeSummarySchema = z.object({
  added: z.int(),
  updated: z.int(),
  keptBoth: z.int(),
  unchanged: z.int(),
});
export type CollectionMergeSummary = z.infer<typeof CollectionMergeSummarySchema>;

/** In the id of a record that was kept beside another, edited at the same time. */
const RESTORED_MARK = '~restored';

/**
 * Brings records from elsewhere into those of this phone. An incoming record replaces one only when
 * it was edited later. Merging the same records again changes nothing. At the end, `settled` brings
 * each record in line with the rest of the merge.
 */
export function mergeCollection(
  current: readonly SnapshotRecord[],
  incoming: readonly SnapshotRecord[],
  rule: MergeRule,
  settled: (record: SnapshotRecord) => SnapshotRecord = (record) => record,
): { records: readonly SnapshotRecord[]; summary: CollectionMergeSummary } {
  const merged = indexedRecords(current, rule.identity);
  const versions = merged.records;
  const incomingIds = new Set(incoming.map(rule.identity));
  let added = 0;
  let keptBoth = 0;

  for (const record of incoming) {
    const identity = rule.identity(record);
    const position = merged.positionOf(identity);
    const known = position === undefined ? undefined : versions[position];
    if (identity === undefined || position === undefined || known === undefined) {
      const wasCopied = rule.keepBothOnTie && identity?.includes(RESTORED_MARK);
      if (wasCopied && merged.holdsCopyOf(record)) continue;
      merged.add(record);
      added += 1;
      continue;
    }

    const order = compareVersions(record, known, rule);
    if (order > 0) {
      versions[position] = rule.combine ? rule.combine(record, known) : record;
    } else if (rule.combine) {
      versions[position] = rule.combine(known, record);
    } else if (order === 0 && rule.keepBothOnTie && !merged.holdsCopyOf(record)) {
      const isFree = (id: string) => merged.positionOf(id) === undefined && !incomingIds.has(id);
      merged.add({ ...record, id: copyId(identity, isFree) });
      keptBoth += 1;
    }
  }

  const records = versions.map(settled);
  const unchanged = current.filter((record, position) => records[position] === record).length;
  return { records, summary: { added, updated: current.length - unchanged, keptBoth, unchanged } };
}

/** Above 0 when an incoming version takes the place of the one here, 0 when neither goes first. */
function compareVersions(incoming: SnapshotRecord, known: SnapshotRecord, rule: MergeRule): number {
  const order = compareEdits(incoming, known, rule);
  if (order !== 0 || !rule.keepBothOnTie) return order;
  const isSame = contentText(incoming, rule.derived) === contentText(known, rule.derived);
  return isSame ? -1 : compareUpdates(incoming, known);
}

function copyId(identity: string, isFree: (id: string) => boolean): string {
  const first = identity + RESTORED_MARK;
  let id = first;
  for (let number = 2; !isFree(id); number += 1) id = `${first}-${number}`;
  return id;
}

/** A list of records that are found by identity, together with the copies made of them. */
function indexedRecords(initial: readonly SnapshotRecord[], identityOf: RecordIdentity) {
  const records: SnapshotRecord[] = [];
  const positions = new Map<string, number>();
  /** The positions of a record and of all its copies, by the record's own identity. */
  const families = new Map<string, number[]>();

  const add = (record: SnapshotRecord) => {
    const position = records.push(record) - 1;
    const identity = identityOf(record);
    if (identity === undefined) return;
    positions.set(identity, position);
    appendTo(families, originalIdentity(identity), position);
  };
  initial.forEach(add);

  return {
    records,
    add,
    positionOf: (identity: string | undefined) =>
      identity === undefined ? undefined : positions.get(identity),
    /** Whether the record itself or a copy of it is here with the same content. */
    holdsCopyOf(record: SnapshotRecord): boolean {
      const identity = identityOf(record);
      if (identity === undefined) return false;
      const content = contentText(record);
      const family = families.get(originalIdentity(identity)) ?? [];
      return family.some((position) => contentText(records[position] ?? {}) === content);
    },
  };
}

function originalIdentity(identity: string): string {
  const mark = identity.indexOf(RESTORED_MARK);
  return mark < 0 ? identity : identity.slice(0, mark);
}

function contentText(record: SnapshotRecord, ignored: readonly string[] = []): string {
  const without = Object.fromEntries(['id', ...ignored].map((field) => [field, undefined]));
  return stableJson({ ...record, ...without });
}
