import { HOUR_MS } from '../../dates/durations';
import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { Shift, ShiftSourceField, SourceConflict } from '../../records/shift';
import { mirroredEventOf } from './mirror-records';
import {
  ALL_SOURCE_FIELDS,
  retimes,
  SAME,
  sameValues,
  shiftValues,
  SOURCE_FIELDS,
  valuesOf,
  type SourceValues,
} from './source-fields';

/** How a shift and its event differ. */
export type SourceComparison = {
  /** The fields that the user set, and that the calendar must leave alone. */
  edited: ReadonlySet<ShiftSourceField>;
  /** The fields in which the shift follows the calendar. */
  taken: ShiftSourceField[];
  /** Where the calendar has said something else than the user. */
  conflicts: SourceConflict[];
};

const LONGEST_STRETCH_MS = 12 * HOUR_MS;
const NO_FIELDS: ReadonlySet<ShiftSourceField> = new Set();

export function compareWithEvent(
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
      (seen !== undefined && !SAME[field](seen, calendar)),
  );
  return {
    edited,
    taken: different.filter((field) => !edited.has(field)),
    conflicts: conflictsOf(open, fresh, shift, event),
  };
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
  // The phone's calendar doesn't say when an event changed, so its last-seen copy must.
  const editedSince =
    event.provider === 'device'
      ? seen !== undefined && sameValues(seen, calendar)
      : Date.parse(shift.userEditedAt) > Date.parse(event.updated);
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

  // The user may take the calendar's values; one time alone must not end the shift too early.
  const start = conflicts.get('start')?.calendar ?? shift.start;
  const end = conflicts.get('end')?.calendar ?? shift.end;
  if (conflicts.has('start') !== conflicts.has('end') && !fitsEvent(start, end, event)) {
    const times = open.filter((field) => retimes([field]));
    for (const field of times) conflicts.set(field, conflictIn(field, event));
  }
  return SOURCE_FIELDS.flatMap((field) => conflicts.get(field) ?? []);
}

function conflictIn(field: ShiftSourceField, event: CalendarEvent): SourceConflict {
  return { field, calendar: event[field] ?? null };
}
