import { z } from 'zod';
import type { SnapshotRecord } from '../storage/snapshot';
import { appendTo } from '../values/append-to';
import { recordEditTime } from './edit-times';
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
 * it was edited later. Merging the same records again changes nothing.
 */
export function mergeCollection(
  current: readonly SnapshotRecord[],
  incoming: readonly SnapshotRecord[],
  rule: MergeRule,
): { records: readonly SnapshotRecord[]; summary: CollectionMergeSummary } {
  const merged = indexedRecords(current, rule.identity);
  const { records } = merged;
  const incomingIds = new Set(incoming.map(rule.identity));
  let added = 0;
  let keptBoth = 0;

  for (const record of incoming) {
    const identity = rule.identity(record);
    const position = merged.positionOf(identity);
    const known = position === undefined ? undefined : records[position];
    if (identity === undefined || position === undefined || known === undefined) {
      const wasCopied = rule.keepBothOnTie && identity?.includes(RESTORED_MARK);
      if (wasCopied && merged.holdsCopyOf(record)) continue;
      merged.add(record);
      added += 1;
      continue;
    }

    const editTime = recordEditTime(record);
    const knownEditTime = recordEditTime(known);
    if (editTime > knownEditTime) {
      records[position] = rule.combine ? rule.combine(record, known) : record;
    } else if (rule.combine) {
      records[position] = rule.combine(known, record);
    } else if (editTime === knownEditTime && rule.keepBothOnTie && !merged.holdsCopyOf(record)) {
      const isFree = (id: string) => merged.positionOf(id) === undefined && !incomingIds.has(id);
      merged.add({ ...record, id: copyId(identity, isFree) });
      keptBoth += 1;
    }
  }

  const unchanged = current.filter((record, position) => records[position] === record).length;
  return { records, summary: { added, updated: current.length - unchanged, keptBoth, unchanged } };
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

function contentText({ id: _id, ...content }: SnapshotRecord): string {
  return stableJson(content);
}
