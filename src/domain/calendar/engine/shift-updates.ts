import { HOUR_MS } from '../../dates/durations';
import type { CalendarEvent, EventKey } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { Shift, ShiftSourceField, SourceConflict } from '../../records/shift';
import { mirroredEventOf } from '../calendar-mirror';
import { bringsLinks, withLinks } from '../event-links';
import { isFrozen } from '../frozen-past';
import type { FrozenPastPolicy } from '../policy';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import {
  ALL_SOURCE_FIELDS,
  retimes,
  SAME,
  sameValues,
  shiftValues,
  SOURCE_FIELDS,
  valuesOf,
  withSourceDates,
  type SourceValues,
} from '../review/source-conflicts';
import type { SyncNoticeKind } from '../sync-records';

type ShiftUpdate = { shift: Shift; notice?: SyncNoticeKind };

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
  const wasCancelled = shift.sourceState === 'cancelled';
  const isBack = wasCancelled || shift.keptAt !== undefined;
  const stamped = () => ({ ...shift, ...withLinks(shift, keys), updatedAt: now });
  if (event.status === 'cancelled') {
    if (wasCancelled) return undefined;
    return { shift: { ...stamped(), sourceState: 'cancelled' }, notice: 'cancelled' };
  }

  const { sourceConflicts: known = [] } = shift;
  const { conflicts, edited, taken } = compareWithEvent(shift, event, lastSeen);
  const { dates } = mirroredEventOf(event);
  const lacksDates =
    taken.length === 0 &&
    !retimes(edited) &&
    shift.sourceDates === undefined &&
    dates !== undefined;
  if (taken.length === 0 && !isBack && !lacksDates && isSameList(conflicts, known)) {
    return linkedShift(shift, keys, now);
  }

  // The next time that it is called off, the user is asked anew.
  const { sourceConflicts: _settled, keptAt: _kept, relisted: _told, ...rest } = stamped();
  const relisted = wasCancelled && taken.length === 0 && { relisted: true };
  const followed = follow({ ...rest, ...stateAfter(shift, conflicts), ...relisted }, event, taken);
  const dated = lacksDates || retimes(taken) ? withSourceDates(followed, dates) : followed;
  if (!conflicts.every((conflict) => known.some((one) => isSameConflict(one, conflict)))) {
    return { shift: dated, notice: 'changed' };
  }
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

function isSameList(a: readonly SourceConflict[], b: readonly SourceConflict[]): boolean {
  return a.length === b.length && a.every((conflict, index) => isSameConflict(b[index], conflict));
}

function stateAfter(
  shift: Shift,
  conflicts: SourceConflict[],
): Pick<Shift, 'sourceState' | 'sourceConflicts'> {
  if (conflicts.length > 0) return { sourceState: 'changed', sourceConflicts: conflicts };
  return shift.sourceState === undefined ? {} : { sourceState: 'active' };
}

function follow(shift: Shift, event: CalendarEvent, fields: readonly ShiftSourceField[]): Shift {
  const followed = { ...shift };
  for (const field of fields) {
    if (field !== 'location') followed[field] = event[field];
    else if (event.location === undefined) delete followed.location;
    else followed.location = event.location;
  }
  return followed;
}

/** How a shift and its event differ. */
type SourceComparison = {
  /** The fields that the user set, and that the calendar must leave alone. */
  edited: ReadonlySet<ShiftSourceField>;
  /** The fields in which the shift follows the calendar. */
  taken: ShiftSourceField[];
  /** Where the calendar has said something else than the user. */
  conflicts: SourceConflict[];
};

const LONGEST_STRETCH_MS = 12 * HOUR_MS;

const NO_FIELDS: ReadonlySet<ShiftSourceField> = new Set();

function compareWithEvent(
  shift: Shift,
  event: CalendarEvent,
  lastSeen: MirroredEvent | undefined,
): SourceComparison {
  const calendar = valuesOf(mirroredEventOf(event));
  const seen = lastSeen && valuesOf(lastSeen);
  const chosen = editedFields(shift, event, calendar, seen);
  const edited = withFittingTimes(chosen, shift, event);

  const own = shiftValues(shift, edited);
  const different = SOURCE_FIELDS.filter((field) => !SAME[field](own, calendar));
  const open = different.filter((field) => edited.has(field));
  const fresh = open.filter(
    (field) =>
      // Times that don't fit together are a matter for the user, whatever was seen before.
      (edited !== chosen && retimes([field])) ||
      // A copy that is new to the shift may know more than the question that is open.
      (seen === undefined ? isOutdated(shift, field, event) : !SAME[field](seen, calendar)),
  );
  return {
    edited,
    taken: different.filter((field) => !edited.has(field)),
    conflicts: conflictsOf(open, fresh, shift, event),
  };
}

function isOutdated(shift: Shift, field: ShiftSourceField, event: CalendarEvent): boolean {
  const asked = shift.sourceConflicts?.find((conflict) => conflict.field === field);
  if (asked === undefined) return false;
  const { calendar } = conflictIn(field, event);
  if (!retimes([field])) return asked.calendar !== calendar;
  return Date.parse(asked.calendar ?? '') !== Date.parse(calendar ?? '');
}

/** The fields that the calendar must leave alone because the user set them. */
function editedFields(
  shift: Shift,
  event: CalendarEvent,
  calendar: SourceValues,
  seen: SourceValues | undefined,
): ReadonlySet<ShiftSourceField> {
  if (shift.userEditedFields !== undefined) {
    const named: ReadonlySet<string> = new Set(shift.userEditedFields);
    return new Set(SOURCE_FIELDS.filter((field) => named.has(field)));
  }
  if (shift.userEditedAt === undefined) return NO_FIELDS;
  // Where the calendar doesn't say when an event changed, its last-seen copy must.
  const editedSince = CALENDAR_KINDS[event.provider].saysWhenChanged
    ? Date.parse(shift.userEditedAt) > Date.parse(event.updated)
    : seen !== undefined && sameValues(seen, calendar);
  return editedSince ? ALL_SOURCE_FIELDS : NO_FIELDS;
}

/** A start of the user's and an end of the calendar's need not fit: then both are the user's. */
function withFittingTimes(
  edited: ReadonlySet<ShiftSourceField>,
  shift: Shift,
  event: CalendarEvent,
): ReadonlySet<ShiftSourceField> {
  if (edited.has('start') === edited.has('end')) return edited;
  const start = edited.has('start') ? shift.start : event.start;
  const end = edited.has('end') ? shift.end : event.end;
  return fitsEvent(start, end, event) ? edited : new Set([...edited, 'start', 'end']);
}

function fitsEvent(start: string, end: string, event: CalendarEvent): boolean {
  const lengthMs = Date.parse(end) - Date.parse(start);
  const eventMs = Date.parse(event.end) - Date.parse(event.start);
  return lengthMs > 0 && lengthMs <= eventMs + LONGEST_STRETCH_MS;
}

/** Where the calendar disagrees with the user: what is known and still open, and what is new. */
function conflictsOf(
  open: readonly ShiftSourceField[],
  fresh: readonly ShiftSourceField[],
  shift: Shift,
  event: CalendarEvent,
): SourceConflict[] {
  const conflicts = new Map(
    shift.sourceConflicts
      ?.filter(({ field }) => open.includes(field))
      .map((conflict) => [conflict.field, conflict]),
  );
  for (const field of fresh) conflicts.set(field, conflictIn(field, event));

  // The user may take the calendar's values; one time alone must not end the shift too early. Nor must
  // a midnight between whole days, which ends no work, stand beside an hour that the user typed.
  const start = conflicts.get('start')?.calendar ?? shift.start;
  const end = conflicts.get('end')?.calendar ?? shift.end;
  const fits = !event.allDay && fitsEvent(start, end, event);
  if (conflicts.has('start') !== conflicts.has('end') && !fits) {
    const times = open.filter((field) => retimes([field]));
    for (const field of times) conflicts.set(field, conflictIn(field, event));
  }
  return SOURCE_FIELDS.flatMap((field) => conflicts.get(field) ?? []);
}

function conflictIn(field: ShiftSourceField, event: CalendarEvent): SourceConflict {
  return { field, calendar: event[field] ?? null };
}
