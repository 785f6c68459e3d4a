import { z } from 'zod';
import { appendTo } from '../values/append-to';
import { once } from '../values/once';
import { presentFields } from '../values/present-fields';
import { isDeleted, type SnapshotRecord } from '../values/snapshot';
import { compareEdits, compareUpdates } from './edit-times';
import type { MergeRule } from './merge-rule';
import { comparePart, ITSELF, withLaterParts } from './record-parts';
import { contentText, saysSame } from './same-content';

/** What a merge did to the records of one collection. */
export const CollectionMergeSummarySchema = z.object({
  added: z.int(),
  updated: z.int(),
  /** Deleted on the other side after their last edit here. */
  removed: z.int(),
  keptBoth: z.int(),
  unchanged: z.int(),
});
export type CollectionMergeSummary = z.infer<typeof CollectionMergeSummarySchema>;

/** How a merge settles what was edited at once. */
export type TieRule = {
  /** Whether an incoming version takes the place of the one that is here. */
  readonly favoursIncoming: (
    incoming: SnapshotRecord,
    known: SnapshotRecord,
    rule: MergeRule,
  ) => boolean;
  /** The id under which the other version is kept beside it, unless it is here already. */
  readonly copyId: (identity: string, content: string, merged: MergedList) => string | undefined;
  /** Whether a record that is new here only repeats one under another id. */
  readonly isRepeated?: (identity: string, content: string, merged: MergedList) => boolean;
};

export type MergedCollection = {
  /** Those that were here keep their places. */
  readonly records: readonly SnapshotRecord[];
  /** By identity, where two versions were edited at once: whether the incoming one stays. */
  readonly isFromElsewhere: ReadonlyMap<string, boolean>;
  readonly keptBoth: number;
};

/**
 * Brings records from elsewhere into those of this phone: of each, the version edited last stays,
 * with what must not be lost of the other one. Merging the same records again changes nothing.
 */
export function mergeCollection(
  current: readonly SnapshotRecord[],
  incoming: readonly SnapshotRecord[],
  rule: MergeRule,
  ties: TieRule,
): MergedCollection {
  const merged = new MergedList(current, incoming, rule);
  const isFromElsewhere = new Map<string, boolean>();
  let keptBoth = 0;

  const merge = (record: SnapshotRecord, place: number) => {
    const identity = rule.identity(record);
    const position = identity === undefined ? undefined : merged.positionOf(identity, place);
    const known = position === undefined ? undefined : merged.records[position];
    if (identity === undefined || position === undefined || known === undefined) {
      const isRepeated =
        identity === undefined
          ? merged.records.some((own) => saysSame(own, record))
          : ties.isRepeated?.(identity, userContent(record, rule), merged);
      if (!isRepeated) merged.add(record);
      return;
    }
    if (saysSame(record, known)) return;

    const order = compareVersions(record, known, rule);
    const [arriving, own] = withLaterParts(record, known, rule);
    const isConflict = order === 0 && disagree(arriving, own, rule);
    const latest = order || compareUpdates(arriving, own);
    const isIncoming =
      latest === 0
        ? ties.favoursIncoming(withoutTimes(arriving), withoutTimes(own), rule)
        : latest > 0;
    const [staying, other] = isIncoming ? [arriving, own] : [own, arriving];
    const complete =
      order !== 0 || isConflict
        ? staying
        : { ...without(withoutTimes(other), rule.derived, rule.joined), ...presentFields(staying) };
    const joined = rule.combine?.(complete, isIncoming ? known : record, rule) ?? complete;
    if (!saysSame(joined, known)) merged.replace(position, joined);
    if (isConflict) isFromElsewhere.set(identity, isIncoming);
    if (!isConflict || !keepsBoth(rule, other)) return;

    const id = ties.copyId(identity, userContent(other, rule), merged);
    if (id === undefined) return;
    const { length } = merged.records;
    merge({ ...without(other, rule.joined), ...rule.copied, id }, length);
    keptBoth += merged.records.length - length;
  };

  incoming.forEach(merge);
  return { records: merged.records, isFromElsewhere, keptBoth };
}

/** In the id of a record that was kept beside another, edited at the same time. */
export const RESTORED_MARK = '~restored';

/** A list of records that are found by identity. */
export class MergedList {
  readonly records: SnapshotRecord[];
  private readonly positions = once(() => {
    const positions = new Map<string, number>();
    this.records.forEach((record, position) => {
      const identity = this.rule.identity(record);
      if (identity !== undefined) positions.set(identity, position);
    });
    return positions;
  });
  /** The positions of records with all their restored copies, by the record's own identity. */
  private readonly families = once(() => {
    const families = new Map<string, number[]>();
    this.records.forEach((record, position) => {
      const identity = this.rule.identity(record);
      if (identity !== undefined) appendTo(families, originalIdentity(identity), position);
    });
    return families;
  });

  /** How often each content stands in a family, of those that were asked about. */
  private readonly contents = new Map<string, Map<string, number>>();
  /** The numbers of the last copies, by the identity of what was copied. */
  private readonly copyNumbers = new Map<string, number>();

  private readonly incomingIds = once(() => new Set(this.incoming.map(this.rule.identity)));

  constructor(
    initial: readonly SnapshotRecord[],
    private readonly incoming: readonly SnapshotRecord[],
    private readonly rule: MergeRule,
  ) {
    this.records = [...initial];
  }

  /** Two phones mostly have their records in the same places, where no search is needed. */
  positionOf(identity: string, likelyPlace = -1): number | undefined {
    const likely = this.records[likelyPlace];
    if (likely && this.rule.identity(likely) === identity) return likelyPlace;
    return this.positions().get(identity);
  }

  add(record: SnapshotRecord): void {
    const [positions, families] = [this.positions(), this.families()];
    const position = this.records.push(record) - 1;
    this.count(record, 1);
    const identity = this.rule.identity(record);
    if (identity === undefined) return;
    positions.set(identity, position);
    appendTo(families, originalIdentity(identity), position);
  }

  replace(position: number, record: SnapshotRecord): void {
    const known = this.records[position];
    if (known) this.count(known, -1);
    this.records[position] = record;
    this.count(record, 1);
  }

  /** An id for a restored copy, which no record of either side has. */
  freeCopyId(identity: string): string {
    const first = identity + RESTORED_MARK;
    const idOf = (number: number) => (number === 1 ? first : `${first}-${number}`);
    const isTaken = (id: string) => this.positionOf(id) !== undefined || this.incomingIds().has(id);
    // A crafted file may hold one record thousands of times.
    let number = this.copyNumbers.get(identity) ?? 1;
    while (isTaken(idOf(number))) number += 1;
    this.copyNumbers.set(identity, number);
    return idOf(number);
  }

  /** Whether the record itself or a restored copy of it says that. */
  holds(identity: string, content: string): boolean {
    const family = originalIdentity(identity);
    if (!this.contents.has(family)) {
      this.contents.set(family, new Map());
      for (const position of this.families().get(family) ?? []) {
        const record = this.records[position];
        if (record) this.count(record, 1);
      }
    }
    return (this.contents.get(family)?.get(content) ?? 0) > 0;
  }

  private count(record: SnapshotRecord, change: 1 | -1): void {
    if (this.contents.size === 0) return;
    const contents = this.contents.get(originalIdentity(this.rule.identity(record) ?? ''));
    if (!contents) return;
    const content = userContent(record, this.rule);
    contents.set(content, (contents.get(content) ?? 0) + change);
  }
}

function originalIdentity(identity: string): string {
  const mark = identity.indexOf(RESTORED_MARK);
  return mark < 0 ? identity : identity.slice(0, mark);
}

function keepsBoth({ keepBothOnTie }: MergeRule, record: SnapshotRecord): boolean {
  if (isDeleted(record)) return false;
  return typeof keepBothOnTie === 'function' ? keepBothOnTie(record) : keepBothOnTie;
}

/** Above 0 when the first of two versions of a record is the one that stays. */
export function compareVersions(
  first: SnapshotRecord,
  second: SnapshotRecord,
  rule: MergeRule,
): number {
  const edits = compareDeletion(first, second, rule) || compareEdits(first, second, rule);
  return edits || compareUpdates(first, second);
}

/** Above 0 when the first version has the last word on whether the record is deleted. */
function compareDeletion(first: SnapshotRecord, second: SnapshotRecord, rule: MergeRule): number {
  const isOpen = isDeleted(first) !== isDeleted(second) && rule.parts?.fields[ITSELF];
  return isOpen ? comparePart(first, second, ITSELF, rule) : 0;
}

/**
 * Whether two versions edited at once say different things. A field that only one of them has makes
 * no conflict: a newer version of the app may give one to all older records.
 */
function disagree(first: SnapshotRecord, second: SnapshotRecord, rule: MergeRule): boolean {
  const { derived, joined, minor } = rule;
  const own = without(first, ['partsEditedAt', 'updatedAt'], derived, joined, minor);
  return Object.entries(own).some(([field, value]) => {
    const other = second[field];
    return value !== undefined && other !== undefined && !saysSame(value, other);
  });
}

/** What the user entered, as one text. */
function userContent(record: SnapshotRecord, rule: MergeRule): string {
  return contentText(without(withoutTimes(record), ['id'], rule.derived, rule.joined));
}

/** The times of parts make no other version of a record. */
function withoutTimes(record: SnapshotRecord): SnapshotRecord {
  return record.partsEditedAt === undefined ? record : without(record, ['partsEditedAt']);
}

export function without(
  record: SnapshotRecord,
  ...fields: readonly (readonly string[] | undefined)[]
): SnapshotRecord {
  const left = new Set(fields.flatMap((names) => names ?? []));
  return Object.fromEntries(Object.entries(record).filter(([name]) => !left.has(name)));
}
