import { HOUR_MS } from '../../dates/durations';
import { localWallClock } from '../../dates/wall-clock';
import { isKnownTimeZone } from '../../places/time-zones';
import {
  EventAvailabilitySchema,
  type AllDayRange,
  type CalendarEvent,
  type EventAvailability,
} from '../../records/calendar-event';
import { allDayLocalInstants, allDayRange } from '../../shifts/shift-days';
import type { DateKey } from '../../values/date-key';
import { CALENDAR_POLICY, type RawEventPolicy } from '../policy';

// The parts of a calendar event that all sources fill in the same way.

type RawValue = string | number | boolean | string[];

function boundedValue(value: unknown, limits: RawEventPolicy): RawValue | undefined {
  const { maxStringLength, maxArrayItems } = limits;
  if (typeof value === 'boolean') return value;
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (typeof value === 'string') return value.trim() ? value.slice(0, maxStringLength) : undefined;
  if (!Array.isArray(value)) return undefined;
  const texts = value
    .filter((item) => typeof item === 'string' && item.trim() !== '')
    .slice(0, maxArrayItems)
    .map((text: string) => text.slice(0, maxStringLength));
  return texts.length > 0 ? texts : undefined;
}

/** Keeps of a source's own fields what the limits allow, or nothing. */
export function boundedRaw(
  fields: Readonly<Record<string, unknown>>,
  limits: RawEventPolicy = CALENDAR_POLICY.sync.raw,
): Record<string, RawValue> | undefined {
  let raw: Record<string, RawValue> = {};
  for (const key of limits.allowedKeys) {
    const value = Object.hasOwn(fields, key) ? boundedValue(fields[key], limits) : undefined;
    if (value === undefined) continue;
    const longer = { ...raw, [key]: value };
    // A later, shorter value may still fit.
    if (JSON.stringify(longer).length <= limits.maxJsonLength) raw = longer;
  }
  return Object.keys(raw).length > 0 ? raw : undefined;
}

/** For spreading into an event, as the others here: what holds nothing leaves no field behind. */
export function rawEventField(
  fields: Readonly<Record<string, unknown>>,
  limits?: RawEventPolicy,
): Pick<CalendarEvent, 'raw'> {
  const raw = boundedRaw(fields, limits);
  return raw ? { raw } : {};
}

export function iCalUIDField(value: string | null | undefined): Pick<CalendarEvent, 'iCalUID'> {
  return value?.trim() ? { iCalUID: value } : {};
}

export function allDayEventFields(dates: AllDayRange) {
  return { ...allDayLocalInstants(dates), allDay: true, dates };
}

type GoogleTime = { readonly date?: string | null; readonly dateTime?: string | null };

/** Nothing for an event that has hours. */
export function googleAllDayRange(
  start: GoogleTime | null | undefined,
  end: GoogleTime | null | undefined,
): AllDayRange | undefined {
  if (!start?.date || start.dateTime) return undefined;
  return allDayRange(start.date, end?.date ?? undefined);
}

type GraphTime = { readonly dateTime: string; readonly timeZone: string };

/** The date that an all-day event has in its own calendar, whose midnight Graph writes in UTC. */
function graphDate(
  { dateTime, timeZone }: GraphTime,
  eventZone: string | null | undefined,
): DateKey {
  const date = dateTime.slice(0, 10);
  const time = dateTime.slice(11, 19);
  const instant = Date.parse(`${date}T${time}Z`);
  if (time === '' || time === '00:00:00' || Number.isNaN(instant)) return date;
  if (timeZone === 'UTC' && eventZone && isKnownTimeZone(eventZone)) {
    return localWallClock(`${date}T${time}Z`, eventZone)?.date ?? date;
  }
  // The midnight that lies nearest.
  return new Date(instant + 12 * HOUR_MS).toISOString().slice(0, 10);
}

/** Nothing for an event that has hours. */
export function graphAllDayRange(event: {
  readonly isAllDay?: boolean | null;
  readonly start: GraphTime;
  readonly end: GraphTime;
  readonly originalStartTimeZone?: string | null;
  readonly originalEndTimeZone?: string | null;
}): AllDayRange | undefined {
  if (!event.isAllDay) return undefined;
  const { originalStartTimeZone, originalEndTimeZone } = event;
  return allDayRange(
    graphDate(event.start, originalStartTimeZone),
    graphDate(event.end, originalEndTimeZone ?? originalStartTimeZone),
  );
}

export function availabilityFromGraphShowAs(showAs: unknown): EventAvailability {
  return EventAvailabilitySchema.safeParse(showAs).data ?? 'unknown';
}

export function availabilityFromGoogleTransparency(transparency: unknown): EventAvailability {
  if (transparency === 'transparent') return 'free';
  return (transparency ?? 'opaque') === 'opaque' ? 'busy' : 'unknown';
}
