import { eventKey, type AllDayRange, type CalendarEvent } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import {
  ShiftEditableFieldSchema,
  ShiftSourceFieldSchema,
  type Shift,
  type ShiftSourceField,
  type SourceConflict,
} from '../../records/shift';
import { lastSeenByKey, mirroredEventOf } from '../calendar-mirror';
import { linksOf } from '../event-links';

/** Settles what the user and the calendar disagree about: with the user's values or with its. */
export function resolveSourceConflicts(
  shift: Shift,
  choice: 'mine' | 'calendar',
  now: string,
): Shift {
  if (shift.sourceState !== 'changed') return shift;
  const { sourceConflicts = [], ...rest } = shift;
  const settled: Shift = { ...rest, sourceState: 'active', updatedAt: now };
  if (choice === 'mine') return withOwnFields(settled, sourceConflicts);

  const fields: ReadonlySet<string> = new Set(sourceConflicts.map(({ field }) => field));
  const taken = retimes(fields) ? withSourceDates(settled, undefined) : { ...settled };
  taken.userEditedAt = now;
  taken.userEditedFields = [...(shift.userEditedFields ?? SOURCE_FIELDS)].filter(
    (field) => !fields.has(field),
  );
  for (const { field, calendar } of sourceConflicts) {
    if (calendar !== null) taken[field] = calendar;
    else if (field === 'location') delete taken.location;
  }
  return taken;
}

/** The shift with the days of its event, if it has the times of one that covers whole days. */
export function withDaysOfEvent(shift: Shift, mirror: readonly CalendarMirror[]): Shift {
  const lastSeen = lastSeenByKey(mirror);
  const events = linksOf(shift).flatMap((key) => lastSeen.get(key) ?? []);
  const event = events.find(({ start, end }) => start === shift.start && end === shift.end);
  return event?.dates ? withSourceDates(shift, event.dates) : shift;
}

/** A time that was only kept because the other one was edited is now the user's choice too. */
function withOwnFields(shift: Shift, conflicts: readonly SourceConflict[]): Shift {
  const { userEditedFields } = shift;
  const kept = conflicts.filter(({ field }) => userEditedFields?.includes(field) === false);
  if (userEditedFields === undefined || kept.length === 0) return shift;
  const own = new Set([...userEditedFields, ...kept.map(({ field }) => field)]);
  return {
    ...shift,
    userEditedFields: ShiftEditableFieldSchema.options.filter((field) => own.has(field)),
  };
}

/** The shift fields that a calendar sets, in the order in which conflicts are listed. */
export const SOURCE_FIELDS: readonly ShiftSourceField[] = ShiftSourceFieldSchema.options;

export const ALL_SOURCE_FIELDS: ReadonlySet<ShiftSourceField> = new Set(SOURCE_FIELDS);

/** The fields that the user ever set: all may be, in a shift that was edited without a list. */
export function fieldsOfUser({ userEditedAt, userEditedFields }: Shift): readonly string[] {
  return userEditedFields ?? (userEditedAt === undefined ? [] : SOURCE_FIELDS);
}

/** What an event and a shift are compared by. */
export type SourceValues = {
  title: string;
  start: string;
  end: string;
  location?: string | undefined;
  /** The dates of an all-day event; an end that the user edited has none. */
  days?: { start?: string; end?: string };
};

/** Whether two values of a field count as the same. */
export const SAME: Record<ShiftSourceField, (a: SourceValues, b: SourceValues) => boolean> = {
  title: (a, b) => a.title === b.title,
  start: (a, b) => sameTime('start', a, b),
  end: (a, b) => sameTime('end', a, b),
  location: (a, b) => a.location === b.location,
};

/** All-day events keep their dates in every zone, though their instants differ. */
function sameTime(field: 'start' | 'end', a: SourceValues, b: SourceValues): boolean {
  const dayOfA = a.days?.[field];
  const dayOfB = b.days?.[field];
  if (dayOfA !== undefined && dayOfB !== undefined) return dayOfA === dayOfB;
  return a[field] === b[field] || Date.parse(a[field]) === Date.parse(b[field]);
}

export function sameValues(a: SourceValues, b: SourceValues): boolean {
  return SOURCE_FIELDS.every((field) => SAME[field](a, b));
}

/** Whether an event is as it was. Another copy of it is news, even when that is as old. */
export function isUnchanged(event: CalendarEvent, known: CalendarEvent): boolean {
  return (
    eventKey(event) === eventKey(known) &&
    event.updated === known.updated &&
    // Some sources never say that an event changed.
    sameValues(valuesOf(mirroredEventOf(event)), valuesOf(mirroredEventOf(known)))
  );
}

export function retimes(fields: Iterable<string>): boolean {
  for (const field of fields) if (field === 'start' || field === 'end') return true;
  return false;
}

export function valuesOf(event: Omit<MirroredEvent, 'externalId' | 'iCalUID'>): SourceValues {
  const { title, start, end, location, dates } = event;
  if (dates === undefined) return { title, start, end, location };
  const days = { start: dates.startDate, end: dates.endDateExclusive };
  return { title, start, end, location, days };
}

export function shiftValues(shift: Shift, edited: ReadonlySet<string>): SourceValues {
  const { title, start, end, location, sourceDates } = shift;
  if (sourceDates === undefined) return { title, start, end, location };
  const days = {
    ...(!edited.has('start') && { start: sourceDates.startDate }),
    ...(!edited.has('end') && { end: sourceDates.endDateExclusive }),
  };
  return { title, start, end, location, days };
}

export function withSourceDates(shift: Shift, dates: AllDayRange | undefined): Shift {
  const { sourceDates: _replaced, ...timed } = shift;
  return dates === undefined ? timed : { ...timed, sourceDates: dates };
}
