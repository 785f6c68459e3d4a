import { z } from 'zod';
import { addDays } from '../../dates/calendar-days';
import { DAY_MS, HOUR_MS } from '../../dates/durations';
import { instantInZone } from '../../dates/zone-times';
import { hospitalTimeZone } from '../../places/hospital-time-zones';
import type { CalendarEvent } from '../../records/calendar-event';
import { allDayLocalInstants, allDayRange } from '../../shifts/shift-days';
import type { DateKey } from '../../values/date-key';
import { toTimestamp } from '../../values/timestamp';
import type { KnownEventLookup } from './calendar-fetch';

export const DEMO_CALENDARS = [
  { id: 'demo-work', name: 'Locums', primary: true },
  { id: 'demo-personal', name: 'Personal' },
] as const;

export const DemoScenarioSchema = z.enum(['standard', 'assignment-only']);
export type DemoScenario = z.infer<typeof DemoScenarioSchema>;

export function demoScenarioOf(value: unknown): DemoScenario {
  return DemoScenarioSchema.safeParse(value).data ?? 'standard';
}

export const DEMO_ASSIGNMENT_BLOCK = {
  calendarId: 'demo-work',
  title: 'Locum assignment – Larkfield ED',
  startDay: 5,
  days: 5,
  location: 'Larkfield Regional Medical Center, Savannah, GA',
} as const;

const LARKFIELD = 'Larkfield Regional Medical Center, Savannah, GA';
const BRINDLE_POINT = 'Brindle Point Hospital, Charleston, SC';

/**
 * Calendar, title, days from today, hour of the start, hours, location. The hospitals lie in states
 * that have one clock: in others, the app can't tell a town's before its hospital is saved.
 */
const ROWS: readonly (readonly [string, string, number, number, number, string?])[] = [
  ['demo-work', 'ER Shift – Larkfield', -3, 7, 12, LARKFIELD],
  ['demo-work', 'ER Shift – Larkfield', -2, 7, 12, LARKFIELD],
  ['demo-work', 'Nights @ Brindle Point', 2, 19, 12, BRINDLE_POINT],
  ['demo-work', 'Nights @ Brindle Point', 3, 19, 12, BRINDLE_POINT],
  ['demo-work', 'Nights @ Brindle Point', 4, 19, 12, BRINDLE_POINT],
  ['demo-work', 'Locum ED – Tallowmere', 9, 8, 10, 'Tallowmere Medical Center, Columbia, SC'],
  ['demo-work', 'Flight to Charleston', 1, 13, 2, 'SAV'],
  ['demo-work', 'CME: Emergency Ultrasound conference', 12, 9, 8, 'Orlando, FL'],
  ['demo-personal', 'Dentist appointment', 6, 10, 1],
  ['demo-personal', "Wren's birthday dinner", 7, 18, 3],
  ['demo-personal', 'Long run', 5, 6, 2],
];

const COMMON = {
  provider: 'demo',
  status: 'confirmed',
  updated: '2026-01-01T00:00:00.000Z',
} as const;

function standardEvents(today: DateKey): CalendarEvent[] {
  return ROWS.map(([calendarId, title, dayOffset, startHour, hours, location], index) => {
    // The hour on the hospital's clock, also on a day on which the clocks change.
    const wallClock = { date: addDays(today, dayOffset), minutes: startHour * 60 };
    const start = instantInZone(wallClock, hospitalTimeZone({ location }));
    return {
      ...COMMON,
      externalId: `demo-${index}`,
      calendarId,
      title,
      start: toTimestamp(new Date(start)),
      end: toTimestamp(new Date(start + hours * HOUR_MS)),
      allDay: false,
      ...(location !== undefined && { location }),
    };
  });
}

function assignmentEvents(today: DateKey): CalendarEvent[] {
  const { startDay, days, calendarId, title, location } = DEMO_ASSIGNMENT_BLOCK;
  const dates = allDayRange(addDays(today, startDay), addDays(today, startDay + days));
  if (!dates) return [];
  const externalId = 'demo-assignment-block';
  const times = { ...allDayLocalInstants(dates), allDay: true, dates };
  return [{ ...COMMON, externalId, calendarId, title, location, ...times }];
}

/** A week or two in the life of a physician, to try the app without a calendar. */
export function demoEvents(
  today: DateKey,
  scenario: DemoScenario,
  calendarIds: readonly string[],
): CalendarEvent[] {
  const events = scenario === 'standard' ? standardEvents(today) : assignmentEvents(today);
  return events.filter(({ calendarId }) => calendarIds.includes(calendarId));
}

/**
 * The day from which the sample counts: that on which it was first read, as its known events tell.
 * Counted from today, its shifts would be put off every day and never come.
 */
export function demoStartDay(
  today: DateKey,
  scenario: DemoScenario,
  known: KnownEventLookup = () => undefined,
): DateKey {
  const calendarIds = DEMO_CALENDARS.map(({ id }) => id);
  for (const { calendarId, externalId, start } of demoEvents(today, scenario, calendarIds)) {
    const seen = known(calendarId, externalId);
    // Rounded, since the phone may have flown to another time zone.
    if (seen) {
      return addDays(today, Math.round((Date.parse(seen.start) - Date.parse(start)) / DAY_MS));
    }
  }
  return today;
}
