import type { AllDayRange } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { ShiftSourceFieldSchema, type Shift, type ShiftSourceField } from '../../records/shift';

/** The shift fields that a calendar sets, in the order in which conflicts are listed. */
export const SOURCE_FIELDS: readonly ShiftSourceField[] = ShiftSourceFieldSchema.options;

export const ALL_SOURCE_FIELDS: ReadonlySet<ShiftSourceField> = new Set(SOURCE_FIELDS);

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
  return Date.parse(a[field]) === Date.parse(b[field]);
}

export function sameValues(a: SourceValues, b: SourceValues): boolean {
  return SOURCE_FIELDS.every((field) => SAME[field](a, b));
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
