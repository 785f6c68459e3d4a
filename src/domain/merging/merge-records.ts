import { isSecondEntry, type PlacedRecords } from '../assignments/known-hospital';
import { identityOfShift } from '../calendar/event-links';
import { lastKnownEvent } from '../calendar/former-phone';
import { calendarKindOf } from '../calendar/providers/calendar-kinds';
import { identityOf, type CalendarEvent } from '../records/calendar-event';
import type { SyncDeletions } from '../records/cloud-backup-settings';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { appendTo } from '../values/append-to';
import type { Id } from '../values/id';
import {
  isDeleted,
  listOf,
  liveRecordsOf,
  objectOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import { BACKUP_COLLECTION_KEYS, BACKUP_COLLECTIONS, BACKUP_KEY_SETS } from './backup-keys';
import { shiftsAsAssigned, withoutGoneAssignments } from './merge-assigned-shifts';
import { mergeCollection, type TieRule } from './merge-collection';
import { withDepositsSpentOnce, withoutGoneInvoices } from './merge-deposits';
import { mergedShares } from './merge-shares';
import { isSyncDeleted, joinSyncDeletions, syncDeletionsOf } from './sync-deletions';

type Records = readonly SnapshotRecord[];

export type MergedRecords = {
  /** The collections and key sets of both sides. */
  readonly state: Snapshot;
  /** What either side knows to be deleted. */
  readonly deletions: SyncDeletions;
  /** How many records each collection has only because two versions were edited at once. */
  readonly keptBoth: ReadonlyMap<string, number>;
};

/**
 * The steps that every merge takes with records, those of the other side as `fromElsewhere` gives them:
 * - Of each record, the version edited last stays, with what must not be lost of the other one.
 * - It goes if it was deleted on either side after that.
 * - What points at something that is gone goes, too.
 */
export function mergeRecords(current: Snapshot, incoming: Snapshot, ties: TieRule): MergedRecords {
  const [own, known] = [syncDeletionsOf(current), syncDeletionsOf(incoming)];
  const deletions = joinSyncDeletions(own, known);
  const keptBoth = new Map<string, number>();
  const state: Record<string, unknown> = {};

  let isReceiptFromElsewhere: ReadonlyMap<string, boolean> = new Map();
  for (const key of BACKUP_COLLECTION_KEYS) {
    const rule = BACKUP_COLLECTIONS[key];
    const [first, second] =
      key === 'shifts'
        ? [
            shiftsAsAssigned(current, incoming, own, state),
            shiftsAsAssigned(incoming, current, known, state),
          ]
        : [recordsOf(current, key), recordsOf(incoming, key)];
    const merged = mergeCollection(first, second, rule, ties);
    if (key === 'receipts') isReceiptFromElsewhere = merged.isFromElsewhere;
    keptBoth.set(key, merged.keptBoth);
    state[key] = deletions[key]
      ? merged.records.filter((record) => !isSyncDeleted(deletions, key, record))
      : merged.records;
  }
  for (const key of BACKUP_KEY_SETS) state[key] = unionOf(current[key], incoming[key]);
  state.shifts = withoutGoneAssignments(state, deletions);
  if (deletions.hospitals) Object.assign(state, withHospitalsInUse(current, incoming, state));

  const shares = mergedShares(current, incoming, state, isReceiptFromElsewhere);
  state.allocations = [...shares, ...tombstonesBeside(shares, recordsOf(state, 'allocations'))];
  state.assignments = withDepositsSpentOnce(current, incoming, state);
  state.deposits = withoutGoneInvoices(state);
  Object.assign(state, withoutConsumedDrafts(state));
  state.candidates = withArrivedShifts(current, incoming, state);
  return { state, deletions, keptBoth };
}

/** The entries of both lists, those of the first in front, without repeats from the second. */
export function unionOf(first: unknown, second: unknown): readonly unknown[] {
  const entries = listOf(first);
  const known = new Set(entries.map(stableJson));
  const added = listOf(second).filter((entry) => !known.has(stableJson(entry)));
  return added.length === 0 ? entries : [...entries, ...added];
}

/**
 * A hospital may have gone on one phone, as another entry of it stayed, while a second phone entered
 * work there. Loose shifts then go to the entry that stays. An assignment would have no name, no place
 * and no payer any more, so with one, or where nothing tells which entry that is, both hospitals stand.
 */
function withHospitalsInUse(current: Snapshot, incoming: Snapshot, merged: Snapshot): Snapshot {
  const idsAt = (key: string) => liveRecordsOf(merged, key).map(({ hospitalId }) => hospitalId);
  const assigned = new Set(idsAt('assignments'));
  const inUse = new Set([...assigned, ...idsAt('shifts')]);
  const standing = liveRecordsOf(merged, 'hospitals');
  for (const { id } of standing) inUse.delete(id);
  const missing = [current, incoming]
    .flatMap((side) => liveRecordsOf(side, 'hospitals'))
    .filter(({ id }) => inUse.has(id));
  if (missing.length === 0) return {};

  // What a snapshot holds was checked against the schemas.
  const places = merged as PlacedRecords;
  const newIds = new Map<unknown, Id>();
  for (const hospital of (missing as Hospital[]).filter(({ id }) => !assigned.has(id))) {
    const entries = places.hospitals.filter(
      (other) => !other.deletedAt && isSecondEntry(hospital, other, places),
    );
    if (entries.length === 1) newIds.set(hospital.id, entries[0]!.id);
  }
  const returning = missing.filter(({ id }) => !newIds.has(id));
  const ids = new Set(returning.map(({ id }) => id));
  return {
    hospitals: [...recordsOf(merged, 'hospitals').filter(({ id }) => !ids.has(id)), ...returning],
    shifts: recordsOf(merged, 'shifts').map((shift) =>
      newIds.has(shift.hospitalId) ? { ...shift, hospitalId: newIds.get(shift.hospitalId) } : shift,
    ),
  };
}

function tombstonesBeside(live: Records, all: Records): Records {
  const tombstones = all.filter(isDeleted);
  if (tombstones.length === 0) return tombstones;
  const ids = new Set(live.map(({ id }) => id));
  return tombstones.filter(({ id }) => !ids.has(id));
}

/** Drafts that became receipts or were discarded go, unless the user brought them back. */
function withoutConsumedDrafts(state: Snapshot): Snapshot {
  const consumed = new Set(listOf(state.consumedDraftIds));
  const drafts = recordsOf(state, 'drafts').filter(
    (draft) => isDeleted(draft) || !consumed.has(draft.id) || draft.userEditedAt !== undefined,
  );
  const waiting = new Set(drafts.filter((draft) => !isDeleted(draft)).map(({ id }) => id));
  return {
    drafts,
    consumedDraftIds: listOf(state.consumedDraftIds).filter((id) => !waiting.has(id)),
  };
}

/**
 * An event that waits for review here may have become a shift on another phone. That may read it
 * from another calendar, so its title and start tell. If it is in the same calendar under another
 * name, the schedule has made it anew since: then it goes, and the next calendar run finds its shift
 * for it. Otherwise the shift would only know the event that is gone, and be called off.
 */
function withArrivedShifts(current: Snapshot, incoming: Snapshot, merged: Snapshot): Records {
  const candidates = recordsOf(merged, 'candidates');
  if (!candidates.some(({ status }) => status === 'pending')) return candidates;
  const accepted = recordsOf(incoming, 'candidates').filter(({ status }) => status === 'accepted');
  const events = new Map(accepted.map(({ event }) => [nameOf(objectOf(event)), objectOf(event)]));
  // What a snapshot holds was checked against the schemas.
  for (const shift of recordsOf(merged, 'shifts') as unknown as readonly Shift[]) {
    const name = identityOfShift(shift);
    if (name === undefined) continue;
    const event = events.get(name) as CalendarEvent | undefined;
    // Its event may have moved since. At the time of one that was called off, a new one is other work.
    if (shift.sourceState === 'cancelled') events.delete(name);
    else events.set(name, { ...lastKnownEvent(shift, event), provider: shift.source });
  }
  const looksOf = ({ start, title }: Snapshot) => `${String(start)} ${String(title)}`;
  const taken = new Map<string, Snapshot[]>();
  for (const event of events.values()) appendTo(taken, looksOf(event), event);
  const isHere = eventSearch(current);
  return candidates.flatMap((candidate): SnapshotRecord[] => {
    const { externalId, provider, ...event } = objectOf(candidate.event);
    const isWaiting = candidate.status === 'pending' && !isDeleted(candidate);
    const arrived = isWaiting && taken.get(looksOf(event));
    if (!arrived) return [candidate];
    const inSource = arrived.filter((other) => other.provider === provider);
    const isMadeAnew =
      !calendarKindOf(provider)?.hasLocalIds &&
      inSource.length > 0 &&
      inSource.every((other) => other.externalId !== externalId && !isHere(other));
    return isMadeAnew ? [] : [{ ...candidate, status: 'accepted' }];
  });
}

function nameOf({ externalId, provider }: Snapshot): string {
  return identityOf(String(provider), String(externalId));
}

/** Tells the events that a phone has found in its calendars and not missed since. */
function eventSearch(snapshot: Snapshot): (event: Snapshot) => boolean {
  const found = recordsOf(snapshot, 'candidates').filter(
    (candidate) => candidate.status !== 'removed' && !isDeleted(candidate),
  );
  const names = new Set(found.map(({ event }) => nameOf(objectOf(event))));
  return (event) => names.has(nameOf(event));
}
