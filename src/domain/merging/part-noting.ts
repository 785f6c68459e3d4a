import type { Shift } from '../records/shift';
import type { BackupCollection } from '../storage/stored-data';
import { changedEntries } from '../values/changed-entries';
import { once } from '../values/once';
import {
  isDeleted,
  listOf,
  objectOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { BACKUP_COLLECTIONS } from './backup-keys';
import { withInvoiceTimes } from './joined-invoices';
import { without } from './merge-collection';
import { ITSELF, PLACE, withPartTimes } from './record-parts';

// What an edit changed is found by comparing the record before and after it, so that no action has to
// say it. A few things stand in other lists, or change with them.

/** Gives an edited record the times of the parts that the edit left alone. */
export type PartNoting = (record: SnapshotRecord, before?: SnapshotRecord) => SnapshotRecord;

/** How the edits of one collection are noted in a change of the state. */
export function partNoting(state: Snapshot, change: object, key: BackupCollection): PartNoting {
  const rule = BACKUP_COLLECTIONS[key];
  if (!rule.parts) return (record) => record;
  const deleted = once(
    () => new Map(tombstonesOf(state, key).map((record) => [rule.identity(record), record])),
  );
  const noted: PartNoting = (record, old) => {
    // To bring a record back is no edit of what stands in it.
    const before = old ?? deleted().get(rule.identity(record));
    return before ? withPartTimes(record, before, rule) : record;
  };
  return OWN_NOTINGS[key]?.(noted, state, change) ?? noted;
}

type OwnNoting = (noted: PartNoting, state: Snapshot, change: object) => PartNoting;

/** The collections in which more counts as an edit, or less, than a comparison tells. */
const OWN_NOTINGS: { readonly [Key in BackupCollection]?: OwnNoting } = {
  assignments: (noted) => (record, old) =>
    old ? withInvoiceTimes(noted(record, old), old) : noted(record),

  receipts(noted, state, change) {
    const isSplitAnew = splitSearch(state, change);
    return (record, old) =>
      old && isSplitAnew(record.id)
        ? withPartTimes(record, old, BACKUP_COLLECTIONS.receipts, [PLACE])
        : noted(record, old);
  },

  shifts(noted, state, change) {
    const goesAlong = assignmentsOnTheMove(state, change);
    const [assignments, after] = beforeAndAfter(state, change, 'assignments');
    return (record, old) => {
      if (!old) return noted(record);
      const { assignmentId } = record;
      const isLeft = goesAlong(assignmentId) && goesAlong(old.assignmentId);
      const before = isLeft ? { ...old, assignmentId } : old;
      // What a calendar tells of a typed shift is no word of the user, but that it is to stand.
      const isFollowing = old.source === 'manual' && record.source !== 'manual';
      const isOfItself =
        isFollowing || assignments === after || isDeleted(record) !== isDeleted(old);
      return withPartTimes(
        record,
        isFollowing ? { ...before, ...without(record, APART) } : before,
        BACKUP_COLLECTIONS.shifts,
        isOfItself ? [ITSELF] : [],
      );
    };
  },

  deposits(noted, state, change) {
    const isLasting = lastingInvoices(state, change);
    return (record, old) => {
      const { applications, matchedAt } = record;
      const paid = [record, old ?? {}].flatMap((version) => recordsOf(version, 'applications'));
      const isLeft = old && !paid.every(({ invoiceId }) => isLasting(invoiceId));
      return noted(record, isLeft ? { ...old, applications, matchedAt } : old);
    };
  },
};

/** What tells where a shift belongs, and when it was edited. */
const APART: readonly (keyof Shift)[] = [
  'assignmentId',
  'hospitalId',
  'partsEditedAt',
  'userEditedAt',
];

/**
 * Tells the receipts that a change gives to other shifts. Shares that follow a corrected amount, or
 * come and go with their shift, are no new split: it would take back a link made elsewhere.
 */
function splitSearch(state: Snapshot, change: object): (receiptId: unknown) => boolean {
  const receiptIds = once(() => {
    const [shares, sharesAfter] = beforeAndAfter(state, change, 'allocations');
    const { added, removed } = changedEntries(shares, sharesAfter);
    const [known, standing] = [idsOf(removed), idsOf(added)];
    const moved = [...removed, ...added].filter(({ id }) => !known.has(id) || !standing.has(id));
    if (moved.length === 0) return new Set();
    const shiftIds = beforeAndAfter(state, change, 'shifts').map((shifts) =>
      idsOf(shifts.filter((shift) => !isDeleted(shift))),
    );
    const lasting = moved.filter(({ shiftId }) => shiftIds.every((ids) => ids.has(shiftId)));
    return new Set(lasting.map(({ receiptId }) => receiptId));
  });
  return (receiptId) => receiptIds().has(receiptId);
}

/**
 * Tells what a shift may be in without being moved, besides no assignment: one that goes with the
 * change, or comes back with it.
 */
function assignmentsOnTheMove(state: Snapshot, change: object): (id: unknown) => boolean {
  const ids = once(() => {
    const [assignments, after] = beforeAndAfter(state, change, 'assignments');
    if (assignments === after) return new Set();
    const [known, standing] = [idsOf(assignments), idsOf(after)];
    const gone = [...known].filter((id) => !standing.has(id));
    const back = tombstonesOf(state, 'assignments').map(({ id }) => id);
    return new Set([...gone, ...back.filter((id) => standing.has(id) && !known.has(id))]);
  });
  return (id) => id === undefined || ids().has(id);
}

/**
 * Tells the invoices that neither go nor come back with a change. A deposit that is open again as
 * its invoice was deleted was not judged anew: it would take back a match made elsewhere.
 */
function lastingInvoices(state: Snapshot, change: object): (id: unknown) => boolean {
  const invoiceIds = once(() =>
    beforeAndAfter(state, change, 'assignments').map((assignments) =>
      idsOf(assignments.flatMap((assignment) => recordsOf(assignment, 'invoices'))),
    ),
  );
  return (id) => invoiceIds().every((ids) => ids.has(id));
}

function beforeAndAfter(state: Snapshot, change: object, key: string): [Records, Records] {
  const before = listOf(state[key]) as Records;
  return [before, (Reflect.get(change, key) as Records | undefined) ?? before];
}

type Records = readonly SnapshotRecord[];

function idsOf(records: Records): Set<unknown> {
  return new Set(records.map(({ id }) => id));
}

function tombstonesOf(state: Snapshot, key: BackupCollection): Records {
  return recordsOf(objectOf(state.deletedRecords), key);
}
