import { FORMER_PHONE } from '../calendar/calendar-mirror';
import {
  partedRecord,
  partedShift,
  type ShiftTies,
  type WithEvent,
} from '../calendar/former-phone';
import { calendarKindOf } from '../calendar/providers/calendar-kinds';
import {
  liveRecordsOf,
  objectOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { isDecidedCandidate } from './merge-rules';

/** The number that a phone gives an event; that of an occurrence holds its start, too. */
const EVENT_NUMBER = /^\d+(@\d{4}-.*Z)?$/;

/**
 * A snapshot of another phone, without what means something only there: the numbers of its
 * calendar's events, what it found in the sample calendar or ignored in its own, but for these
 * records, and what waits for review, which this phone's own calendars offer here.
 */
export function fromElsewhere(
  snapshot: Snapshot,
  stayingIds: ReadonlySet<unknown> = new Set(),
): Snapshot {
  const candidates = recordsOf(snapshot, 'candidates');
  const shifts = recordsOf(snapshot, 'shifts').filter(
    (shift) => !isOfSample(shift) || stayingIds.has(shift.id),
  );
  const named = eventNames(shifts);
  const arriving = {
    candidates: candidates
      .filter(isDecidedCandidate)
      .flatMap((candidate) =>
        hasEvent(candidate) ? candidateFrom(candidate, named, stayingIds) : candidate,
      ),
    shifts: shifts.map((shift) => {
      if (!hasTies(shift)) return shift;
      const externalId = calendarKindOf(shift.source)?.hasLocalIds && named.get(shift.externalId);
      return partedShift(externalId ? { ...shift, externalId } : shift);
    }),
    ignorePatterns: recordsOf(snapshot, 'ignorePatterns').filter(isForAllPhones(candidates)),
  };
  const held = Object.entries(arriving).filter(([key]) => snapshot[key] !== undefined);
  return { ...snapshot, ...Object.fromEntries(held) };
}

/** The shifts that were found in the sample calendar. */
export function sampleShiftsOf(snapshot: Snapshot): SnapshotRecord[] {
  return liveRecordsOf(snapshot, 'shifts').filter(isOfSample);
}

function isOfSample({ source }: SnapshotRecord): boolean {
  return calendarKindOf(source)?.isSample === true;
}

/** The records of these kinds that a restore brings all the same. */
export function restoredFromElsewhere(current: Snapshot, incoming: Snapshot): ReadonlySet<unknown> {
  return new Set([...sampleShiftsInUse(current, incoming), ...ignoredOnPhone(current, incoming)]);
}

/**
 * What the user ignored in the phone's calendars: a new phone would offer it again, ticked. One that
 * has read its own calendars has asked already.
 */
function ignoredOnPhone(current: Snapshot, incoming: Snapshot): unknown[] {
  const foundOnPhone = (snapshot: Snapshot) =>
    liveRecordsOf(snapshot, 'candidates').filter(
      ({ event }) => calendarKindOf(objectOf(event).provider)?.hasLocalIds,
    );
  if (foundOnPhone(current).length > 0) return [];
  const ignored = foundOnPhone(incoming).filter(({ status }) => status === 'ignored');
  return ignored.map(({ id }) => id);
}

/**
 * The shifts of another phone's sample calendar on which receipts or assignments hang that come
 * along: without them, money would no longer be owed. What this phone found in its own stays.
 */
function sampleShiftsInUse(current: Snapshot, incoming: Snapshot): unknown[] {
  const found = sampleShiftsOf(incoming);
  if (found.length === 0) return [];
  const receiptIds = new Set(liveRecordsOf(incoming, 'receipts').map(({ id }) => id));
  const assignmentIds = new Set(liveRecordsOf(incoming, 'assignments').map(({ id }) => id));
  const shares = liveRecordsOf(incoming, 'allocations').filter(({ receiptId }) =>
    receiptIds.has(receiptId),
  );
  const withReceipts = new Set(shares.map(({ shiftId }) => shiftId));
  const here = new Set(recordsOf(current, 'shifts').map(({ id }) => id));
  const inUse = found.filter(
    ({ assignmentId, id }) =>
      !here.has(id) && (withReceipts.has(id) || assignmentIds.has(assignmentId)),
  );
  return inUse.map(({ id }) => id);
}

/**
 * What the events of a phone's shifts are called elsewhere, by their numbers there: after the
 * shifts, as each phone has the same numbers.
 */
function eventNames(shifts: readonly SnapshotRecord[]): ReadonlyMap<unknown, string> {
  return new Map(
    shifts
      .filter(({ source }) => calendarKindOf(source)?.hasLocalIds)
      .map(({ calendarId, externalId, id }) => [
        externalId,
        String(calendarId === FORMER_PHONE.calendarId ? externalId : id),
      ]),
  );
}

/** What a shift's event said when it was accepted tells which event is the same here. */
function candidateFrom(
  candidate: SnapshotRecord & WithEvent,
  named: ReadonlyMap<unknown, string>,
  stayingIds: ReadonlySet<unknown>,
): SnapshotRecord[] {
  const { event, id } = candidate;
  const kind = calendarKindOf(event.provider);
  if (kind?.isSample) return [];
  if (!kind?.hasLocalIds) return [candidate];
  const externalId = named.get(event.externalId) ?? (stayingIds.has(id) && String(id));
  return externalId ? [partedRecord({ ...candidate, event: { ...event, externalId } })] : [];
}

/** Whether a pattern goes by a title, or by an event of a source that other phones read, too. */
function isForAllPhones(
  candidates: readonly SnapshotRecord[],
): (pattern: SnapshotRecord) => boolean {
  const isNumber = (value: unknown) => typeof value === 'string' && EVENT_NUMBER.test(value);
  return ({ kind, value }) =>
    kind === 'title' ||
    !isNumber(value) ||
    candidates.some(({ event }) => {
      const { externalId, provider, recurringEventId } = objectOf(event);
      const isNamed = !calendarKindOf(provider)?.hasLocalIds;
      return isNamed && [externalId, recurringEventId].includes(value);
    });
}

function hasEvent(record: SnapshotRecord): record is SnapshotRecord & WithEvent {
  const { externalId, provider } = objectOf(record.event);
  return typeof externalId === 'string' && typeof provider === 'string';
}

function hasTies(record: SnapshotRecord): record is SnapshotRecord & ShiftTies {
  const { externalId = '', source, sourceLinks = [] } = record;
  return (
    typeof source === 'string' &&
    typeof externalId === 'string' &&
    Array.isArray(sourceLinks) &&
    sourceLinks.every((key) => typeof key === 'string')
  );
}
