import { FORMER_PHONE, mirrorKeyOf } from '../calendar/calendar-mirror';
import { mergeLinks } from '../calendar/event-links';
import { eventKey } from '../records/calendar-event';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import { compareText } from '../text/compare-text';
import {
  isSnapshotRecord,
  listOf,
  objectOf,
  recordsOf,
  withMembers,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { justAfter, timeOf } from './edit-times';
import { joinedInvoice } from './joined-invoices';
import type { MergeRule } from './merge-rule';
import { comparePart, MATCH, partEditedAt, PLACE, REST, TERMS } from './record-parts';

// Of two versions of a record, the one edited last stays. But not all that is in a record was
// entered with that edit: an invoice that was added on another phone must not go with the rest.
// Each function here gives back the very same version when the other one has nothing to add.

/** What each phone may have been told of a hospital since both made it, by its parts. */
const TOLD_OF_HOSPITALS: { readonly [part: string]: readonly (keyof Hospital)[] } = {
  [REST]: ['location', 'state', 'timeZone'],
  [TERMS]: ['agency', 'rules', 'submissionMethod'],
};

/** What only one of two phones may know of a receipt that both made of one charge or draft. */
const TOLD_OF_RECEIPTS: readonly (keyof Receipt)[] = ['imageUri', 'location', 'notes', 'vehicle'];

export function joinedHospitals(
  staying: SnapshotRecord,
  other: SnapshotRecord,
  rule: MergeRule,
): SnapshotRecord {
  // Both began alike: what only this one lacks was cleared in it, where the other has its part as made.
  const fields = Object.entries(TOLD_OF_HOSPITALS).flatMap(([part, own]) =>
    partEditedAt(other, part, rule) === other.createdAt ? [] : own,
  );
  return withToldElsewhere(staying, other, fields);
}

/** Joins the invoices one by one: each is as it was saved or deleted last. */
export function joinedAssignments(
  staying: SnapshotRecord,
  other: SnapshotRecord,
  rule: MergeRule,
): SnapshotRecord {
  // What was cleared since is not to come back.
  const fields = Object.entries(rule.parts?.fields ?? {}).flatMap(([part, own]) =>
    comparePart(staying, other, part, rule) === 0 ? own : [],
  );
  const removedInvoiceIds = latestTimes(staying.removedInvoiceIds, other.removedInvoiceIds);
  const isRemoved = ({ id, savedAt }: SnapshotRecord) =>
    timeOf(ownMember(removedInvoiceIds, String(id))) > timeOf(savedAt);
  const invoices = joinedLists(recordsOf(staying, 'invoices'), recordsOf(other, 'invoices'), {
    isRemoved,
    join: joinedInvoice,
    // As they were added, which tells what each of them pays. Earlier versions noted no time.
    orderOf: ({ createdAt = '', sentOn, id }) => [createdAt, sentOn, id].join(' '),
  });
  return withMembers(withToldElsewhere(staying, other, fields), {
    invoices: staying.invoices === undefined && invoices.length === 0 ? undefined : invoices,
    removedInvoiceIds:
      Object.keys(removedInvoiceIds).length === 0 ? staying.removedInvoiceIds : removedInvoiceIds,
  });
}

/**
 * An offer never loses the assignment that was made of it. A version without one comes from a phone
 * that didn't know: there the offer would be open again, and accepting it would make a second one.
 */
export function joinedOffers(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const { status, assignmentId } = other;
  return staying.assignmentId === undefined && assignmentId !== undefined
    ? withMembers(staying, { status, assignmentId })
    : staying;
}

/** A deposit whose invoice was deleted elsewhere pays it again if the invoice stays after all. */
export function joinedDeposits(
  staying: SnapshotRecord,
  other: SnapshotRecord,
  rule: MergeRule,
): SnapshotRecord {
  const { applications, matchedAt } = other;
  const isOpen = staying.applications === undefined && applications !== undefined;
  return isOpen && comparePart(staying, other, MATCH, rule) === 0
    ? withMembers(staying, { applications, matchedAt })
    : staying;
}

/** A backup may have gone without the recognised text, which is the largest part of a receipt. */
export function joinedReceipts(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const { original } = staying;
  const rawText = objectOf(other.original).rawText;
  const lacksText = isSnapshotRecord(original) && original.rawText === undefined;
  // Between two edits of the user, only new rules add to the history: the longer one is the latest.
  const isSameEdit = timeOf(staying.userEditedAt) === timeOf(other.userEditedAt);
  const isRefiled = listOf(other.history).length > listOf(staying.history).length;
  const { classification, history } = isSameEdit && isRefiled ? other : staying;
  return withMembers(withToldElsewhere(staying, other, TOLD_OF_RECEIPTS), {
    classification,
    history,
    rawText: staying.rawText ?? other.rawText,
    original: lacksText && rawText !== undefined ? { ...original, rawText } : original,
  });
}

/** A record that was made on two phones, with those fields that only the other one was told. */
function withToldElsewhere(
  staying: SnapshotRecord,
  other: SnapshotRecord,
  fields: readonly string[],
): SnapshotRecord {
  if (staying.createdAt === other.createdAt) return staying;
  const told = fields.filter((field) => staying[field] === undefined);
  return withMembers(staying, Object.fromEntries(told.map((field) => [field, other[field]])));
}

/** A backup may have gone without the text of a draft, too. */
export function joinedDrafts(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  return withMembers(staying, { rawText: staying.rawText || other.rawText });
}

/**
 * Joins what is known of a shift's events. A shift from the calendar of a phone keeps the event
 * that it has here; those that it has on other phones mean nothing. Where the schedule made an event
 * anew, the shift goes on with the new one.
 */
export function joinedShifts(
  staying: SnapshotRecord,
  other: SnapshotRecord,
  rule: MergeRule,
): SnapshotRecord {
  const isAway = ({ calendarId, source }: SnapshotRecord) => isElsewhere(source, calendarId);
  const isAhead = isAway(staying) ? !isAway(other) : !isAway(other) && hasGoneOn(staying, other);
  const followed = isAhead ? other : staying;
  const otherIds = [...new Set([staying, other].flatMap((version) => listOf(version.otherIds)))];
  otherIds.sort((a, b) => compareText(String(a), String(b)));
  const isFormer = (key: string) => key.startsWith(`${mirrorKeyOf(FORMER_PHONE)}:`);
  const links = mergeLinks(
    [...linksOf(staying), ...linksOf(other)].filter((key) => !isFormer(key)),
    isAway(followed) ? linksOf(followed).filter(isFormer) : [],
  );
  // Of two phones that accepted the event, one may have chosen its assignment. A shift that the user
  // took out of one stays out.
  const isPlaced = [staying, other].some((version) => partEditedAt(version, PLACE, rule));
  const { assignmentId, hospitalId = staying.hospitalId, updatedAt } = other;
  const isPlacedThere =
    !isPlaced && staying.assignmentId === undefined && assignmentId !== undefined;
  return withMembers(staying, {
    ...(isPlacedThere && {
      assignmentId,
      hospitalId,
      updatedAt: justAfter(staying.updatedAt, updatedAt),
    }),
    // An event is only known by all three: its id alone may name another one elsewhere.
    calendarId: followed.calendarId,
    externalId: followed.externalId,
    source: followed.source,
    sourceLinks: links.length === 0 ? staying.sourceLinks : links,
    // The user's word that an automatically added shift is right.
    confirmedAt: staying.confirmedAt ?? other.confirmedAt,
    otherIds: otherIds.length === 0 ? staying.otherIds : otherIds,
  });
}

/** What was found in the calendar of a phone keeps its event there, as its shift does. */
export function joinedCandidates(staying: SnapshotRecord, other: SnapshotRecord): SnapshotRecord {
  const isAway = ({ event }: SnapshotRecord) => {
    const { calendarId, provider } = objectOf(event);
    return isElsewhere(provider, calendarId);
  };
  return isAway(staying) && !isAway(other) ? withMembers(staying, { event: other.event }) : staying;
}

/** Whether the other version knows the event of this one, and has gone on to one that is new to it. */
function hasGoneOn(staying: SnapshotRecord, other: SnapshotRecord): boolean {
  const keyOf = ({ calendarId, externalId, source }: SnapshotRecord) =>
    eventKey({
      provider: String(source),
      calendarId: String(calendarId),
      externalId: String(externalId),
    });
  const isKnownIn = (version: SnapshotRecord, event: SnapshotRecord) =>
    linksOf(version).includes(keyOf(event));
  return isKnownIn(other, staying) && !isKnownIn(staying, other);
}

function isElsewhere(source: unknown, calendarId: unknown): boolean {
  return source === FORMER_PHONE.provider && calendarId === FORMER_PHONE.calendarId;
}

type ListJoin = {
  readonly isRemoved: (entry: SnapshotRecord) => boolean;
  /** What becomes of an entry that both lists have. */
  readonly join: (staying: SnapshotRecord, other: SnapshotRecord) => SnapshotRecord;
  readonly orderOf: (entry: SnapshotRecord) => string;
};

/**
 * The entries of both lists by their ids. A joined list has one order on every phone, or each sync
 * would be news to the others.
 */
export function joinedLists(
  staying: readonly SnapshotRecord[],
  other: readonly SnapshotRecord[],
  { isRemoved, join, orderOf }: ListJoin,
): readonly SnapshotRecord[] {
  const entries = new Map(staying.map((entry) => [entry.id, entry]));
  for (const entry of other) {
    const known = entries.get(entry.id);
    entries.set(entry.id, known ? join(known, entry) : entry);
  }
  const joined = [...entries.values()]
    .filter((entry) => !isRemoved(entry))
    .sort((a, b) => compareText(orderOf(a), orderOf(b)));
  const isStill = (entry: SnapshotRecord, i: number) => entry === staying[i];
  return joined.length === staying.length && joined.every(isStill) ? staying : joined;
}

/** By name, the later of the times that the two sides hold. */
function latestTimes(first: unknown, second: unknown): Snapshot {
  const times = new Map(Object.entries(objectOf(first)));
  for (const [name, time] of Object.entries(objectOf(second))) {
    if (!(timeOf(times.get(name)) >= timeOf(time))) times.set(name, time);
  }
  return Object.fromEntries(times);
}

function ownMember(members: Snapshot, name: string): unknown {
  return Object.hasOwn(members, name) ? members[name] : undefined;
}

function linksOf({ sourceLinks }: SnapshotRecord): string[] {
  return Array.isArray(sourceLinks) ? sourceLinks.filter((key) => typeof key === 'string') : [];
}
