/*
 * Works out what a stored shift becomes when its event was fetched, gained copies or is gone. Each
 * of the three exported functions leaves its input untouched and returns a new shift stamped with
 * `now`, or undefined when there is nothing to store. For a fetched event, `compareWithEvent`
 * splits the differing fields into those the shift takes over and those in conflict, and the
 * helpers below build the new shift from both.
 */
import type { CalendarEvent, EventKey } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { Shift, ShiftSourceField, SourceConflict } from '../../records/shift';
import type { FrozenPastPolicy } from '../policy';
import { bringsLinks, withLinks } from './event-links';
import { isFrozen } from './frozen-past';
import { mirroredEventOf } from './mirror-records';
import { compareWithEvent } from './source-comparison';
import { retimes, withSourceDates } from './source-fields';
import type { SyncNoticeKind } from './sync-records';

export type ShiftUpdate = { shift: Shift; notice?: SyncNoticeKind };

/**
 * The shift after its event was fetched, or nothing when it stays as it is. What the user edited
 * stays; where the calendar changes it too, the difference is written down for the user to settle.
 */
export function reconcileShift(
  shift: Shift,
  { event, keys }: { event: CalendarEvent; keys: readonly EventKey[] },
  now: string,
  frozenPast: FrozenPastPolicy,
  lastSeen: MirroredEvent | undefined,
): ShiftUpdate | undefined {
  if (shift.deletedAt !== undefined || isFrozen(shift, now, frozenPast)) return undefined;
  // The old conflicts are left out of `rest`, so those that are settled disappear; `stateAfter`
  // puts back only the ones still open.
  const { sourceConflicts: known = [], ...rest } = shift;
  const stamps = { ...withLinks(shift, keys), updatedAt: now };
  const wasCancelled = shift.sourceState === 'cancelled';
  if (event.status === 'cancelled') {
    // A second cancellation stores nothing, so the notice goes out once.
    if (wasCancelled) return undefined;
    return { shift: { ...shift, ...stamps, sourceState: 'cancelled' }, notice: 'cancelled' };
  }

  const { conflicts, edited, taken } = compareWithEvent(shift, event, lastSeen);
  const { dates } = mirroredEventOf(event);
  // An all-day event may match the shift's times while the shift has no dates yet. They are added
  // then, unless the user set a start or end, which the dates would contradict.
  const lacksDates =
    taken.length === 0 &&
    !retimes(edited) &&
    shift.sourceDates === undefined &&
    dates !== undefined;
  // No value changes here, but keys of new copies are still stored, without a notice.
  if (taken.length === 0 && !wasCancelled && !lacksDates && isSameList(conflicts, known)) {
    return linkedShift(shift, keys, now);
  }

  const followed = follow({ ...rest, ...stamps, ...stateAfter(shift, conflicts) }, event, taken);
  // When a time is taken over, the dates go with it: an event that is no longer all-day has none,
  // and the old ones are removed.
  const dated = lacksDates || retimes(taken) ? withSourceDates(followed, dates) : followed;
  // A conflict is new if its field or calendar value is. With a known start of 09:00, a calendar
  // now at 10:00 gives `changed`, even if other fields were taken over.
  if (!conflicts.every((conflict) => known.some((one) => isSameConflict(one, conflict)))) {
    return { shift: dated, notice: 'changed' };
  }
  // An event that is back after a cancellation counts as moved. Added dates or a conflict that
  // went away are stored silently.
  return taken.length > 0 || wasCancelled ? { shift: dated, notice: 'moved' } : { shift: dated };
}

/** The shift with the keys of further copies of its event, or nothing when it knows them all. */
export function linkedShift(
  shift: Shift,
  keys: readonly EventKey[],
  now: string,
): ShiftUpdate | undefined {
  if (shift.deletedAt !== undefined || !bringsLinks(shift, keys)) return undefined;
  return { shift: { ...shift, ...withLinks(shift, keys), updatedAt: now } };
}

/** The shift whose event is gone, or nothing when that changes nothing. */
export function tombstone(
  shift: Shift | undefined,
  now: string,
  frozenPast: FrozenPastPolicy,
): Shift | undefined {
  if (shift === undefined || shift.deletedAt !== undefined) return undefined;
  if (shift.sourceState === 'cancelled' || isFrozen(shift, now, frozenPast)) return undefined;
  return { ...shift, sourceState: 'cancelled', updatedAt: now };
}

function isSameConflict(a: SourceConflict | undefined, b: SourceConflict): boolean {
  return a?.field === b.field && a.calendar === b.calendar;
}

/**
 * Compares by position, which works because `compareWithEvent` lists conflicts in the order of
 * `SOURCE_FIELDS`.
 */
function isSameList(a: readonly SourceConflict[], b: readonly SourceConflict[]): boolean {
  return a.length === b.length && a.every((conflict, index) => isSameConflict(b[index], conflict));
}

function stateAfter(
  shift: Shift,
  conflicts: SourceConflict[],
): Pick<Shift, 'sourceState' | 'sourceConflicts'> {
  // Open conflicts also replace a cancelled state. Without any, a shift that had no state stays
  // without one.
  if (conflicts.length > 0) return { sourceState: 'changed', sourceConflicts: conflicts };
  return shift.sourceState === undefined ? {} : { sourceState: 'active' };
}

function follow(shift: Shift, event: CalendarEvent, fields: readonly ShiftSourceField[]): Shift {
  const followed = { ...shift };
  for (const field of fields) {
    // Only the location can be missing from an event; its key is then deleted rather than set to
    // undefined.
    if (field !== 'location') followed[field] = event[field];
    else if (event.location === undefined) delete followed.location;
    else followed.location = event.location;
  }
  return followed;
}
