import { z } from 'zod';
import { HOUR_MS } from '../../dates/durations';
import type { CalendarInfo } from '../../records/calendar-connection';
import type { AllDayRange, CalendarEvent, EventAvailability } from '../../records/calendar-event';
import { allDayRange } from '../../shifts/shift-days';
import { hashText } from '../../values/hash-text';
import { mapResult, type Result } from '../../values/result';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
import { accountNameHash } from '../connection/hidden-calendars';
import { allDayEventFields } from './event-fields';
import { parseProviderResponse } from './source-failures';

const OptionalText = z.string().nullish();

/** A calendar as the phone lists it. */
export const DeviceCalendarSchema = z.looseObject({
  id: z.string().min(1),
  /** What the user sees. */
  title: OptionalText,
  name: OptionalText,
  isPrimary: z.boolean().nullish(),
  /** The phone's account to which the calendar belongs. */
  source: z.looseObject({ name: OptionalText, type: OptionalText }).nullish(),
});
export type DeviceCalendar = z.infer<typeof DeviceCalendarSchema>;

/** An event as the phone lists it. The occurrences of a repeating one share its id. */
export const DeviceEventSchema = z.looseObject({
  id: z.string().min(1),
  title: OptionalText,
  location: OptionalText,
  notes: OptionalText,
  startDate: z.union([z.string(), z.instanceof(Date)]),
  endDate: z.union([z.string(), z.instanceof(Date)]),
  allDay: z.boolean().nullish(),
  availability: OptionalText,
  status: OptionalText,
  /** The repeating event from which this one differs. */
  originalId: OptionalText,
  /** Present when the event repeats. */
  recurrenceRule: z.unknown().optional(),
});
export type DeviceEvent = z.infer<typeof DeviceEventSchema>;

const SERVICE = 'Device calendar';

export function parseDeviceCalendars(rows: unknown): Result<DeviceCalendar[], string> {
  return parseProviderResponse(z.array(DeviceCalendarSchema), rows, SERVICE);
}

export function parseDeviceEvents(rows: unknown): Result<DeviceEvent[], string> {
  return parseProviderResponse(z.array(DeviceEventSchema), rows, SERVICE);
}

export function deviceCalendarName({ id, title, name }: DeviceCalendar): string {
  return title?.trim() || name?.trim() || id;
}

/** Of the account's name only the hash is kept: it tells whether two calendars share an account. */
export function deviceCalendarAccount({ source }: DeviceCalendar): CalendarInfo['account'] {
  const name = source?.name?.trim();
  const type = source?.type?.trim();
  return name && type ? { type, nameHash: accountNameHash(name) } : undefined;
}

/** The dates of two midnights, in whatever zone near UTC the phone keeps them. */
export function deviceAllDayRange(startMs: number, endMs: number): AllDayRange | undefined {
  const dateOf = (midnight: number) => new Date(midnight + 12 * HOUR_MS).toISOString().slice(0, 10);
  return allDayRange(dateOf(startMs), dateOf(endMs));
}

const AVAILABILITIES = new Map<unknown, EventAvailability>([
  ['busy', 'busy'],
  ['free', 'free'],
  ['tentative', 'tentative'],
  ['unavailable', 'oof'],
]);

export function availabilityFromDevice(value: unknown): EventAvailability {
  return AVAILABILITIES.get(value) ?? 'unknown';
}

const millisecondsOf = (time: string | Date) => new Date(time).getTime();
const timestampOf = (ms: number) => toTimestamp(new Date(ms));
const repeats = ({ recurrenceRule }: DeviceEvent) => recurrenceRule != null;

/** Throws when the start of a repeating event can't be read. */
export function deviceExternalId(event: DeviceEvent): string {
  return repeats(event) ? `${event.id}@${timestampOf(millisecondsOf(event.startDate))}` : event.id;
}

/**
 * The phone doesn't say when an event was changed. This time stands for the event's content, and
 * differs once any of it does.
 */
function contentStamp(event: Omit<CalendarEvent, 'updated'>): Timestamp {
  const content = [
    event.calendarId,
    event.externalId,
    event.title,
    event.dates ?? [event.start, event.end],
    event.location ?? null,
    event.description ?? null,
    event.status,
    event.availability ?? null,
  ];
  return timestampOf(parseInt(hashText(JSON.stringify(content)), 36) % 1_000_000_000_000);
}

/** Nothing for an event whose start can't be read. */
export function deviceEventToCalendarEvent(
  calendarId: string,
  row: DeviceEvent,
): CalendarEvent | undefined {
  const startMs = millisecondsOf(row.startDate);
  if (!Number.isFinite(startMs)) return undefined;
  const givenEnd = millisecondsOf(row.endDate);
  const endMs = Number.isFinite(givenEnd) ? givenEnd : startMs;
  const dates = row.allDay ? deviceAllDayRange(startMs, endMs) : undefined;
  const recurringEventId = row.originalId?.trim() ? row.originalId : repeats(row) ? row.id : null;

  const event: Omit<CalendarEvent, 'updated'> = {
    provider: 'device',
    externalId: deviceExternalId(row),
    calendarId,
    title: row.title?.trim() ? row.title : '(no title)',
    ...(dates
      ? allDayEventFields(dates)
      : {
          start: timestampOf(startMs),
          end: timestampOf(Math.max(startMs, endMs)),
          allDay: false,
        }),
    ...(row.location?.trim() && { location: row.location }),
    ...(row.notes?.trim() && { description: row.notes }),
    ...(recurringEventId !== null && { recurringEventId }),
    status: row.status === 'canceled' ? 'cancelled' : 'confirmed',
    availability: availabilityFromDevice(row.availability),
  };
  return { ...event, updated: contentStamp(event) };
}

/** The events of one calendar, each once. */
export function deviceSnapshot(calendarId: string, rows: unknown): Result<CalendarEvent[], string> {
  return mapResult(parseDeviceEvents(rows), (parsed) => {
    const events = new Map<string, CalendarEvent>();
    for (const row of parsed) {
      const event = deviceEventToCalendarEvent(calendarId, row);
      if (event && !events.has(event.externalId)) events.set(event.externalId, event);
    }
    return [...events.values()];
  });
}
