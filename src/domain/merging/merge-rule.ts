import type { SnapshotRecord } from '../values/snapshot';

/** Tells by which text two records of a collection are the same record, if by any. */
export type RecordIdentity = (record: SnapshotRecord) => string | undefined;

/**
 * How the records of a collection are matched, and what becomes of two versions of one. Each rule is
 * typed with the fields of its records: a misspelt name would say nothing of any, and one phone's
 * edit could take back another's.
 */
export type MergeRule<Field extends string = string> = {
  readonly identity: RecordIdentity;
  /** Both are the user's own work, so of two that were edited at once neither may go. */
  readonly keepBothOnTie: boolean | ((record: SnapshotRecord) => boolean);
  /** Fields that the app sets without a stamp: they alone make no other version of a record. */
  readonly derived?: readonly Field[];
  /** Fields that a merge may set, too: a difference in them alone is no reason to keep both. */
  readonly minor?: readonly Field[];
  /** For records that also come about without the user: 0 for one that nobody has touched. */
  readonly priority?: (record: SnapshotRecord) => number;
  /** Takes into the version that stays what must not be lost of the other one. */
  readonly combine?: (
    staying: SnapshotRecord,
    other: SnapshotRecord,
    rule: MergeRule,
  ) => SnapshotRecord;
  /** The fields that `combine` sees to: they make no other version, and copies lack them. */
  readonly joined?: readonly Field[];
  /** What copies have in place of those. */
  readonly copied?: { readonly [Name in Field]?: unknown };
  /** How many tombstones are kept, the latest ones, of records that also go without the user. */
  readonly mostTombstones?: number;
  /** What is edited apart from each other. Without it, all of a record is as it was edited last. */
  readonly parts?: RecordParts<Field>;
};

/** The parts of a collection's records. */
export type RecordParts<Field extends string = string> = {
  /** The fields of each part, by its name. All others are one more part, the rest. */
  readonly fields: Readonly<Record<string, readonly Field[]>>;
  /** The parts whose time stands in a field of its own, as versions without parts know it. */
  readonly times?: Readonly<Record<string, Field>>;
  /** The part that covers all others, as a signature does: then two versions are never mixed. */
  readonly covering?: string;
  /**
   * Two phones may each make a record of the same thing. The one made later takes nothing back that
   * was changed in the other: to make it is no edit of its parts.
   */
  readonly untouchedWhenMade?: true;
  /** Deleted records stay in their list, and come back with what was entered elsewhere meanwhile. */
  readonly outliveDeletion?: true;
  /** A list that tells of changed fields. Its entries go with the parts of their fields. */
  readonly told?: { readonly in: Field; readonly orderOf: (entry: unknown) => number };
  /** The only field that tells when the record was changed, for those without an `updatedAt`. */
  readonly editedIn?: Field;
};
