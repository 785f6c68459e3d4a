import { isSame } from '../values/is-same';
import { isDeleted, listOf, objectOf, type SnapshotRecord } from '../values/snapshot';
import type { Timestamp } from '../values/timestamp';
import { compareTimes, justAfter, timeOf } from './edit-times';
import type { MergeRule, RecordParts } from './merge-rule';

// What is changed in a record on one phone must take nothing back that was changed in it on another.
// So each part of a record has its own time of the last edit. Single fields would be too small: they
// could join into a shift that ends before it starts, or into an amount in another currency.
//
// `partsEditedAt` holds the times of the parts that the last edit left alone; the others have the
// time of that edit. It names the edit, too: a version of the app that knows no parts carries the
// times along when it edits a record, and then all of the record has the time of its edit.

type RuleOfParts = Pick<MergeRule, 'parts' | 'derived' | 'joined' | 'priority'>;

/** The part that no rule names. */
export const REST = 'rest';

/** Where a shift or a receipt belongs. */
export const PLACE = 'place';

/** What a line of a statement was matched with. */
export const MATCH = 'match';

/** What a receipt came to. */
export const AMOUNT = 'amount';
/** What the work is paid. */
export const PAY = 'pay';
/** What holds for the work beside its pay. */
export const TERMS = 'terms';
export const NAME = 'name';
export const NOTES = 'notes';
/** That a shift takes place although its calendar has called it off. */
export const KEPT = 'kept';

/**
 * Whether a shift stands or is deleted. It has no fields: what an assignment does to its shifts is an
 * edit of theirs, but doesn't say that they are to stay.
 */
export const ITSELF = 'itself';

/** The name under which the noted times name their edit. */
const NOTED_WITH = 'of';

type Fields = { [name: string]: unknown };

/** When the user last edited a part of a record; nothing for what nobody has touched. */
export function partEditedAt(
  record: SnapshotRecord,
  part: string,
  { parts }: RuleOfParts,
): Timestamp | undefined {
  const ownField = parts?.times?.[part];
  const editedAt = record[ownField ?? editFieldOf(parts)];
  const noted = objectOf(record.partsEditedAt);
  const isNoted = parts && !ownField && noted[NOTED_WITH] === editedAt;
  const time = isNoted && part in noted ? noted[part] : editedAt;
  return typeof time === 'string' ? time : undefined;
}

/** When the user last edited any of these parts. */
export function lastEditOf(
  record: SnapshotRecord,
  parts: readonly string[],
  rule: RuleOfParts,
): Timestamp | undefined {
  return parts
    .map((part) => partEditedAt(record, part, rule))
    .reduce((latest, time) => (timeOf(time) > timeOf(latest) ? time : (latest ?? time)));
}

/** Above 0 when the first version has the later edit of a part. What nobody touched has none. */
export function comparePart(
  first: SnapshotRecord,
  second: SnapshotRecord,
  part: string,
  rule: RuleOfParts,
): number {
  const [own, other] = [lastTouch(first, part, rule), lastTouch(second, part, rule)];
  return compareTimes(own, other);
}

function lastTouch(record: SnapshotRecord, part: string, rule: RuleOfParts): number {
  const userEditedAt = partEditedAt(record, part, rule);
  const { createdAt } = record;
  const isAsMade = rule.parts?.untouchedWhenMade && userEditedAt === createdAt;
  const isTouched = userEditedAt && !isAsMade && rule.priority?.({ createdAt, userEditedAt }) !== 0;
  return isTouched ? timeOf(userEditedAt) : Number.NEGATIVE_INFINITY;
}

/**
 * An edited record with the times of the parts that the edit left as they were. `others` names parts
 * of which something was edited that doesn't stand in the record.
 */
export function withPartTimes(
  record: SnapshotRecord,
  before: SnapshotRecord,
  rule: RuleOfParts,
  others: readonly string[] = [],
): SnapshotRecord {
  const { parts } = rule;
  if (!parts || record[editFieldOf(parts)] === before[editFieldOf(parts)]) return record;
  const isLeftAlone = (part: string) =>
    !others.includes(part) && isSamePart(record, before, part, rule);
  return withTimes(record, rule, (part) =>
    isLeftAlone(part) ? partEditedAt(before, part, rule) : record[editFieldOf(parts)],
  );
}

/** Two versions of a record, each with the parts that were edited later in the other one. */
export function withLaterParts(
  first: SnapshotRecord,
  second: SnapshotRecord,
  rule: RuleOfParts,
): [SnapshotRecord, SnapshotRecord] {
  const { parts } = rule;
  if (!parts) return [first, second];
  // Where a later edit brings a deleted record back, it is as that phone has it.
  const isApart = !parts.outliveDeletion && (isDeleted(first) || isDeleted(second));
  const names = namesOf(parts).filter((part) => !isApart || parts.times?.[part]);
  const orders = names.map((part) => comparePart(first, second, parts.covering ?? part, rule));
  const laterInFirst = names.filter((_, at) => orders[at]! > 0);
  const laterInSecond = names.filter((_, at) => orders[at]! < 0);
  return [
    withPartsOf(first, second, laterInSecond, rule),
    withPartsOf(second, first, laterInFirst, rule),
  ];
}

/**
 * A version with some parts of another one; the very same without any. It counts as the newest of
 * all: phones that go by whole records would take it for a conflict, and keep both.
 */
function withPartsOf(
  own: SnapshotRecord,
  other: SnapshotRecord,
  taken: readonly string[],
  rule: RuleOfParts,
): SnapshotRecord {
  if (taken.length === 0) return own;
  const { joined, parts } = rule;
  const isTaken = (field: string) => taken.includes(partOf(field, rule) ?? '');
  const record: Fields = { ...own };
  for (const field of new Set([...Object.keys(own), ...Object.keys(other)])) {
    if (!isTaken(field)) continue;
    if (other[field] !== undefined) record[field] = other[field];
    else if (!joined?.includes(field)) delete record[field];
  }
  const told = parts?.told;
  if (told && (own[told.in] ?? other[told.in]) !== undefined) {
    const entries = [
      ...listOf(own[told.in]).filter((entry) => !isTaken(fieldToldOf(entry))),
      ...listOf(other[told.in]).filter((entry) => isTaken(fieldToldOf(entry))),
    ];
    record[told.in] = entries.sort((a, b) => compareTimes(told.orderOf(a), told.orderOf(b)));
  }

  const editField = editFieldOf(parts);
  const isOwnLater = timeOf(own[editField]) >= timeOf(other[editField]);
  record[editField] = (isOwnLater ? own : other)[editField];
  const updateField = parts?.editedIn ?? 'updatedAt';
  record[updateField] = justAfter(own[updateField], other[updateField]);
  return withTimes(record, rule, (part) =>
    partEditedAt(taken.includes(part) ? other : own, part, rule),
  );
}

/** The record with the times of its parts, where those differ from that of its last edit. */
export function withTimes(
  record: SnapshotRecord,
  rule: RuleOfParts,
  timeOfPart: (part: string) => unknown,
): SnapshotRecord {
  const { partsEditedAt: _earlier, ...bare } = record;
  const editedAt = record[editFieldOf(rule.parts)];
  const times: Fields = {};
  for (const part of namesOf(rule.parts)) {
    if (rule.parts?.times?.[part]) continue;
    const time = timeOfPart(part);
    if (time !== editedAt) times[part] = time ?? null;
  }
  const isEditedAtOnce = Object.keys(times).length === 0;
  return isEditedAtOnce ? bare : { ...bare, partsEditedAt: { [NOTED_WITH]: editedAt, ...times } };
}

/** The fields that the app derives from others are no edit, unless the user has chosen the value. */
function isSamePart(
  record: SnapshotRecord,
  before: SnapshotRecord,
  part: string,
  rule: RuleOfParts,
): boolean {
  const isEntered = (field: string) => {
    if (partOf(field, rule) !== part || rule.joined?.includes(field)) return false;
    const isDerived = part === REST && rule.derived?.includes(field);
    return !isDerived || record[`${field}SetByUser`] === true;
  };
  return [...new Set([...Object.keys(record), ...Object.keys(before)])].every(
    (field) => !isEntered(field) || isSame(record[field], before[field]),
  );
}

/** What tells when a record was changed, or which it is. */
const OWN_FIELDS = ['id', 'createdAt', 'updatedAt', 'deletedAt', 'partsEditedAt'];

/** The part that a field belongs to, if any: some are the record's own, or are joined otherwise. */
function partOf(field: string, { joined, parts }: RuleOfParts): string | undefined {
  for (const [part, fields] of Object.entries(parts?.fields ?? {})) {
    if (fields.includes(field)) return part;
  }
  const isApart =
    OWN_FIELDS.includes(field) ||
    field === editFieldOf(parts) ||
    field === parts?.told?.in ||
    joined?.includes(field);
  return isApart ? undefined : REST;
}

/** A rule may name fields of the rest, too. */
function namesOf(parts: RecordParts | undefined): string[] {
  return [...new Set([...Object.keys(parts?.fields ?? {}), REST])];
}

function fieldToldOf(entry: unknown): string {
  return typeof entry === 'string' ? entry : String(objectOf(entry).field);
}

function editFieldOf(parts: RecordParts | undefined): string {
  return parts?.editedIn ?? 'userEditedAt';
}
